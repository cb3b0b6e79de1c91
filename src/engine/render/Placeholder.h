#pragma once

#include "engine/render/Picture.h"

namespace Quorvel {

// A striped card that shows the name of what is missing.
Picture MakePlaceholder(std::string_view name);

}  // namespace Quorvel
