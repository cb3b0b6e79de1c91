#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "meta/economy/spin/SpinDraw.h"
#include "meta/economy/spin/SpinWheelLampsControl.h"
#include "presentation/goods/GoodItem.h"
#include "presentation/popups/PopupOf.h"

namespace Quorvel {

class LuckyWheelSetting;

struct PopupLuckyWheelData : PopupBaseData {
  int wheelId = 0;
};

// The wheel turns until the player stops it, or by itself, and comes to rest on the wedge that was drawn when
// it opened. Prize and spin are booked before the prize is shown. It can't be left before that.
class PopupDailySpin : public PopupOf<PopupLuckyWheelData> {
  COMPONENT_BODY(PopupDailySpin)
 public:
  enum class SpinStages { None, ReadyToSpin, Spinning, Stopped, Reward };
  static constexpr float TargetSpeed = 370;  // degrees a second
  static constexpr double SpeedUpDuration = 1, StopTime = 2, SlowDownDuration = 3.8;

  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void OnFadedIn() override;
  void OnCloseButtonClicked() override { OnSpinButtonClicked(); }
  void OnSpinButtonClicked();  // starts the wheel, or stops it
  SpinStages Stage() const { return stage_; }
  const SpinDraw& Draw() const { return draw_; }
  float WheelAngle() const { return angle_; }

 private:
  void Fill(const PopupLuckyWheelData& data) override;
  void CreateSpinWedges();
  void StartSpin();
  void StopSpin();
  void Turn(float degrees);  // clockwise, with a click at each wedge
  Routine SpinUp();
  Routine ComeToRest();
  Routine Pay();

  Handle<SceneObject> wheel_, pointer_;
  Handle<SpinWheelLampsControl> lamps_;
  Handle<Label> bottomText_;
  Handle<UiButton> spinButton_;
  TemplateRef wedge_;
  float wedgeRadius_ = 330;

  std::vector<Handle<GoodItem>> wedges_;
  std::shared_ptr<const LuckyWheel> config_;
  LuckyWheelSetting* setting_ = nullptr;
  SpinDraw draw_;
  SpinStages stage_ = SpinStages::None;
  float angle_ = 0, speed_ = 0;
  int lastWedge_ = 0;
};

}  // namespace Quorvel
