/*
 * Turns the dice left after a board game into gold and tells the player about it. The payment is
 * finished before any popup runs, so an interrupted show costs the player nothing; the returned
 * amounts then decide whether there is anything to show.
 */
#include "meta/boardgame/LeftoverDice.h"

#include "analytics/records/GameRecords.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/rewards/HeldGoods.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

DicePayout PayLeftoverDice(Player& player) {
  DicePayout payout{.Dice = player.Consumables().CountOf(GoodTypes::Dice)};
  if (payout.Dice <= 0) return {};
  const float per100 = static_cast<float>(player.Configuration()->GetAdjustedGoldByMultiplier(
      player.Progress().LastBoardGame->PayoutFor100Dice.Value()));
  // The rate counts for a hundred dice: at 500, 30 dice come to 150 before the final rounding. The
  // cast drops any fraction first.
  payout.Gold =
      Extension::RoundToFinalAmount(static_cast<int>(per100 / 100 * static_cast<float>(payout.Dice)));
  player.Consumables().UpdateVirtualGoods(
      GrantRecord("PayoutForLeftDice", "BoardGame", GrantAction::Deactivate),
      payout.Gold > 0 ? Goods{{GoodTypes::Gold, payout.Gold}} : Goods{}, {},
      Goods{{GoodTypes::Dice, payout.Dice}});
  return payout;
}

Routine ShowBoardGameLeftoverDice(CommandDelegate popupBefore) {
  const DicePayout payout = PayLeftoverDice(Lookups::Player());
  Bundle gold;
  if (payout.Gold > 0) gold.goods[GoodTypes::Gold] = payout.Gold;
  // The gold has been granted by now, so it is held back until the popup before has had its turn.
  Busy held = HoldBack(gold.goods);
  if (popupBefore) co_yield Commands::MayFail("the end of the dice board", popupBefore);
  held.End();
  if (payout.Gold <= 0) co_return;
  const std::string dice = Extension::AsAssetString(payout.Dice, SpriteAsset::Dice);
  co_yield PopupManager::Instance().ShowBundlePopupsAndWaitForClose(
      gold, {.headerText = Extension::FormatWith(Translate("bG_payout"), dice)});
}

}  // namespace Quorvel
