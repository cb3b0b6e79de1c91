#pragma once

namespace Quorvel {

struct Picture;

// What the mouse moves, by its upper left corner; none is the system's own. Large pictures are shown smaller.
void SetMousePointer(const Picture* picture);

}  // namespace Quorvel
