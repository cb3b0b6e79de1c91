/*
 * Finds where the player can get more dice and sets the board's dice amount, roll button and buy
 * button to match. UpdateDiceButtons and BuyDice ask the same two helpers, active offers before
 * the shop, so the buy button shows only when one of them has found a source. BuyDice asks them
 * again when it runs, and its callback refreshes the amount and the buttons.
 */
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/boardgame/PopupBoardGameBoard.h"
#include "meta/offers/OffersManager.h"
#include "meta/triggers/TriggerManager.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"

// The player's dice on the board, and where more of them come from.
namespace Quorvel {
namespace {

// A null bundle counts as one without dice, so a lookup's result can be passed in unchecked.
bool HasDice(const std::shared_ptr<Bundle>& bundle) {
  return bundle && bundle->goods.Contains(GoodTypes::Dice);
}

std::optional<OffersManager::Item> FindDiceOffer() {
  for (const OffersManager::Item& item : DataFramework::Instance()->TriggerManager().Offers().GetActive()) {
    const auto sells = [](const std::string& id) {
      return HasDice(Lookups::Configuration()->GetBundleById(id));
    };
    // The first active offer with dice wins; one without bundle ids is passed over.
    if (item.first->bundleIds && std::ranges::any_of(*item.first->bundleIds, sells)) return item;
  }
  return std::nullopt;
}

bool SellsShopDice() {
  const GameConfigurationWrapper& configuration = *Lookups::Configuration();
  return std::ranges::any_of(configuration.GetCurrentShop().products, [&](const auto& entry) {
    const auto product = configuration.GetProductByStoreId(entry.first);
    return product && HasDice(configuration.GetBundleByProductId(product->id));
  });
}

}  // namespace

void PopupBoardGameBoard::UpdateDiceAmount() {
  diceAmountIndicator_->SetAmount(Lookups::Wallet().CountOf(GoodTypes::Dice));
}

void PopupBoardGameBoard::UpdateDiceButtons() {
  const bool hasDice = Lookups::Wallet().CountOf(GoodTypes::Dice) > 0;
  // With dice the roll button works. With 0 dice and a source, the buy button takes its place.
  // With 0 dice and no source, the roll button stays visible but disabled, and noDice_ appears.
  const bool buys = !hasDice && (FindDiceOffer() || SellsShopDice());
  rollDiceButton_->Object().SetActive(!buys);
  rollDiceButton_->CanBeUnlockedAfterYield = hasDice;
  rollDiceButton_->SetIgnoreDisabledSprite(hasDice);
  rollDiceButton_->SetInteractable(hasDice);
  buyDiceButton_->Object().SetActive(buys);
  diceTransform_->SetActive(hasDice);
  noDice_->SetActive(!hasDice && !buys);
}

Routine PopupBoardGameBoard::BuyDice() {
  const auto update = WhileAlive(*this, [this] {
    UpdateDiceAmount();
    UpdateDiceButtons();
  });
  TriggerManager& triggers = DataFramework::Instance()->TriggerManager();
  if (const auto offer = FindDiceOffer()) {
    triggers.Offers().ShowOffer(*offer, Placements::BoardGame, update, true);
  } else if (SellsShopDice()) {
    triggers.ShowShopPopup(PopupShopReason::BoardGame, update, {.closeOnPurchase = true});
  } else {
    co_return;
  }
  co_yield Commands::WaitForSeconds(1);
}

}  // namespace Quorvel
