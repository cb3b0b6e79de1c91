// How the lucky wheel turns. The prize is settled before: the wheel is let go where its way ends at the wedge
// that was drawn. There it climbs the next peg, can't lift the pointer any more, and rolls back.

#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "core/services/Audio.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "meta/wheel/LuckyWheelSetting.h"
#include "meta/wheel/PopupDailySpin.h"
#include "meta/wheel/SpinWheelLampsControl.h"
#include "meta/wheel/SpinWheelPointer.h"
#include "meta/wheel/SpinWheelRewardCollection.h"
#include "meta/wheel/SpinWheelWedgeBG.h"

namespace Quorvel {
namespace {

// fmod keeps the sign, so -30 stays -30 until a full turn makes it 330.
float FullTurn(float degrees) {  // from 0 to below 360
  const float rest = std::fmod(degrees, 360.0f);
  return rest < 0 ? rest + 360 : rest;
}
// From 350 to 10 this gives 20, not -340.
float ShortestTurn(float from, float to) { return std::remainder(to - from, 360.0f); }

}  // namespace

float PopupDailySpin::WedgeAngle() const {
  return 360 / static_cast<float>(luckyWheelConfig_->rewards.size());
}

// Lets a command read and change the speed over time, while OnFrame turns the wheel by whatever it
// is at the moment.
Ref<float> PopupDailySpin::WheelSpeed() {
  return Ref<float>([this] { return wheelSpeed_; }, [this](const float& value) { wheelSpeed_ = value; });
}

void PopupDailySpin::SetWheelAngle(float angle) {
  angle_ = FullTurn(angle);
  for (SceneObject* part : {wheelTransform_.Get(), &frameCentre_->Object()})
    part->SetLocalEulerAngles({0, 0, angle_});
}

// In each frame, not in each physics step: those are fewer, and the eye sees it.
void PopupDailySpin::OnFrame() {
  if (!luckyWheelConfig_) return;
  if (isSpinning_) SetWheelAngle(angle_ - wheelSpeed_ * static_cast<float>(GetEngine().DeltaTime()));
  // Pegs still pass after the stop, up to the end of the wobble; the Reward stage ends this.
  if (spinStage_ == SpinStages::Spinning || spinStage_ == SpinStages::Stopped) FollowPegs();
}

void PopupDailySpin::FollowPegs() {
  // Shifted so that the index changes just where a peg slips past. With eight wedges an angle of
  // 30 gives 55, which is index 1 with 10 degrees left.
  const float passed = FullTurn(angle_ - HitPointOffset);
  const int index = static_cast<int>(passed / WedgeAngle());
  if (isSpinning_) {
    constexpr float reach = 9, lift = 34;  // degrees of the wheel and of the pointer
    const float left = std::fmod(passed, WedgeAngle());
    // The last 9 degrees before the slip raise the pointer evenly: 3 degrees left lift it to about
    // 22.7, 0 to the full 34.
    if (left < reach) pointer_->Lift(lift * (1 - left / reach));
    // The light runs with the jackpot wedge: at index 2 of eight and a wheel angle of 30, that is
    // 60 degrees clockwise from the top.
    lampController_->Pass(static_cast<float>(draw_.JackpotIndex) * WedgeAngle() - angle_);
  }
  if (std::exchange(lastWedgeIndex_, index) == index) return;
  MoveMascot(fmt::format("{}", index));
  // Once the wheel no longer spins freely, only the sound is played, as Wobble sets the pointer
  // itself.
  pointer_->PointerJump(true, isSpinning_);
}

Routine PopupDailySpin::SpinUp() {
  co_yield Commands::ChangeTo(WheelSpeed(), TargetSpeed, SpeedUpDuration);
  co_yield Commands::WaitForSeconds(StopTime);
  StopSpin();
}

Routine PopupDailySpin::ComeToRest() {
  const float halfWedge = WedgeAngle() / 2;
  // True while the angle is more than half a wedge off to either side. A single frame can step
  // over an exact angle, but hardly over a whole wedge.
  const auto isAwayFrom = [this, halfWedge](float angle) {
    const float way = FullTurn(angle_ - angle);
    return way > halfWedge && way < 360 - halfWedge;
  };
  while (wheelSpeed_ < TargetSpeed) co_yield nullptr;
  while (isAwayFrom(0)) co_yield nullptr;
  // Mean speed times duration: 199 * 3.8 is 756.2 degrees, or two turns and 36.2. For a target of
  // 135 the wheel is therefore let go around 171.2.
  constexpr float slowDownWay = (TargetSpeed + SlowDownFinalSpeed) / 2 * static_cast<float>(SlowDownDuration);
  while (isAwayFrom(draw_.TargetAngle + slowDownWay)) co_yield nullptr;
  co_yield Commands::ChangeTo(WheelSpeed(), SlowDownFinalSpeed, SlowDownDuration);

  // Through the whole wedge, up to the peg behind it.
  const float peg = draw_.TargetAngle - halfWedge;
  const double seconds = std::abs(ShortestTurn(angle_, peg)) / SlowDownFinalSpeed;
  // Just past the peg the difference jumps from about 0 to nearly 360, which ends the wait. The
  // speed halves on the way, so the time reckoned at the full 28 is too short on its own.
  const auto hasWay = [this, peg] { return FullTurn(angle_ - peg) < 180; };
  co_yield Commands::Parallel(Commands::ChangeTo(WheelSpeed(), SlowDownFinalSpeed / 2, seconds),
                              Commands::WaitWhile(hasWay));
  // From here OnFrame must not turn the wheel, or it would pull against the angles set below.
  isSpinning_ = false;
  lampController_->ShowSpinAnimation();
  // Where the wobble curve begins, so that the change from rolling to the curve shows no jump.
  const float start = draw_.TargetAngle + WedgeAngle() * stopSpinCurve_.Evaluate(0);
  const Ref<float> angle([this] { return angle_; }, [this](const float& value) { SetWheelAngle(value); });
  const double rest = std::abs(ShortestTurn(angle_, start)) / SlowDownFinalSpeed;
  co_yield Commands::RotateTo(angle, start, rest, Ease::InOutSin());
  co_yield Wobble();
  co_yield Celebrate();
}

Routine PopupDailySpin::Wobble() {
  PlayAudio(SoundEffectType::SpinWheel1HitLast1);
  constexpr std::pair<double, SoundEffectType> hits[] = {{0.4, SoundEffectType::SpinWheel1HitLast2},
                                                         {1, SoundEffectType::SpinWheel1HitLast3}};
  auto nextHit = std::begin(hits);
  for (double time = 0; time < AdjustFinalTime; time += GetEngine().DeltaTime()) {
    const auto share = static_cast<float>(time / AdjustFinalTime);
    // The curve counts in wedges from the middle of the drawn one: with eight wedges, 0.5 stands
    // for 22.5 degrees.
    SetWheelAngle(draw_.TargetAngle + WedgeAngle() * stopSpinCurve_.Evaluate(share));
    pointer_->SetAngle(stopPointerCurve_.Evaluate(share) * 45);
    // Compared with elapsed time, so a slow frame may delay a sound but not drop it while the loop
    // runs.
    if (nextHit != std::end(hits) && time > nextHit->first) PlayAudio((nextHit++)->second);
    co_yield nullptr;
  }
  // With physics off the pointer stays as the curve left it.
  pointer_->DisablePhysic();
}

Routine PopupDailySpin::Celebrate() {
  spinStage_ = SpinStages::Reward;
  const LuckyWheel::Reward& reward = WinReward();
  SpinWheelWedgeBG& wedge = *wedges_[static_cast<std::size_t>(draw_.WinIndex)];
  const bool isJackpot = reward.wedgeType == LuckyWheel::WedgeType::White;
  wedge.ShowHighlight(isJackpot);
  MoveMascot("Win");
  isJackpot ? lampController_->ShowJackpotAnimation() : lampController_->ShowRewardAnimation();
  PlayAudio(isJackpot ? SoundEffectType::SpinWheel1Jackpot : SoundEffectType::SpinWheel1Price);
  isJackpot ? PlayJackpot() : celebration_->SetTrigger(TriggerBasicReward);
  // Runs beside this routine: the sound comes at 2.2 seconds, later than the 1.5 a normal win
  // waits.
  Commands::RunOn(Commands::Delayed(SoundLiftTime, Commands::PlayAudio(SoundEffectType::SpinWheel1PriceLift)),
                  *this);
  co_yield Commands::WaitForSeconds(isJackpot ? JackpotAnimTime : NormalAnimTime);

  bottomText_->Object().SetActive(false);
  spinWheelWedgeFake_->Object().SetActive(true);
  spinWheelWedgeFake_->SetWedge(reward.wedgeType, prize_, luckyAddr_.get());
  spinWheelWedgeFake_->SetWedge(wedge.Ground());
  // Comes last, because dressing the wedge puts its canvas back in the normal order.
  spinWheelWedgeFake_->FlyAwayReward();
  luckyWheelSettings_->ResetReward();  // not before: who quits while it turns finds the same prize again
  spinWheelRewardCollection_->ShowRewardanel(prize_, *luckyWheelConfig_, wedge, useGiftBox_,
                                             WhileAlive(*this, [this] { OnRewardCollected(); }));
}

}  // namespace Quorvel
