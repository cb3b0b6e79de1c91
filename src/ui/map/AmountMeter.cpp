#include "ui/map/AmountMeter.h"

#include "commands/CommandBehaviour.h"
#include "commands/ValueTweens.h"

namespace Quorvel {

COMPONENT(AmountMeter, Component, FIELDS(text_, fill_))
COMPONENT(MeterVisualProgress, BaseVisualProgress, FIELDS(meter_))

void AmountMeter::Show(float value, int target) {
  constexpr float empty = 0.1f;
  const float share = target > 0 ? value / static_cast<float>(target) : 1;
  text_->SetText(fmt::format("{}/{}", static_cast<int>(value), target));
  fill_->SetFillAmount(std::clamp(share * (1 - empty) + empty, 0.0f, 1.0f));
}

void MeterVisualProgress::Refresh(int amount) {
  const Amount now = Now();
  meter_->Show(static_cast<float>(std::min(ShownBefore(now, amount), now.Target)), now.Target);
}

void MeterVisualProgress::UpdateWith(int amount) {
  const auto [value, target] = Now();
  const int start = ShownBefore({value, target}, amount), end = std::min(value, target);
  if (start >= target) return;
  const auto show = [meter = meter_, target = target](int shown) {
    if (meter) meter->Show(static_cast<float>(shown), target);
  };
  if (!Object().IsActive()) return show(end);
  Commands::RunOn(Commands::Count(start, end, CountingTime, show), *this);
}

}  // namespace Quorvel
