/*
 * Gathers who invited the player and the first configured reward with gold, then shows both,
 * hiding the gold or the condition where there is none.
 */
#include "meta/referral/PopupReferred.h"

#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "engine/text/RichText.h"
#include "player/ProfileSettings.h"

namespace Quorvel {

COMPONENT(PopupReferred, PopupBase, FIELDS(referredByText_, rewardText_, conditionText_, reward_))

std::shared_ptr<ReferredData> ReferredData::From(const ReferralConfig& config, const std::string& code) {
  auto data = std::make_shared<ReferredData>();
  data->referrerName = config.GetReferrerName().value_or(code);
  if (const auto rewards = config.GetAvailableReferredRewards(); !rewards.empty()) {
    data->reward = rewards.front();
    data->condition = config.GetConditionString(rewards.front().first);
  }
  return data;
}

void PopupReferred::Fill(const ReferredData& data) {
  // Unescaping has to come first: a tag inside an escaped name may only become one by it, and
  // WithoutTags could not remove it any earlier.
  referredByText_->SetText(Extension::FormatWith(Translate("pu_referred_referredBy"),
                                                 WithoutTags(UnescapeName(data.referrerName))));
  const int* gold = data.reward ? data.reward->second.reward.Find(GoodTypes::Gold) : nullptr;
  reward_->SetActive(gold != nullptr);
  rewardText_->SetText(gold ? Extension::AsGoldCoinString(*gold) : "");
  conditionText_->SetText(data.condition);
  conditionText_->Object().SetActive(!data.condition.empty());
}

}  // namespace Quorvel
