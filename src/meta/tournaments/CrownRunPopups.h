#pragma once

#include "engine/text/Label.h"
#include "meta/tournaments/TournamentPopupData.h"
#include "presentation/goods/GoodAssetProvider.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/PlayerImage.h"
#include "ui/widgets/RowList.h"

// The notices of the crown run, which begins behind the last released level.
namespace Quorvel {

// Whoever closes it takes part, from its first level on.
class PopupCrownRunEntry : public PopupBase {
  COMPONENT_BODY(PopupCrownRunEntry)
 public:
  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void OnCloseButtonClicked() override;
};

// For those who knew it under its older name. Once.
class PopupChampionsLeagueToCrownRunNameChange : public PopupBase {
  COMPONENT_BODY(PopupChampionsLeagueToCrownRunNameChange)
 public:
  void OnCloseButtonClicked() override;
};

// What each place brings.
class PopupCrownRunRankInfo : public PopupBase {
  COMPONENT_BODY(PopupCrownRunRankInfo)
 public:
  static constexpr const char* InfoLocTag = "pu_crownRunStatus_Info";
  void SetData(const PopupData& popupData) override;

 private:
  Handle<SceneObject> tableHeader_;
  Handle<RowList> prizes_;
  Handle<Label> infoText_;
};

class CrownRunPrizeItem : public Component {
  COMPONENT_BODY(CrownRunPrizeItem)
 public:
  void Set(const RankData& band);

 private:
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
  Handle<Label> rank_, gemsCount_;
  Handle<UiImage> chest_;
  Handle<SceneObject> gemsGO_;
};

// Somebody else sits on the throne now, or the player does.
class PopupCrownRunLeaderChange : public PopupOf<LeaderChangeData> {
  COMPONENT_BODY(PopupCrownRunLeaderChange)
 public:
  static constexpr const char *NewLeaderLocTag = "pu_overtake_header1",
                              *YouLeaderLocTag = "pu_overtake_variantHeader1";

 protected:
  void Fill(const LeaderChangeData& data) override;

 private:
  Routine Change(int newScore);

  Handle<PlayerImage> oldLeaderImage_, newLeaderImage_;
  Handle<Label> headerText_, oldLeaderName_, newLeaderName_, trophyText_;
  Handle<SceneObject> particles_;
  RoutineHandle change_;
};

// "4 - 10", "11+"
std::string TextOfRanks(const Range& ranks);

}  // namespace Quorvel
