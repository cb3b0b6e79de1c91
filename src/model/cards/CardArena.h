#pragma once

#include <concepts>
#include <memory>
#include <memory_resource>
#include <vector>

#include "model/cards/SpecialCards.h"

namespace Quorvel {

// Owns every card of one level. Cards, constraints and records point at one another in circles, and views
// show records for seconds after the level is gone: each record keeps the arena, and with it all its cards.
class CardArena {
 public:
  CardArena() { cards_.reserve(128); }
  CardArena(const CardArena&) = delete;

  template <std::derived_from<Card> T, class... A>
  T* Make(A&&... arguments) {
    T* card = new (memory_.allocate(sizeof(T), alignof(T))) T(std::forward<A>(arguments)...);
    cards_.emplace_back(card);
    return card;
  }

 private:
  struct End {
    void operator()(Card* card) const { std::destroy_at(card); }
  };
  std::pmr::monotonic_buffer_resource memory_{32 << 10};  // room for the cards of most levels
  std::vector<std::unique_ptr<Card, End>> cards_;
};

}  // namespace Quorvel
