#include "meta/referral/PopupReferralSystem.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"
#include "backend/AWSCognitoLambda.h"
#include "backend/ComposedErrorCode.h"
#include "core/extension/DateTimeExtension.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "framework/DataFramework.h"
#include "meta/referral/PopupReferred.h"
#include "meta/referral/ReferralSetting.h"
#include "meta/rewards/RewardPopupData.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/flow/WaitFor.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(ReferralRewardItem, Component,
          FIELDS(conditionText_, amountText_, claimedImage_, claimButton_, counter_),
          METHODS(OnClaimButtonPressed))
COMPONENT(PopupReferralSystem, PopupBase,
          FIELDS(panel_, descriptionText_, referralRewardItem_, tiers_, endlessRewardItem_,
                 referredRewardItem_, progressFill_, referralProgressText_, referralCodeCopyBehaviour_,
                 possibleReferredSectionGO_, referredIdInputField_, referredSubmitButton_),
          METHODS(OnInviteButtonClicked))
COMPONENT(PopupShareSelection, PopupBase, FIELDS(shareSelections_, referralCodeCopyBehaviour_))

namespace {

constexpr float wholeHeight = 1700, heightOfFoot = 390, heightSavedByLine = 140;
constexpr auto endlessState = ReferralState::completedLevel;
constexpr const char *referrerHeader = "referral_rewardHeader_referrer",
                     *referredHeader = "referral_rewardHeader_referred";

ReferralHelper& Helper() { return DataFramework::Instance()->ReferralHelper(); }
ReferralSetting& Claims() { return *Lookups::Progress().Referral; }

void ReportFriends(const ReferralConfig& config) {
  const auto record = std::make_shared<AnalyticsData>();
  using enum ReferralState;
  for (const ReferralState state : {none, installed, completedLevel, installedOrCompletedLevel, all}) {
    if (const int count = config.GetReferredCount(state))
      record->SetValue<std::int32_t>(fmt::format("referred.{}Count", NameOf(state)), count);
  }
  Lookups::Analytics().FireReferralStateUpdated(record, AnalyticsFireMode::Instant);
}

}  // namespace

float ReferralProgress(const ReferralConfig& config, const ReferralSetting& claims) {
  const auto tiers = config.GetOrderedReferrerRewards();
  const auto isOpen = [&](const auto& tier) {
    return !config.HasClaimed(tier, claims) && !config.CanClaim(tier, claims);
  };
  const auto next = std::ranges::find_if(tiers, isOpen);
  if (next == tiers.end()) return 1;
  if (next == tiers.begin()) return 0;
  const int from = std::prev(next)->requiredAmount, to = next->requiredAmount;
  const int count = config.GetReferredCount(next->requiredState);
  const float share =
      to <= from ? 0
                 : std::clamp(static_cast<float>(count - from) / static_cast<float>(to - from), 0.0f, 1.0f);
  return (static_cast<float>(next - tiers.begin() - 1) + share) / static_cast<float>(tiers.size() - 1);
}

// --- one reward

void ReferralRewardItem::Show(const State& state, std::function<void()> claim) {
  claim_ = std::move(claim);
  conditionText_->SetText(state.Text);
  amountText_->SetText(Extension::AsFormattedNumber(state.Gold));
  claimedImage_->Object().SetActive(state.IsClaimed);
  claimButton_->Object().SetActive(state.CanClaim);
  counter_->SetAmount(state.Count > 1 ? state.Count : 0, true);
}

void ReferralRewardItem::OnClaimButtonPressed() {
  if (const auto claim = claim_) claim();  // which may show another reward here
}

// --- the popup

void PopupReferralSystem::OnWake() {
  referredSubmitButton_->SetYieldListener(
      [this] { return Submit(this, ReferralLinks::CodeIn(referredIdInputField_->Text())); });
}

void PopupReferralSystem::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  dataChanged_ = Helper().DataChanged.Subscribe([this] {
    if (IsOpen()) UpdateContent();
  });
  referredIdInputField_->SetTextQuietly("");
  UpdateContent();
  Lookups::Servers().GetReferralData({.OnResult = [](const ReferralData& data) { Helper().SetData(data); }});
}

void PopupReferralSystem::UpdateContent() {
  const ReferralConfig& config = Helper().Config();
  const std::string code = config.GetReferralId().value_or("");
  referralCodeCopyBehaviour_->UpdateText(code, Translate("referral_code"));
  descriptionText_->SetText(config.GetDescription());
  ShowTiers(config);
  ShowEndless(config);
  ShowReferred(config);
}

void PopupReferralSystem::ShowTiers(const ReferralConfig& config) {
  const auto tiers = config.GetOrderedReferrerRewards();
  while (rewardItems_.size() < tiers.size())
    rewardItems_.push_back(referralRewardItem_->Instantiate(tiers_.Get()).Get<ReferralRewardItem>());
  for (std::size_t i = 0; i < rewardItems_.size(); ++i) {
    rewardItems_[i]->Object().SetActive(i < tiers.size());
    if (i >= tiers.size()) continue;
    const ReferralSystem::ReferrerReward tier = tiers[i];
    rewardItems_[i]->Show({.Text = fmt::format("{}", tier.requiredAmount),
                           .Gold = GoldOf(tier.reward),
                           .CanClaim = config.CanClaim(tier, Claims()),
                           .IsClaimed = config.HasClaimed(tier, Claims())},
                          [this, tier] { OnReferrerRewardClaimed(Helper().Config().Claim(tier, Claims())); });
  }
  const auto isOpen = [&](const auto& tier) {
    return config.GetReferredCount(tier.requiredState) < tier.requiredAmount;
  };
  const auto next = std::ranges::find_if(tiers, isOpen);
  const int missing =
      next == tiers.end() ? 1 : next->requiredAmount - config.GetReferredCount(next->requiredState);
  referralProgressText_->SetText(TranslatePlural("pu_referralSystem_nextRewardIn", missing));
  progressFill_->SetFillAmount(ReferralProgress(config, Claims()));
}

// Once all tiers are claimed, each further friend brings the same.
void PopupReferralSystem::ShowEndless(const ReferralConfig& config) {
  const auto tiers = config.GetOrderedReferrerRewards();
  const ReferralReward* reward = config.GetPossibleEndlessReward(endlessState);
  const bool isShown = reward && std::ranges::all_of(tiers, [&](const auto& tier) {
                         return config.HasClaimed(tier, Claims());
                       });
  tiers_->SetActive(!isShown);
  endlessRewardItem_->Object().SetActive(isShown);
  if (!isShown) return;
  const int count = config.CountEndlessClaims(endlessState, Claims());
  endlessRewardItem_->Show(
      {.Text = Translate("referral_endless"), .Gold = GoldOf(*reward), .Count = count, .CanClaim = count > 0},
      [this] { OnReferrerRewardClaimed(Helper().Config().ClaimEndless(endlessState, Claims())); });
}

// What the player gets for having been invited; or where he can still say by whom.
void PopupReferralSystem::ShowReferred(const ReferralConfig& config) {
  std::optional<ReferralConfig::ReferredReward> pending;
  for (const auto& reward : config.GetAvailableReferredRewards()) {
    if (!pending && config.GetIsReferred() && !config.HasClaimed(reward, Claims())) pending = reward;
  }
  const bool mayEnterCode =
      !config.GetIsReferred() && Lookups::Progress().LevelIndex() <= config.GetMaxLevelToBeReferred();
  possibleReferredSectionGO_->SetActive(mayEnterCode);
  referredRewardItem_->Object().SetActive(pending.has_value());
  panel_->SetSizeDelta({panel_->SizeDelta().x, wholeHeight - (mayEnterCode || pending ? 0 : heightOfFoot) -
                                                   (tiers_->ActiveSelf() ? 0 : heightSavedByLine)});
  if (!pending) return;
  const bool canClaim = config.CanClaim(*pending, Claims());
  const std::string condition = canClaim ? config.GetConditionFulfilledString(pending->first)
                                         : config.GetConditionString(pending->first);
  referredRewardItem_->Show(
      {.Text = condition.empty() ? Translate("referral_gift") : condition,
       .Gold = GoldOf(pending->second.reward),
       .CanClaim = canClaim},
      [this, reward = *pending] { OnClaimed(Helper().Config().Claim(reward, Claims()), referredHeader); });
}

// The wallet holds it already.
void PopupReferralSystem::OnClaimed(const std::optional<ReferralReward>& goods, const char* header) {
  UpdateContent();
  if (!goods) return;
  Bundle bundle;
  bundle.goods = *goods;
  PopupManager::Instance().ShowBundlePopups(bundle, {.headerText = Translate(header)});
}

void PopupReferralSystem::OnReferrerRewardClaimed(const std::optional<ReferralReward>& goods) {
  OnClaimed(goods, referrerHeader);
  if (goods) ReportFriends(Helper().Config());
}

Routine PopupReferralSystem::Submit(Handle<PopupReferralSystem> popup, std::string code) {
  constexpr double limit = 12;
  if (code.empty()) co_return;
  const Answer<bool> end;
  const auto refuse = [end](const std::optional<ComposedErrorCode>& error) {
    end.Give(false);
    PopupManager::Instance().ShowServerUnreachablePU(error);
  };
  Lookups::Servers().UpdateReferrer(
      code,
      {.OnResult =
           [end, code](const ReferralData& data) {
             end.Give(true);
             Helper().HandleReferred(data, code, "ManualActivation");
             PopupManager::Instance().ShowPopup<PopupReferred>(ReferredData::From(Helper().Config(), code));
           },
       .OnError = [refuse](const Json& error) { refuse(ComposedErrorCode(error)); },
       .OnException = [refuse](const CloudFrontException& error) { refuse(ComposedErrorCode(error)); }});
  co_yield WaitFor(end, limit);
  if (popup && end.Get() && *end.Get()) popup->referredIdInputField_->SetTextQuietly("");
}

// --- sharing

void PopupReferralSystem::OnInviteButtonClicked() {
  const auto data = std::make_shared<ShareSelectionData>();
  data->referralCode = Helper().Config().GetReferralId().value_or("");
  data->selectionCallback = [](ShareType type) { Helper().ShareReferralLink(type); };
  PopupManager::Instance().ShowPopup<PopupShareSelection>(data);
}

void PopupShareSelection::OnWake() {
  for (std::size_t i = 0; i < shareSelections_.size(); ++i)
    shareSelections_[i]->Clicked.SubscribeForever([this, i] { OnShareSelection(static_cast<ShareType>(i)); });
}

void PopupShareSelection::Fill(const ShareSelectionData& data) {
  for (std::size_t i = 0; i < shareSelections_.size(); ++i)
    shareSelections_[i]->Object().SetActive(ReferralHelper::CanShare(static_cast<ShareType>(i)));
  referralCodeCopyBehaviour_->UpdateText(data.referralCode, Translate("referral_code"));
}

void PopupShareSelection::OnShareSelection(ShareType shareType) {
  const auto* data = DataAs<ShareSelectionData>();
  if (!data || !MayClose()) return;
  if (data->selectionCallback) data->selectionCallback(shareType);
  OnCloseButtonClicked();
}

}  // namespace Quorvel
