#pragma once

#include <concepts>
#include <memory>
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
    auto card = std::make_unique<T>(std::forward<A>(arguments)...);
    T* made = card.get();
    cards_.push_back(std::move(card));
    return made;
  }

 private:
  std::vector<std::unique_ptr<Card>> cards_;
};

}  // namespace Quorvel
