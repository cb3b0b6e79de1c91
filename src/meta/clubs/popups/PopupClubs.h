#pragma once

#include "engine/text/Label.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/Button.h"

// The door to the clubs.
namespace Quorvel {

class ClubPage;

class PopupClubs : public PopupBase {
  COMPONENT_BODY(PopupClubs)
 public:
  static constexpr const char *UndefinedMainteanceLocTag = "lambdaError938",
                              *MaintenanceUntilLocTag = "lambdaError939", *InfoLocTag = "pu_message_info";

  // For a player in no club the way leads over PopupJoinClub. Where nobody can enter now he reads why. One of
  // the two actions comes, once, when he is back; true when a popup of the clubs was opened.
  static bool TryShow(std::function<void()> successfulAfterAction = {},
                      std::function<void()> failAfterAction = {});

  void SetData(const PopupData& popupData) override;
  void OnFadedOut() override;
  ClubPage& Page() const { return *clubPage_; }

 private:
  Handle<ClubPage> clubPage_;
};

// What clubs are, and from which level on.
class PopupJoinClub : public PopupBase {
  COMPONENT_BODY(PopupJoinClub)
 public:
  static constexpr const char *MinUnlockLevelTag = "clubs_minLevelUnlock",
                              *MinUnlockWorldTag = "clubs_minWorldUnlock";

  void SetData(const PopupData& popupData) override;
  void OnGoToClubsButtonClicked();
  UiButton& GoToClubsButton() const { return *goToClubsButton_; }

 private:
  Handle<UiButton> goToClubsButton_;
  Handle<Label> minLevelText_;
};

}  // namespace Quorvel
