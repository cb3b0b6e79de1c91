#pragma once

#include "engine/template/Template.h"
#include "engine/ui/UiInputField.h"
#include "meta/referral/ReferralHelper.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/Indicator.h"
#include "ui/widgets/SmallWidgets.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

// A reward for friends or for having been invited: its gold, and a button as soon as it can be claimed.
class ReferralRewardItem : public Component {
  COMPONENT_BODY(ReferralRewardItem)
 public:
  struct State {
    std::string Text;  // "3 friends", "Win level 10"
    int Gold = 0;
    int Count = 1;  // so many at once
    bool CanClaim = false, IsClaimed = false;
  };
  void Show(const State& state, std::function<void()> claim);
  void OnClaimButtonPressed();

 private:
  Handle<Label> conditionText_, amountText_;
  Handle<UiImage> claimedImage_;
  Handle<UiControl> claimButton_;
  Handle<Indicator> counter_;
  std::function<void()> claim_;
};

// The player's code, what his friends bring him, and what he got for being one.
class PopupReferralSystem : public PopupBase {
  COMPONENT_BODY(PopupReferralSystem)
 public:
  void SetData(const PopupData& popupData) override;
  void OnInviteButtonClicked();

 protected:
  void OnWake() override;

 private:
  void UpdateContent();
  void ShowTiers(const ReferralConfig& config);
  void ShowEndless(const ReferralConfig& config);
  void ShowReferred(const ReferralConfig& config);
  void OnClaimed(const std::optional<ReferralReward>& goods, const char* header);
  void OnReferrerRewardClaimed(const std::optional<ReferralReward>& goods);  // for friends
  // A friend's code goes to the servers; what comes back is shown whether the popup is still there or not.
  static Routine Submit(Handle<PopupReferralSystem> popup, std::string code);

  Handle<UiRect> panel_;
  TemplateRef referralRewardItem_;
  Handle<SceneObject> tiers_;
  std::vector<Handle<ReferralRewardItem>> rewardItems_;  // one for each tier
  Handle<ReferralRewardItem> endlessRewardItem_, referredRewardItem_;
  Handle<UiImage> progressFill_;
  Handle<Label> descriptionText_, referralProgressText_;
  Handle<CopyTextBehaviour> referralCodeCopyBehaviour_;
  Handle<SceneObject> possibleReferredSectionGO_;
  Handle<UiInputField> referredIdInputField_;
  Handle<YieldButton> referredSubmitButton_;
  Subscription dataChanged_;
};

// How the player shares his code: by the channels that this device can open, which is mail, or copied.
struct ShareSelectionData : PopupBaseData {
  std::string referralCode;
  std::function<void(ShareType)> selectionCallback;
};
class PopupShareSelection : public PopupOf<ShareSelectionData> {
  COMPONENT_BODY(PopupShareSelection)
 public:
  void OnShareSelection(ShareType shareType);

 protected:
  void OnWake() override;
  void Fill(const ShareSelectionData& data) override;

 private:
  std::vector<Handle<Button>> shareSelections_;  // in the order of ShareType
  Handle<CopyTextBehaviour> referralCodeCopyBehaviour_;
};

// The fill of the bar over all tiers, from 0 to 1: each step between two tiers is as long as the others,
// however many friends it takes.
float ReferralProgress(const ReferralConfig& config, const ReferralSetting& claims);

}  // namespace Quorvel
