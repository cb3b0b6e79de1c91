/*
 * Runs one reward button of a pass level, free or golden, from its pictures to the claim. InitUI
 * binds it to a level and a page, and Show then derives lock, claim button or claimed sign from
 * the look that the page gives and from the saved claims. A tap on the claim button goes through
 * BattlePassManager, and what comes back either flies out as a single reward or opens as a chest.
 * Both ways end in Show, which draws the button anew from the saved state.
 */
#include "meta/battlepass/BattlePassRewardButtonUI.h"

#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "meta/battlepass/BattlePass.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/battlepass/BattlePassSetting.h"
#include "meta/battlepass/PopupBattlePassPage.h"
#include "meta/battlepass/RewardItemCreator.h"
#include "meta/rewards/HeldGoods.h"
#include "meta/rewards/ShortRewardTransition.h"
#include "player/Bundles.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(BattlePassReardButtonState, Component, FIELDS(lockerObj_, unclaimObj_, claimedObj_))
COMPONENT(BattlePassRewardButtonUI, Component,
          FIELDS(rewardBG_, claimIcon_, lockIcon_, lockIconBack_, lockIconFront_, rewardItemCreator_,
                 rewardButtonState_, rewardAnimator_, goodAssetProvider_),
          METHODS(OnClickReceive, OnRewardPreviewClick))

namespace {

// The last level may have a free reward, a golden one, both or neither; an empty id means that
// there is none.
RewardItemCreator::FinalRewards FinalRewardsOf(const BattlePass& pass) {
  using enum RewardItemCreator::FinalRewards;
  const bool isFree = !pass.FinalRewardId(false).empty(), isPaid = !pass.FinalRewardId(true).empty();
  return isFree && isPaid ? Both : isFree ? FreeOnly : isPaid ? PaidOnly : None;
}

}  // namespace

// At most one of the three objects is on, and None turns all of them off. Only the one that comes
// on is animated.
void BattlePassReardButtonState::SetState(ButtonState state, bool showAnimation) {
  const auto show = [&](const Handle<SceneObject>& object, ButtonState of) {
    object->SetActive(state == of);
    if (state == of && showAnimation) Commands::RunOn(Commands::SwitchState(object), *this);
  };
  show(lockerObj_, ButtonState::Locked);
  show(unclaimObj_, ButtonState::UnClaimed);
  show(claimedObj_, ButtonState::Claimed);
}

// Page, level and side have to be stored before LoadAssets, which reads them to choose the panel.
void BattlePassRewardButtonUI::InitUI(int level, bool isGoldenButton, PopupBattlePassPage& page) {
  page_ = page;
  level_ = level;
  isGoldenButton_ = isGoldenButton;
  rewardItemCreator_->ResetUI();
  rewardItemCreator_->CreateReward(page.Pass().GetBundleAtLevel(level, isGoldenButton),
                                   level == page.Pass().MaxLevel(), isGoldenButton);
  LoadAssets(page.Skin());
}

void BattlePassRewardButtonUI::LoadAssets(const BattlePassAddressable& skin) {
  using enum BattlePassAddressable::Picture;
  const BattlePass& pass = page_->Pass();
  const bool isFinal = level_ == pass.MaxLevel();
  // The last level takes the final panel on both sides; below it, the side decides.
  skin.LoadOnImage(isFinal           ? RewardPanelFinal
                   : isGoldenButton_ ? RewardPanelMagicPass
                                     : RewardPanelRegular,
                   rewardBG_);
  skin.LoadOnImage(RewardClaim, claimIcon_);
  skin.LoadOnImage(Lock, lockIcon_);
  skin.LoadOnImage(LockBack, lockIconBack_);
  skin.LoadOnImage(LockFront, lockIconFront_);
  using Chest = RewardItemCreator::ChestAsset;
  for (const auto& [picture, chest] : {std::pair(PassChestBox, Chest::Chest),
                                       {PassChestBoxOpen, Chest::ChestOpen},
                                       {FinalRewardChestBox, Chest::FinalChest},
                                       {FinalRewardChestBoxOpen, Chest::FinalChestOpen}}) {
    // The sprite arrives in a callback, so the item is held by a handle and tested there, as it
    // may be gone by then. The kind of final rewards is worked out now and copied, which spares
    // the callback from reaching for the pass.
    Lookups::Assets().LoadAddressableAsset<SpriteRef>(
        skin.KeyOf(picture),
        [item = rewardItemCreator_, chest, final = FinalRewardsOf(pass)](SpriteRef sprite) {
          if (item) item->ApplyImage(sprite, chest, final);
        });
  }
}

void BattlePassRewardButtonUI::Show(const BattlePassLook& look, bool showAnimation) {
  using enum BattlePassReardButtonState::ButtonState;
  const bool isClaimed = BattlePassManager::Current().State().HasClaimed(level_, isGoldenButton_);
  // The lock wins over everything else. With 5 locked levels and level 4 being filled, the golden
  // reward of level 3 is Locked while the free one is UnClaimed, and the free one of level 4 is
  // None because that level is not reached yet.
  const auto state = isGoldenButton_ && level_ <= look.LockedLevels ? Locked
                     : !look.IsReached(level_)                      ? None
                     : isClaimed                                    ? Claimed
                                                                    : UnClaimed;
  // Drops triggers left from an earlier animation, so that the button starts from rest.
  rewardAnimator_->ResetTriggers();
  rewardAnimator_->Play("Rest");
  rewardButtonState_->SetState(state, showAnimation && state == Claimed);
  rewardItemCreator_->SetClaimed(isClaimed);
  rewardItemCreator_->UpdateUI();
}

void BattlePassRewardButtonUI::PlayUnlockNewStage(const BattlePassLook& look) {
  // Must come before the trigger, because Show resets the animator's triggers and would wipe it
  // out.
  Show(look);
  rewardAnimator_->SetTrigger(UnlockNewStageTrigger);
}
void BattlePassRewardButtonUI::PlayTicketUnlock() { rewardAnimator_->SetTrigger(VIPTicketUnlockTrigger); }

// --- the bubble

void BattlePassRewardButtonUI::ResetUI() { rewardItemCreator_->ResetUI(); }

void BattlePassRewardButtonUI::OnRewardPreviewClick() {
  // Remembered before the page resets, so that a tap on an open bubble leaves it closed instead of
  // opening it again.
  const bool isOpen = rewardItemCreator_->PreviewStat() == RewardItemCreator::RewardPreviewStat::Show;
  page_->ResetUI();
  if (isOpen) return;
  // The bubble is told that it stands alone only on the last level, and only when the other side
  // has no reward there.
  const bool isAlone = level_ == page_->Pass().MaxLevel() &&
                       FinalRewardsOf(page_->Pass()) != RewardItemCreator::FinalRewards::Both;
  rewardItemCreator_->ShowRewardPreview(true, page_->IsLow(Object()), isGoldenButton_, isAlone);
}

// --- taking it

void BattlePassRewardButtonUI::OnClickReceive() {
  page_->ResetUI();
  const auto content = page_->Pass().GetBundleAtLevel(level_, isGoldenButton_);
  // Checked before Claim, so a bundle with card packs that cannot be given is not marked as taken
  // and can be claimed later.
  if (content && HasInvalidCardPackItem(*content)) {
    auto message = std::make_shared<MessageData>();
    message->headerText = Translate("canNotClaimCollectableHeader");
    message->messageText = Translate("canNotClaimCollectableMessage");
    PopupManager::Instance().ShowPopup<PopupMessage>(message);
    return;
  }
  const std::optional<Bundle> reward = BattlePassManager::Current().Claim(level_, isGoldenButton_);
  if (!reward) return Show(page_->Look());  // taken already, or the pass is over
  // Hides the claim button while the reward is on its way, so that it cannot be tapped a second
  // time. Show brings the claimed sign afterwards.
  rewardButtonState_->SetState(BattlePassReardButtonState::ButtonState::None);
  // Two or more goods in total open as a chest; less than that flies out directly.
  StartRoutine(GetTotalGoods(*reward, 0) < 2 ? ClaimSingleReward(*reward) : ClaimChest(*reward));
}

// Takes the bundle by value, since the routine outlives the local one in OnClickReceive. The page
// is held open until the end, but the player bar is borrowed only for the flight and given back at
// the end of the inner block.
Routine BattlePassRewardButtonUI::ClaimSingleReward(Bundle reward) {
  const Busy open = page_->HoldOpen();
  PlayAudio(SoundEffectType::BattlePassSingleRewardClaim);
  {
    const Busy bar = page_->BorrowPlayerBar();
    co_yield Commands::MayFail("a reward of the pass", ClaimReward(reward));
  }
  Show(page_->Look(), true);
  // Packs and spins need a further step after the flight, and it runs while the page is still
  // held.
  if (HasPacksOnly(reward) || !reward.spins.empty())
    co_yield PopupManager::Instance().PurchaseCompletionGoods(reward);
}

// Starts the flight on the page object, at the place and with the sprite of the reward picture. A
// reward with gold uses the gold flight, while one without takes the general one.
CommandDelegate BattlePassRewardButtonUI::ClaimReward(const Bundle& reward) {
  SceneObject& object = goodAssetProvider_->GetShortRewardTransitionPrefab()->Instantiate(&page_->Object());
  object.SetPosition(rewardItemCreator_->Object().Position());
  auto* flying = object.Get<ShortRewardTransition>();
  flying->SetRewardSprite(rewardItemCreator_->GetRewardSprite());
  flying->InitScale(1.6f);  // as large as the picture that it takes the place of
  const int gold = GetGoldValue(reward, 0);
  if (gold < 1) return flying->CollectReward(true);
  StepBack(gold);
  return flying->CollectGoldReward(gold, {}, true);
}

Routine BattlePassRewardButtonUI::ClaimChest(Bundle reward) {
  // Only the golden reward of the last level gets the grand chest. The free one opens the ordinary
  // chest, although its panel has the final look.
  const bool isGrand = isGoldenButton_ && level_ == page_->Pass().MaxLevel();
  co_yield PopupManager::Instance().ShowBundlePopupsAndWaitForClose(
      std::move(reward),
      {.chestType = isGrand ? ChestType::BattlePassFinalRewardBox : ChestType::BattlePassRewardBox});
  Show(page_->Look(), true);
}

}  // namespace Quorvel
