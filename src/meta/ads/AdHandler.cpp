#include "meta/ads/AdHandler.h"

#include "framework/config/GameConfiguration.h"
#include "meta/ads/RewardedAd.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {
namespace {

void PayFreeGold(const std::string& place, const std::function<void()>& onRewarded) {
  const auto configuration = Lookups::Configuration();
  Bundle bundle{.cardPacks = configuration->CurrentConfig().freeGold.cardPacks};
  if (const auto gold = configuration->GetCurrentReward().freeGold.ad) bundle.goods[GoodTypes::Gold] = *gold;
  const Bundle paid = Grant(bundle, "FreeGoldAd" + place, "FreeGoldAd", GrantAction::AdsBonus);
  Lookups::UserData().Settings().ResetPlacementState(RewardedPlacement::FreeGold);
  Lookups::Progress().UpdateFreeAdCooldown();
  if (onRewarded) onRewarded();
  PopupManager::Instance().ShowBundlePopups(paid);
}

}  // namespace

Routine AdHandler::ShowFreeGoldAd(std::string place, std::function<void()> afterAd,
                                  std::function<void()> onRewarded) {
  const auto pay = [place, onRewarded] { PayFreeGold(place, onRewarded); };
  co_yield RewardedAd::ShowAdAndWait("FreeGold" + place, pay, {});
  if (afterAd) afterAd();
}

}  // namespace Quorvel
