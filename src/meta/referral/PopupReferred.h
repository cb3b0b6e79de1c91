#pragma once

#include "engine/text/Label.h"
#include "meta/referral/ReferralConfig.h"
#include "presentation/popups/PopupOf.h"

namespace Quorvel {

struct ReferredData : PopupBaseData {
  std::string referrerName;  // escaped
  // What he can earn; none when nothing is configured.
  std::optional<ReferralConfig::ReferredReward> reward;
  std::string condition;

  // Of the player who has just said who invited him, with that one's code for a missing name.
  static std::shared_ptr<ReferredData> From(const ReferralConfig& config, const std::string& code);
};

// Tells an invited player who has invited him, and what both get.
class PopupReferred : public PopupOf<ReferredData> {
  COMPONENT_BODY(PopupReferred)
 protected:
  void Fill(const ReferredData& data) override;

 private:
  Handle<Label> referredByText_, rewardText_, conditionText_;
  Handle<SceneObject> reward_;
};

}  // namespace Quorvel
