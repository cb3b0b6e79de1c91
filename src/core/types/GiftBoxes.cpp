/*
 * Maps a gift's size to its chest and tells whether a chest is such a box, both from the same two
 * tables.
 */
#include "core/types/GiftBoxes.h"

#include <algorithm>
#include <array>

#include "base/Contains.h"

namespace Quorvel {
namespace {

using enum ChestType;
// The index is the size. Both arrays must stay equally long, as one declaration deduces one type
// for them.
constexpr std::array ownBoxes{GiftBox, GiftBoxBig, GiftBoxHuge},
    clubBoxes{ClubGiftBox, ClubGiftBoxBig, ClubGiftBoxHuge};

}  // namespace

ChestType GiftBoxOf(int size, bool isForClub) {
  const auto& boxes = isForClub ? clubBoxes : ownBoxes;
  // Size -1 gives the box of 0, and 7 that of 2.
  return boxes[static_cast<std::size_t>(std::clamp(size, 0, static_cast<int>(boxes.size()) - 1))];
}

bool IsGiftBox(ChestType chest, bool isForClub) { return Contains(isForClub ? clubBoxes : ownBoxes, chest); }

}  // namespace Quorvel
