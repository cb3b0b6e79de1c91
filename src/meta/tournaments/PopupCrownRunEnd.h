#pragma once

#include "core/types/Bundle.h"
#include "engine/ui/UiControl.h"
#include "meta/tournaments/TournamentMembers.h"
#include "meta/tournaments/TournamentPopupData.h"
#include "presentation/flow/ShowQueue.h"
#include "presentation/popups/PopupOf.h"

namespace Quorvel {

class BundleGroup;

// The end of a crown run. On a closed stage the player asks for the result; then the winner sits on the
// throne, he himself or another one, and his prize waits. Only its buttons lead on, and they come whatever
// breaks.
class PopupCrownRunEnd : public PopupOf<PopupTournamentEndData> {
  COMPONENT_BODY(PopupCrownRunEnd)
 public:
  bool IsClosable() const override { return false; }
  void OnShowResultsButtonClicked();
  void OnClaimRewardsButtonClicked();
  void OnFadedOut() override;

 protected:
  void Fill(const PopupTournamentEndData& data) override;
  void OnFrame() override;

 private:
  bool IsWinner() const { return request_.tournamentRank == 0; }
  void FillRows();
  Routine ShowResults();
  Routine Claim();
  void ShowClaimButton();

  Handle<Label> headerText_, ownRankText_;
  Handle<SceneObject> crownGo_, profileBasicGo_, throne_, throneStartPos_, throneMoveTarget_;
  Handle<CrownRunUserMember> profileBasic_, profileThrone_;
  Handle<PlayerImage> throneImage_;
  Handle<UiImage> chestImage_;
  Handle<BundleGroup> bundleGroup_;
  Handle<UiControl> showResultsButton_, claimRewardButton_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;

  TournamentRequest request_;
  Bundle bundle_;
  bool hasChest_ = false;
  ShowQueue show_;
  Busy silence_;
};

}  // namespace Quorvel
