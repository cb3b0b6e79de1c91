/*
 * Builds a ring of lamps and runs light shows on it. A show is a routine that only hands out
 * target brightnesses; each lamp then fades by itself, frame by frame. Idle, reward and jackpot
 * shows go through Play, while the spin show has no routine and leaves the ring to Pass. Lamps are
 * created on waking, so a skin loaded earlier would reach none of them.
 */
#include "meta/wheel/SpinWheelLampsControl.h"

#include "commands/Commands.h"
#include "engine/Engine.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(SpinWheelLamp, Component, FIELDS(onImg_, offImg_))
COMPONENT(SpinWheelLampsControl, Component, FIELDS(lamp_, count_, radius_))

void SpinWheelLamp::LoadSkin(const std::string& lampOn, const std::string& lampOff) {
  auto& assets = Lookups::Assets();
  assets.LoadOnImage(lampOn, onImg_);
  assets.LoadOnImage(lampOff, offImg_);
}

void SpinWheelLamp::StartAnimation(double duration, float brightness) {
  // The fade starts from the present alpha, so a new one can take over midway without a jump.
  deltaTime_ = 0;
  duration_ = duration;
  brightness_ = brightness;
}

void SpinWheelLamp::OnFrame() {
  // A finished lamp keeps its brightness. A duration of 0 would return here at once and change
  // nothing, so even going dark needs a short time.
  if (deltaTime_ >= duration_) return;
  deltaTime_ += GetEngine().DeltaTime();
  const auto share = static_cast<float>(std::min(1.0, deltaTime_ / duration_));
  // Takes a growing share of the gap that is left. From 0 to 1 in three equal steps the alpha is
  // about 0.33, 0.78 and 1; the last share is 1, so the target is met exactly.
  alpha_ += share * (brightness_ - alpha_);
  onImg_->SetAlpha(alpha_);
}

void SpinWheelLampsControl::OnWake() {
  for (int i = 0; i < count_; ++i) {
    auto* lamp = lamp_->Instantiate(&Object()).Get<SpinWheelLamp>();
    // The half step leaves the top free: of 16 lamps the first stands at 11.25 degrees and the
    // last at 348.75. Sine for x and cosine for y make the ring run clockwise from the top.
    const float turn = glm::two_pi<float>() * (static_cast<float>(i) + 0.5f) / static_cast<float>(count_);
    UiRect::Of(lamp->Object())->SetAnchoredPosition(radius_ * glm::vec2(std::sin(turn), std::cos(turn)));
    lamps_.emplace_back(lamp);
  }
}

void SpinWheelLampsControl::LoadSkin(const std::string& lampOn, const std::string& lampOff) {
  for (const auto& lamp : lamps_) lamp->LoadSkin(lampOn, lampOff);
}

void SpinWheelLampsControl::All(double duration, float brightness) {
  for (const auto& lamp : lamps_) lamp->StartAnimation(duration, brightness);
}

void SpinWheelLampsControl::Play(Routine show) {
  // Must come before the new routine starts, or it would be stopped as well.
  StopRoutines();
  All(0.01, 0);
  StartRoutine(std::move(show));
}

void SpinWheelLampsControl::ShowIdleAnimation() { Play(Idle()); }
void SpinWheelLampsControl::ShowRewardAnimation() { Play(Reward()); }
void SpinWheelLampsControl::ShowJackpotAnimation() { Play(Jackpot()); }
void SpinWheelLampsControl::ShowSpinAnimation() {
  StopRoutines();
  All(0.01, 0);
}

void SpinWheelLampsControl::Pass(float angle) {
  // Adding two turns keeps angles above -720 positive for fmod. With 16 lamps, -90 gives 0.75 and
  // so lamp 12. The ring must not be empty.
  const float share = std::fmod(angle / 360 + 2, 1.0f);
  const auto lamp = static_cast<std::size_t>(share * static_cast<float>(lamps_.size())) % lamps_.size();
  // Flashes once on arrival, not again in each frame the angle stays on the same lamp.
  if (std::exchange(lastPassed_, lamp) != lamp) lamps_[lamp]->Flash(SpinLampDuration);
}

Routine SpinWheelLampsControl::Idle() {
  co_yield Commands::WaitForSeconds(0.01);
  const std::size_t count = lamps_.size(), half = count / 2;
  std::vector<std::size_t> order;  // of the one side; an odd lamp stands alone at the end
  // 16 lamps give 0 to 7 and back to 0; five give 0, 1, 2, 1, 0.
  for (std::size_t i = 0; i < half + count % 2; ++i) order.push_back(i);
  for (std::size_t i = half; i > 0; --i) order.push_back(i - 1);
  while (true) {
    for (const std::size_t lamp : order) {
      const std::array pair{lamps_[lamp], lamps_[count - 1 - lamp]};
      for (const auto& one : pair) one->StartAnimation(IdleLampInterval, 1);
      co_yield Commands::WaitForSeconds(IdleLampInterval);
      for (const auto& one : pair) one->StartAnimation(IdleLampInterval, 0);
    }
    // This pause also keeps the endless loop yielding when there are no lamps.
    co_yield Commands::WaitForSeconds(IdleNextTime);
  }
}

Routine SpinWheelLampsControl::Reward() {
  co_yield Commands::WaitForSeconds(0.01);
  for (std::size_t phase = 0;; phase = 1 - phase) {
    // Phase 0 lights the even lamps, phase 1 the odd ones.
    for (std::size_t i = 0; i < lamps_.size(); ++i)
      lamps_[i]->StartAnimation(RewardBlinkInterval, (i + phase) % 2 == 0 ? 1.0f : 0.0f);
    co_yield Commands::WaitForSeconds(RewardBlinkInterval);
  }
}

Routine SpinWheelLampsControl::Jackpot() {
  co_yield Commands::WaitForSeconds(0.01);
  for (const auto& lamp : lamps_) {
    lamp->StartAnimation(JackpotLampInterval, 1);
    co_yield Commands::WaitForSeconds(JackpotLampInterval);
    lamp->StartAnimation(JackpotLampInterval, 0);
  }
  // Ends lit, as no routine follows to darken the ring. With 16 lamps the run takes 1.12 seconds
  // and the blinking 1.8.
  for (const float brightness : {1.0f, 0.0f, 1.0f}) {
    All(JackpotBlinkInterval, brightness);
    co_yield Commands::WaitForSeconds(JackpotBlinkInterval);
  }
}

}  // namespace Quorvel
