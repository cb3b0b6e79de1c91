#include "framework/settings/LerpableSetting.h"

#include "base/Clock.h"
#include "core/Assert.h"
#include "core/extension/DateTimeExtension.h"

namespace Quorvel {

double LerpableSetting::CurrentT() const {
  if (!IsLerping()) return 0;
  const double duration = static_cast<double>(toT_.Value()) - static_cast<double>(fromT_.Value());
  if (duration <= 0) return 1;
  return std::clamp((static_cast<double>(Clock::UtcNow()) - static_cast<double>(fromT_.Value())) / duration,
                    0.0, 1.0);
}

bool LerpableSetting::FinishWhenDue() {
  if (!IsLerping()) return true;
  if (Clock::UtcNow() < toT_.Value()) return false;
  currV_.SetValue(toV_.Value());
  ResetLerpSettings();
  return true;
}

double LerpableSetting::CurrentV() {
  if (!FinishWhenDue()) currV_.SetValue(std::lerp(fromV_.Value(), toV_.Value(), CurrentT()));
  return currV_.Value();
}

void LerpableSetting::SetCurrentV(double value) {
  const bool isAtRest = FinishWhenDue();
  Assert::IsTrue(isAtRest, [&] {
    return fmt::format(
        "You are trying to modify the LerpableSetting({}) while it is lerping! Operation denied.", Name());
  });
  if (isAtRest) currV_.SetValue(value);
}

void LerpableSetting::StartLerp(double target, TimeSpan duration) {
  Assert::IsFalse(IsLerping(), [&] { return Name() + " is lerping already"; });
  const DateTime now = UtcNow();
  fromV_.SetValue(currV_.Value());
  toV_.SetValue(target);
  fromT_.SetValue(Extension::ToUnixMS(now));
  toT_.SetValue(Extension::ToUnixMS(now + duration));
}

void LerpableSetting::ResetLerpSettings() {
  for (Setting<double>* value : {&fromV_, &toV_}) value->Reset();
  for (Setting<std::int64_t>* time : {&fromT_, &toT_}) time->Reset();
}

}  // namespace Quorvel
