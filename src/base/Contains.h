#pragma once

namespace Quorvel {

// Whether a list holds the item, or one whose `of` is that.
//
//   Contains(bundles, id, &Bundle::id)
template <class List, class T, class Of = std::identity>
bool Contains(const List& list, const T& item, Of of = {}) {
  return std::ranges::find(list, item, of) != std::ranges::end(list);
}

}  // namespace Quorvel
