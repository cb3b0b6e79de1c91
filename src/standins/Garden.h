#pragma once

namespace Quorvel::Garden {

// Stands for the report when the golden garden can be harvested: there is none.
inline void FireGardenAnalytics() {}

}  // namespace Quorvel::Garden
