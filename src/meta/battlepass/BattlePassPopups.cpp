#include "meta/battlepass/BattlePassPopups.h"

#include "core/extension/DateTimeExtension.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "framework/MainThreadDispatcher.h"
#include "meta/battlepass/BattlePass.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/battlepass/BattlePassSetting.h"
#include "meta/battlepass/PopupBattlePassPage.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/flow/WaitFor.h"
#include "presentation/popups/FadeWhenCovered.h"
#include "tutorial/FTUE_BattlePass.h"
#include "tutorial/FTUEManager.h"
#include "tutorial/MenuFTUEBehaviour.h"
#include "tutorial/PlayedFTUEs.h"
#include "ui/map/BattlePassContainer.h"
#include "ui/map/MapsPage.h"

namespace Quorvel {

COMPONENT(PopupBattlePassEntry, PopupBase, FIELDS(eventBG_, eventHeader_, titleText_, timeLeftText_),
          METHODS(OnShowBattlePassClicked))
COMPONENT(PopUpBattlePassInfo, PopupBase,
          FIELDS(title_, titleText_, cards_, progressBar_, rewardChest_, magicPass_, arrow1_, arrow2_,
                 arrow3_, continueButtonPanel_, closeButtonPanel_))
COMPONENT(PopUpBattlePassEnd, PopupBase, FIELDS(eventBG_, eventHeader_, rewardImage_, titleText_))

namespace {

using enum BattlePassAddressable::Picture;
using Group = BattlePassAddressable::Group;

constexpr std::array entryGroups{Group::IntroPU, Group::Common};
constexpr std::array endGroups{Group::PromotionPU, Group::Promotion, Group::Common};

// The pass that the player got, also before it begins.
std::shared_ptr<const BattlePass> AssignedPass() {
  return Service<ParsedQuorvelEvents>::Get()->GetCurrentEvent<BattlePass>(*Lookups::Progress().BattlePass);
}

bool IsFTUEFinished() { return WasFTUEHad<FTUE_BattlePass>(Lookups::Progress()); }

// Once the pass has begun: its lesson, or its page.
Routine ShowBattlePass(bool isTaught) {
  const auto isActive = [] { return IsBattlePassActive(); };
  co_yield WaitFor(isActive, 10);
  if (!isActive()) co_return;
  MenuFTUEBehaviour* step = MapsPage::FindFTUE<FTUE_BattlePass>();
  if (!step || isTaught) {
    co_yield ShowAndWait<PopupBattlePassPage>();
    co_return;
  }
  if (auto* button = MapsPage::Find<BattlePassContainer>()) button->TryActivateAndUpdate(false);
  step->Prepare();
  FTUEManager::Instance().TryStartFTUE(step);
}

void LeadOn() { RunBeyondScreen(ShowBattlePass(IsFTUEFinished())); }

}  // namespace

// --- a new pass

bool PopupBattlePassEntry::CanBeOpened(const PopupData&, PopupSkipResponse& skipResponse) {
  skipResponse = PopupSkipResponse::None;
  const auto pass = AssignedPass();
  addressable_ = pass ? BattlePassAddressable::Get(*pass) : nullptr;
  return addressable_ && !pass->skin.empty();
}

void PopupBattlePassEntry::PrewarmAssets(const PopupData&, std::function<void()> onComplete) {
  addressable_->Prewarm(entryGroups, std::move(onComplete));
}
void PopupBattlePassEntry::ReleaseAssets() { addressable_->Release(entryGroups); }

void PopupBattlePassEntry::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  addressable_->LoadOnImage(IntroPopupAddress, eventBG_);
  addressable_->LoadOnImage(Title2Lines, eventHeader_);
  titleText_->SetText(addressable_->LocalizedName());
  if (const auto pass = AssignedPass()) {
    const std::int64_t end = Lookups::Progress().BattlePass->GetEndTimestamp(*pass, true);
    timeLeftText_->SetEnd(Extension::ToValidDateTime(end), Translate("events_timeLeft"));
  }
  PlayAudio(SoundEffectType::BattlePassStartJingle);
}

// The first time every way out leads to the lesson.
void PopupBattlePassEntry::OnCloseButtonClicked() {
  if (!MayClose()) return;
  PopupBase::OnCloseButtonClicked();
  if (!IsFTUEFinished()) LeadOn();
}

void PopupBattlePassEntry::OnShowBattlePassClicked() {
  if (!MayClose()) return;
  OnCloseButtonClicked();
  if (IsFTUEFinished()) LeadOn();
}

// --- how it works

void PopUpBattlePassInfo::Fill(const BattlePassInfoData& data) {
  const bool isTaught = FTUEManager::IsRunning<FTUE_BattlePass>();
  continueButtonPanel_->SetActive(isTaught);
  closeButtonPanel_->SetActive(!isTaught);
  if (!data.addressable) return;
  titleText_->SetText(data.addressable->LocalizedName());
  for (const auto& [picture, image] : {std::pair(Title, title_),
                                       {FTUECards, cards_},
                                       {FTUEProgressBar, progressBar_},
                                       {FTUERewardChest, rewardChest_},
                                       {FTUEMagicPass, magicPass_},
                                       {FTUEArrow, arrow1_},
                                       {FTUEArrow, arrow2_},
                                       {FTUEArrow, arrow3_}})
    data.addressable->LoadOnImage(picture, image);
  PlayAudio(SoundEffectType::BattlePassShowInfo);
}

// --- its end

void PopUpBattlePassEnd::PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) {
  const auto data = std::dynamic_pointer_cast<BattlePassEndData>(popupData);
  addressable_ = data ? data->addressable : nullptr;
  if (!addressable_) return PopupBase::PrewarmAssets(popupData, std::move(onComplete));
  addressable_->Prewarm(endGroups, std::move(onComplete));
}
void PopUpBattlePassEnd::ReleaseAssets() {
  if (addressable_) addressable_->Release(endGroups);
}

void PopUpBattlePassEnd::Fill(const BattlePassEndData& data) {
  reward_ = data.endReward;
  if (!addressable_) return;
  addressable_->LoadOnImage(PromotionpupAddress, eventBG_);
  addressable_->LoadOnImage(Title2Lines, eventHeader_);
  addressable_->LoadOnImage(PromotionRewardChest, rewardImage_);
  titleText_->SetText(addressable_->LocalizedName());
}

void PopUpBattlePassEnd::OnCloseButtonClicked() {
  if (MayClose()) StartRoutine(ClaimChest(std::exchange(reward_, {})));
}

Routine PopUpBattlePassEnd::ClaimChest(Bundle rewardBundle) {
  const Busy closes(WhileAlive(*this, [this] { PopupBase::OnCloseButtonClicked(); }));
  const Busy playing = HoldOpen();
  FadeWhenCovered(*this);
  const auto* data = DataAs<BattlePassEndData>();
  co_yield PopupManager::Instance().ShowBundlePopupsAndWaitForClose(
      std::move(rewardBundle),
      {.chestType = ChestType::BattlePassFinalRewardBox, .held = data ? data->held : nullptr});
}

}  // namespace Quorvel
