/*
 * Books a won prize, shows it in a panel and sends it off when the player collects. ShowRewardanel
 * keeps its own copy of what it needs, books, then dresses the panel. A click starts Collect,
 * which either hands the bundle to the gift popups or flies the prize out while its amount counts
 * down. Both ways end in the close callback.
 */
#include "meta/wheel/SpinWheelRewardCollection.h"

#include "analytics/records/GameRecords.h"
#include "commands/TransformTweens.h"
#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "meta/rewards/HeldGoods.h"
#include "meta/rewards/ShortRewardTransition.h"
#include "meta/wheel/LuckyWheelAddressable.h"
#include "player/Bundles.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/popups/FadeWhenCovered.h"
#include "presentation/popups/PopupManager.h"
#include "ui/topbar/TopBar.h"

namespace Quorvel {

COMPONENT(SpinWheelRewardCollection, Component,
          FIELDS(transitionTemplate_, rewardCollectAnimator_, titleWon_, jackpotRibbon_, rewardImage_,
                 rewardGoldImage_, jackpotGold_, puGlow_, puRays_, titleJackpot_, rewardText_, goldParticle_,
                 collectButton_, goodAssetProvider_),
          METHODS(OnCollectRewardClick))

void SpinWheelRewardCollection::ShowRewardanel(const Bundle& bundle, const LuckyWheel& wheel,
                                               const SpinWheelWedgeBG& currentWedge, bool useGiftBox,
                                               std::function<void()> onClose) {
  // Book, ShowAmount and Collect read these members, so they are set before anything else. Collect
  // runs much later and needs neither the wheel nor the wedge.
  bundle_ = bundle;
  onClose_ = std::move(onClose);
  useGiftBox_ = useGiftBox;
  isGold_ = currentWedge.IsGold();
  amount_ = currentWedge.Amount();
  collectingReward_ = false;
  Book(wheel);

  Object().SetActive(true);
  if (const auto skin = LuckyWheelAddressable::Get(wheel)) {
    auto& assets = Lookups::Assets();
    assets.LoadOnImage(skin->KeyOf(LuckyWheelAddressable::Picture::PuRays), puRays_);
    assets.LoadOnImage(skin->KeyOf(LuckyWheelAddressable::Picture::PuGlow), puGlow_);
  }
  const bool isJackpot = currentWedge.IsJackpot();
  titleJackpot_->SetText(Translate(isJackpot ? wheel.locaWinJackpot : wheel.locaWinRegular));
  titleWon_->SetEnabled(!isJackpot);
  jackpotRibbon_->SetEnabled(isJackpot);
  rewardImage_->SetSprite(goodAssetProvider_->GetSeparatedGoodSprites(currentWedge.GoodType()).first);
  // Two images share the job, and alpha decides which is seen. ClaimReward sets both to 0, so each
  // showing has to set them again.
  rewardImage_->SetAlpha(isGold_ ? 0 : 1);
  rewardGoldImage_->SetAlpha(isGold_ ? 1 : 0);
  rewardGoldImage_->SetSprite(isJackpot ? jackpotGold_ : currentWedge.Picture());
  // Collect shrinks this text and the button to 0; a second showing would start without them.
  rewardText_->Object().SetLocalScale(glm::vec3(1));
  ShowAmount(amount_);
  collectButton_->Object().SetLocalScale(glm::vec3(1));
  rewardCollectAnimator_->SetTrigger(isGold_ ? TriggerCollectItemGold : TriggerCollectItem);
  StartRoutine(ShowGold());
}

// One save holds the prize and one spin less, or neither.
void SpinWheelRewardCollection::Book(const LuckyWheel& wheel) {
  Lookups::Wallet().UpdateVirtualGoods(GrantRecord("LuckyWheelSpin", "LuckyWheel", GrantAction::Bonus),
                                       bundle_, {}, SpinDebit(wheel.numericId, 1));
  if (isGold_) StepBack(amount_);
}

void SpinWheelRewardCollection::ShowAmount(int amount) {
  const std::string text = Extension::AsGoldString(amount);
  // Gold stands alone, other goods get a prefix: three of them read "x3".
  rewardText_->SetText(isGold_ ? text : "x" + text);
}

Routine SpinWheelRewardCollection::ShowGold() {
  goldParticle_->Object().SetActive(false);
  co_yield Commands::WaitForSeconds(1);
  // For other goods this leaves the particles off; for gold they run from second 1 to second 3.
  goldParticle_->Object().SetActive(isGold_);
  co_yield Commands::WaitForSeconds(2);
  goldParticle_->Object().SetActive(false);
}

void SpinWheelRewardCollection::OnCollectRewardClick() {
  // Further clicks are ignored until the routine has finished, so the prize flies only once.
  if (std::exchange(collectingReward_, true)) return;
  StartRoutine(Collect());
}

Routine SpinWheelRewardCollection::Collect() {
  // Held for the whole routine, so that closing also follows the early co_return of the gift box.
  const Busy closes(WhileAlive(*this, [this] {
    rewardCollectAnimator_->SetTrigger(TriggerDefault);
    collectingReward_ = false;
    // Emptied before the call, so the callback can't run twice and may itself set a new one.
    if (const auto onClose = std::exchange(onClose_, {})) onClose();
  }));
  PopupManager& popups = PopupManager::Instance();
  if (auto* wheel = Object().GetAbove<PopupBase>()) FadeWhenCovered(*wheel);
  // A bundle that holds packs only passes by here even with useGiftBox_ set; its packs are opened
  // at the end, after the bar has gone.
  if (useGiftBox_ && !HasPacksOnly(bundle_)) {
    co_yield popups.ShowBundlePopupsAndWaitForClose(bundle_);
    co_return;
  }
  Busy shown = TopBar::ShowPlayerBar(Object());
  const auto show = [this](int left) { ShowAmount(left); };
  // The count starts at 0.7 and lasts 1 second, so at 1.7 the text shrinks just as it reaches 0. A
  // single thing starts to shrink at 0.6, before the count begins.
  const double gone = amount_ == 1 ? 0.6 : 1.7;  // a single thing is not counted down
  // Gold is heard in the counter of the bar.
  const auto counting =
      isGold_ || amount_ == 1 ? SoundEffectType::None : SoundEffectType::SpinWheelPriceCount;
  // ClaimReward runs while this list is being built, so the still picture is gone before the
  // commands start.
  co_yield Commands::Parallel(
      ClaimReward(), Commands::ScaleTo(collectButton_->Object(), 0, 0.2, Ease::InBack()),
      Commands::Delayed(0.7, Commands::Count(amount_, 0, 1, show, Ease::InOutSin())),
      Commands::Delayed(0.7, Commands::PlayAudio(counting, {.LoopDuration = 1})),
      Commands::Delayed(gone, Commands::ScaleTo(rewardText_->Object(), 0, 7.0 / 60, Ease::OutSin())));
  co_yield TopBar::HidePlayerBar(std::move(shown));
  if (HasPacksOnly(bundle_)) co_yield popups.GiftPacks(bundle_.definedCollectablesPacks);
}

// Puts a flying copy exactly where the shown picture stands, then hides both pictures so that the
// prize isn't seen twice. Gold, a single thing and a larger amount each take their own flight.
CommandDelegate SpinWheelRewardCollection::ClaimReward() {
  SceneObject& object = transitionTemplate_->Instantiate(&Object());
  const UiImage& shown = isGold_ ? *rewardGoldImage_ : *rewardImage_;
  object.SetPosition(shown.Object().Position());
  auto& reward = *object.Get<ShortRewardTransition>();
  reward.SetRewardSprite(shown.GetSprite());
  reward.InitScale(2);
  rewardGoldImage_->SetAlpha(0);
  rewardImage_->SetAlpha(0);
  if (isGold_) return reward.CollectGoldReward(amount_, {}, true);
  if (amount_ == 1) return reward.CollectReward(true);
  return reward.CollectRewardsCloud(amount_, shown.GetSprite(), object.Position());
}

}  // namespace Quorvel
