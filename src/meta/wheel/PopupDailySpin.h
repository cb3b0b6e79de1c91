#pragma once

#include "base/Curve.h"
#include "commands/Ref.h"
#include "core/types/Bundle.h"
#include "engine/animation/Animator.h"
#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "meta/wheel/SpinDraw.h"
#include "presentation/popups/PopupOf.h"

namespace Quorvel {

class LuckyWheelAddressable;
class LuckyWheelSetting;
class SpinWheelLampsControl;
class SpinWheelPointer;
class SpinWheelRewardCollection;
class SpinWheelWedgeBG;

struct PopupLuckyWheelData : PopupBaseData {
  int wheelId = 0;
};

// The wheel turns until the player stops it, or by itself, and comes to rest on the wedge that was drawn when
// it opened. There is no way out but a spin: closing starts the wheel, then stops it.
//
// Angles are degrees, counted against the clock. The wheel turns with the clock.
class PopupDailySpin : public PopupOf<PopupLuckyWheelData> {
  COMPONENT_BODY(PopupDailySpin)
 public:
  enum class SpinStages { None, ReadyToSpin, Spinning, Stopped, Reward };
  static constexpr const char *TriggerJackpot = "Jackpot", *TriggerBasicReward = "BasicReward";
  static constexpr float TargetSpeed = 370, SlowDownFinalSpeed = 28;  // degrees a second
  static constexpr double SpeedUpDuration = 1, StopTime = 2, SlowDownDuration = 3.8, AdjustFinalTime = 2;
  static constexpr float HitPointOffset = -25;  // where a peg has lifted the pointer and slips past
  static constexpr double JackpotAnimTime = 4, NormalAnimTime = 1.5, SoundLiftTime = 2.2;

  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void OnFadedIn() override;
  void OnCloseButtonClicked() override;
  void StartSpin();
  void StopSpin();  // once; the wheel takes its time
  void OnClickHelpButton();
  void PlayJackpot() { celebration_->SetTrigger(TriggerJackpot); }  // clips may call it, too

  SpinStages Stage() const { return spinStage_; }
  const SpinDraw& Draw() const { return draw_; }
  float WheelAngle() const { return angle_; }

 protected:
  void OnFrame() override;

 private:
  void Fill(const PopupLuckyWheelData& data) override;
  void LoadSkin();
  void LoadMascot();
  void CreateSpinWedges();
  void CreateSpinWedge(std::size_t index, int groundCount);
  void SetBottomtext();
  void MoveMascot(const std::string& trigger);
  const LuckyWheel::Reward& WinReward() const;
  void ShowControls(bool areShown);
  void OnRewardCollected();

  // --- turning (WheelTurning.cpp) ---
  float WedgeAngle() const;  // how much of the wheel one takes
  Ref<float> WheelSpeed();
  void SetWheelAngle(float angle);
  void FollowPegs();
  Routine SpinUp();
  Routine ComeToRest();
  Routine Wobble();
  Routine Celebrate();

  Handle<SceneObject> rewardHolder_, wheelTransform_, mascotHolder_;
  std::vector<Handle<UiImage>> stoppers_;  // as many pegs as a wheel may have wedges
  Handle<SpinWheelLampsControl> lampController_;
  Handle<SpinWheelPointer> pointer_;
  Handle<SpinWheelWedgeBG> spinWheelWedgeFake_;  // lies over the one that has won
  Handle<SpinWheelRewardCollection> spinWheelRewardCollection_;
  Handle<UiButton> spinButtonActive_;
  Handle<UiControl> spinHelpButton_;
  Handle<Label> bottomText_;
  Handle<Animator> celebration_;
  Handle<UiImage> header_, background_, wheelBack_, frame_, frameCentre_, pointerImage_, explosionGlow_,
      wheelBackGlow_, wheelGlow_;
  TemplateRef rewardsTemplate_;
  glm::vec2 firstSlotPos_{0};
  bool useGiftBox_ = false;
  Curve stopSpinCurve_, stopPointerCurve_;  // over 0 to 1; in wedges, and in eighths of a turn

  std::shared_ptr<const LuckyWheel> luckyWheelConfig_;
  std::shared_ptr<LuckyWheelAddressable> luckyAddr_;
  LuckyWheelSetting* luckyWheelSettings_ = nullptr;
  std::vector<Handle<SpinWheelWedgeBG>> wedges_;
  Handle<Animator> mascot_;
  SpinDraw draw_;
  Bundle prize_;  // of the wedge that was drawn
  SpinStages spinStage_ = SpinStages::None;
  bool isSpinning_ = false;
  float angle_ = 0, wheelSpeed_ = 0;
  int lastWedgeIndex_ = 0;
};

}  // namespace Quorvel
