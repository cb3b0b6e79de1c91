#pragma once

namespace Quorvel {

// Spaces of all widths, those that hold words together included.
bool IsBlank(char32_t character);
// Marks, joiners and spaces are drawn with the font of the character before them.
bool StaysWithNeighbour(char32_t character);
// Whether a line may end between two characters. Chinese and Japanese break between most of them, but no line
// begins with a closing bracket or a comma; Korean breaks at spaces.
bool MayBreakBetween(char32_t before, char32_t after);

}  // namespace Quorvel
