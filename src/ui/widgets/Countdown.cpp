#include "ui/widgets/Countdown.h"

#include "core/extension/DateTimeExtension.h"
#include "core/extension/StringExtensions.h"

namespace Quorvel {

COMPONENT(Countdown, Component, FIELDS(justDays_))

void Countdown::SetEnd(std::optional<DateTime> end, std::string format) {
  if (end_ == end && format_ == format) return;
  end_ = end;
  format_ = std::move(format);
  shown_ = -1;
}

void Countdown::OnFrame() {
  if (!end_) return;
  const int left = std::max(0, Extension::GetRemainingTimeDifference(*end_));
  if (std::exchange(shown_, left) != left) {
    const std::string time = Extension::AsRemainingTimeString(
        *end_ - UtcNow(), {.IncludeSeconds = true, .UseJustDaysForDaysHours = justDays_});
    if (auto* label = Object().Get<Label>()) label->SetText(Extension::FormatWith(format_, time));
  }
  if (left > 0) return;
  end_.reset();
  Ended.Raise();
}

}  // namespace Quorvel
