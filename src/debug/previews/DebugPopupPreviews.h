#pragma once

#include "base/OrderedMap.h"
#include "core/types/GoodTypes.h"
#include "engine/ui/UiControl.h"
#include "presentation/popups/PopupBaseData.h"

namespace Quorvel {

// Popups that players seldom see, with goods and people of their own invention. Nothing is credited.
//
// Some have two forms: of a winner, upwards or full, and the other. Without an argument the switch says
// which.
class DebugPopupPreviews : public Component {
  COMPONENT_BODY(DebugPopupPreviews)
 public:
  using Form = std::optional<bool>;

  void ShowTournamentEntryPopup();
  void TournamentEnd(Form isFirst);
  void ChangeLeaguePopup(Form up);  // from the league that the last one showed
  void ShowCrownRunEnd(Form isFirst);
  void ShowHallOfFamePopup();
  void ShowOvertakePopup();
  void ShowNameChangePopup();
  void PiggyReceivedGoods(Form full);
  void ShowOutdatedVersionUpdatePopup();
  void ShowDeprecatedVersionUpdatePopup();
  void ShowSurveyPopup();
  void ShowPreRegisterPopup();
  void ShowDailyRewardsPopup();
  void ShowGenericPushNotification();
  void ShowLanguages();

 protected:
  void OnQuit() override;  // an open preview leaves nothing

 private:
  bool IsFirst(Form given) const { return given.value_or(formToggle_ && formToggle_->IsOn()); }
  template <class T>
  void Show(PopupData data = {}, OrderedMap<GoodTypes, int> lent = {}) const;

  Handle<UiToggle> formToggle_;
  int currentLeague_ = 0;
};

}  // namespace Quorvel
