#pragma once

#include "engine/ui/UiControl.h"

namespace Quorvel {

// A row of the developers' menu for something that the configuration offers: what it says of itself, whether
// the player belongs to its group, and buttons that start and end it. Unfolded it shows everything.
class BaseInfoItem : public Component {
  COMPONENT_BODY(BaseInfoItem)
 public:
  virtual void Activate() = 0;
  virtual void Deactivate() = 0;
  void ToggleExpand();

 protected:
  void OnWake() override;
  void ShowName(std::string name) { nameText_->SetText(std::move(name)); }
  void ShowState(bool fits, bool isActive, std::string info);

 private:
  static constexpr float ContractedHeight = 100;
  void FitHeight();

  Handle<Label> nameText_;
  Handle<UiButton> activateButton_, deactivateButton_, expandButton_;
  Handle<Label> expandButtonText_, infoText_;
  Handle<SceneObject> extraInfoGO_;
  Handle<UiRect> infoRectTransform_;
  Handle<UiImage> backgroundImage_;
  bool isExpanded_ = false;
};

// How the reports write a moment in UTC milliseconds, and lines of a report.
std::string DateText(std::int64_t timestamp);

}  // namespace Quorvel
