#pragma once

#include <string>

#include "presentation/popups/PopupOf.h"

namespace Quorvel {

struct SurveyCIData : PopupBaseData {
  std::string id, link;
};

// Invites the player to a survey on the web. Each one asks a player once.
class PopupSurveyCI : public PopupOf<SurveyCIData> {
  COMPONENT_BODY(PopupSurveyCI)
 public:
  // Waits until the player is out of the level. Nothing happens for a survey that he has seen, or that waits
  // already.
  static void ShowIfPossible(const std::string& id, const std::string& link);
  void OnSurveyButtonClicked();

 private:
  void Fill(const SurveyCIData& data) override;
};

}  // namespace Quorvel
