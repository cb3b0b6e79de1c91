#pragma once

#include <string>

#include "presentation/popups/PopupBase.h"

namespace Quorvel {

struct SurveyCIData : PopupBaseData {
  std::string id, link;
};

// Invites the player to a survey on the web. Each one asks a player once.
class PopupSurveyCI : public PopupBase {
  COMPONENT_BODY(PopupSurveyCI)
 public:
  // Waits until the player is out of the level. Nothing happens for a survey that he has seen, or that waits
  // already.
  static void ShowIfPossible(const std::string& id, const std::string& link);
  void SetData(const PopupData& popupData) override;
  void OnSurveyButtonClicked();
};

}  // namespace Quorvel
