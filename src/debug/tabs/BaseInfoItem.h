#pragma once

#include "engine/ui/UiControl.h"

namespace Quorvel {

// A row of the developers' menu for something that the configuration offers: what it says of itself, whether
// the player belongs to its group, and buttons that start and end it. Unfolded it shows everything.
class BaseInfoItem : public Component {
  COMPONENT_BODY(BaseInfoItem)
 public:
  static constexpr Color ValidSegmentationColor{0, 1, 0, 0.1f}, InvalidSegmentationColor{1, 0, 0, 0.1f};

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

// How the reports write a moment in UTC milliseconds, a flag, and a line.
std::string DateText(std::int64_t timestamp);
constexpr const char* FlagText(bool value) { return value ? "True" : "False"; }
template <class T>
void AddLine(std::string& report, std::string_view name, const T& value) {
  if constexpr (std::is_same_v<T, bool>) return AddLine(report, name, FlagText(value));
  report += fmt::format("- {}: {}\n", name, value);
}

}  // namespace Quorvel
