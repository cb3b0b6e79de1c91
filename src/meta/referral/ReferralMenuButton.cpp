#include "meta/referral/ReferralMenuButton.h"

#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "framework/DataFramework.h"
#include "meta/referral/PopupReferralSystem.h"
#include "meta/referral/ReferralSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

COMPONENT(ReferralMenuButton, FreezableContainer, FIELDS(nextRewardText_, badge_))

namespace {

const ReferralConfig& Config() { return DataFramework::Instance()->ReferralHelper().Config(); }

std::string RewardText(const ReferralReward& reward) {
  return Extension::AsAssetString(Extension::FormatWith(Translate("referral_get"), GoldOf(reward) / 1000),
                                  SpriteAsset::GoldCoin);
}

}  // namespace

void ReferralMenuButton::OnWake() {
  ListenTo(*Object().Get<UiButton>());
  dataChanged_ =
      DataFramework::Instance()->ReferralHelper().DataChanged.Subscribe([this] { RefreshContent(false); });
}

bool ReferralMenuButton::ShouldBeActive() const { return Config().system && Config().GetReferralId(); }

void ReferralMenuButton::OnClick(std::function<void()> afterAction) {
  Open(MapPopup::Of<PopupReferralSystem>(), std::move(afterAction));
}

void ReferralMenuButton::UpdateContent() {
  const ReferralConfig& config = Config();
  const ReferralSetting& claims = *Lookups::Progress().Referral;
  int waiting = 0;
  std::optional<ReferralReward> next;
  for (const auto& reward : config.GetAvailableReferredRewards()) waiting += config.CanClaim(reward, claims);
  for (const auto& tier : config.GetOrderedReferrerRewards()) {
    waiting += config.CanClaim(tier, claims);
    if (!next && !config.HasClaimed(tier, claims)) next = tier.reward;
  }
  if (const auto* endless = config.GetPossibleEndlessReward(ReferralState::completedLevel);
      endless && !next) {
    waiting += config.CountEndlessClaims(ReferralState::completedLevel, claims);
    next = *endless;
  }
  nextRewardText_->SetText(next ? RewardText(*next) : "");
  badge_->SetAmount(waiting);
}

}  // namespace Quorvel
