#pragma once

#include "backend/records/BasicClubRecords.h"
#include "meta/players/ChoiceFields.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

class ClubBadge;
class UiInputField;

// The form in which a player founds a club, or a leader changes his. It costs gold, once the servers agree;
// saving what was there already costs nothing.
class UpdateClubBehaviour : public Component {
  COMPONENT_BODY(UpdateClubBehaviour)
 public:
  using OnSuccess = std::function<void(const BasicClubProfile&)>;
  static constexpr const char *OpenLocTag = "club_update_open", *ClosedLocTag = "club_update_closed",
                              *CreateLocTag = "club_update_create", *UpdateLocTag = "club_update_update";
  static constexpr int ShortestName = 3;

  // Without a club it founds one; what was typed for that stays.
  void UpdateContent(const std::optional<ClubData>& clubData = {}, OnSuccess onSuccess = {});
  void UpdateSelectedBadge(int badgeId);
  void OnBadgeButtonPressed();

 protected:
  void OnWake() override;

 private:
  ClubData Read() const;
  void CheckAndChangeAcceptButtonState();
  static Routine Accept(Handle<PopupBase> popup, ClubData club, bool isCreate, int costs,
                        OnSuccess onSuccess);

  Handle<UiInputField> clubNameInputField_, descriptionInputField_, requiredLevelInputField_;
  Handle<YieldButton> acceptButton_;
  Handle<Label> buttonCostText_;
  Handle<ChoiceTextFieldBehaviour> teamTypeInputBehaviour_, regionInputBehaviour_;
  Handle<ClubBadge> clubBadge_;

  std::optional<BoolChoiceTextField> teamTypeInput_;
  std::optional<StringChoiceTextField> regionInput_;
  OnSuccess successCallback_;
  bool isCreate_ = true;
  int costs_ = 0, badgeId_ = 0;
  ClubData before_;
};

struct EditClubPopupData : PopupBaseData {
  ClubData clubData;
  UpdateClubBehaviour::OnSuccess updateClubPU;
};

class PopupEditClub : public PopupOf<EditClubPopupData> {
  COMPONENT_BODY(PopupEditClub)
  void Fill(const EditClubPopupData& data) override;
  Handle<UpdateClubBehaviour> updateClubBehaviour_;
};

}  // namespace Quorvel
