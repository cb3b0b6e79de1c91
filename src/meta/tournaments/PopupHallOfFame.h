#pragma once

#include "meta/players/ChoiceFields.h"
#include "meta/players/UserItem.h"
#include "meta/tournaments/TournamentPopupData.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/ScrollView.h"

namespace Quorvel {

// A winner of a crown run: his title, when he won, and with how many crowns.
class HallOfFameUserItem : public UserItem {
  COMPONENT_BODY(HallOfFameUserItem)
 public:
  void SetHallOfFameEntry(const HallOfFameEntry& entry);
  void SetTitle(RoyalTitle title);
  const HallOfFameEntry& Entry() const { return hallOfFameEntry_; }

 protected:
  void RefreshUserProfile() override;
  std::string NameText() const override;
  std::string PointsText() const override;

 private:
  Handle<Label> dateText_, clubName_;
  Handle<ClubBadge> clubBadge_;
  HallOfFameEntry hallOfFameEntry_;
};

// The winners of all crown runs, the latest first. Whoever has just won first chooses how he wants to be
// called.
class PopupHallOfFame : public PopupOf<PopupHallOfFameData> {
  COMPONENT_BODY(PopupHallOfFame)
 public:
  void ChooseRoyalTitle();
  void OnCloseButtonClicked() override;

 protected:
  void OnWake() override;
  void Fill(const PopupHallOfFameData& data) override;

 private:
  void Fetch();
  void RebuildHallOfFame(std::vector<HallOfFameEntry> entries);
  void OnTitleChange();
  void OnTitleChosen(HallOfFameEntry entry);
  void ShowChoice(bool isShown);

  Handle<ScrollView> hallOfFameScrollView_;
  TemplateRef hallOfFameItem_;
  Handle<HallOfFameUserItem> titleSelectionUserItem_;
  Handle<ChoiceTextFieldBehaviour> titleSelection_;
  Handle<SceneObject> loadingSpinnerGO_, titleSelector_, closeButton_;
  Handle<UiControl> selectRoyalTitleButton_;
  Handle<Label> headerText_;

  std::optional<StringChoiceTextField> titleInput_;
  Subscription titleChanged_;
  ScrollView::Rows currentHallOfFameUsers_;
  std::string leaderboardId_;  // that the player has won
  Busy choosing_;              // he can't close it before he has an answer
};

}  // namespace Quorvel
