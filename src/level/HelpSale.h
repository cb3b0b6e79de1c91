#pragma once

#include "core/types/GoodTypes.h"
#include "core/types/PopupShopReason.h"
#include "model/Game.h"

namespace Quorvel {

struct AnalyticsLevelData;

// One of the three helps that a level sells: an undo, new cards or a wildcard.
struct Help {
  PopupShopReason Reason;
  GoodTypes Good;  // pays for it, if the player owns one
  ImmediateGoodTypes Immediate;
  int Cost = 0, FinalCost = 0;  // in gold, before and after discounts
  bool IsFree = false;
  std::function<void()> OnSuccess;
  std::function<bool()> Condition;  // else nothing is paid
  std::function<void()> OnFailure;

  bool CanBePaid() const;
};

// Sells the helps of one level and notes in its data what they were worth.
class HelpSale {
 public:
  HelpSale(Game& model, AnalyticsLevelData& data, bool hasCombo)
      : model_(model), data_(data), hasCombo_(hasCombo) {}
  // False when the player can't pay: then nothing has happened.
  [[nodiscard]] bool Sell(const Help& help);

 private:
  bool Pay(const Help& help, GoodTypes fee, int amount);
  int Note(const Help& help, bool isOwned, int amount);  // how often the player has paid so in this level

  Game& model_;
  AnalyticsLevelData& data_;
  bool hasCombo_;
};

}  // namespace Quorvel
