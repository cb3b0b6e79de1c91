#include "ui/widgets/Indicator.h"

namespace Quorvel {

COMPONENT(Indicator, Component, FIELDS(indicatorAnimator_, amountText_, amountOldText_, showZero_),
          METHODS(UpdateText))

void Indicator::SetAmount(int value, bool isForced, std::optional<int> maximumValue) {
  maximumValue_ = maximumValue;
  amountOld_ = std::exchange(amount_, value);
  if (!indicatorAnimator_ || !indicatorAnimator_->Enabled() || (isForced && value != 0 && amountOld_ != 0)) {
    UpdateText();
  } else if (value >= 1 && amountOld_ == 0) {
    ResetTriggers();  // of what it was told in the same frame
    indicatorAnimator_->SetTrigger("Show");
  } else if (value == 0 && amountOld_ >= 1 && !showZero_) {
    ResetTriggers();
    indicatorAnimator_->SetTrigger("Hide");
  } else if (value != amountOld_) {
    indicatorAnimator_->SetTrigger("Change");
  } else if (value > 0 || showZero_) {
    IsShown() ? UpdateText() : indicatorAnimator_->SetTrigger("Show");  // which makes it pop in
  } else if (value == 0) {
    ForceHide();
  }
}

bool Indicator::IsShown() const {
  const std::string state = indicatorAnimator_->CurrentState().Name;  // none before it is first active
  return !state.empty() && state != "IndicatorHide";
}

std::string Indicator::TextOf(int amount) const {
  if (maximumValue_ && amount > *maximumValue_) return fmt::format("+{}", *maximumValue_);
  return fmt::format("{}", amount);
}

void Indicator::UpdateText() {
  if (amountOldText_) amountOldText_->SetText(TextOf(amountOld_));
  if (amountText_) amountText_->SetText(TextOf(amount_));
}

void Indicator::SetSpeed(float speed) { indicatorAnimator_->SetFloat("Speed", speed); }

void Indicator::ResetTriggers() {
  for (const char* trigger : {"Show", "Hide", "Change"}) indicatorAnimator_->ResetTrigger(trigger);
}

void Indicator::ForceHide() {
  amount_ = amountOld_ = 0;
  if (!indicatorAnimator_) return;
  if (indicatorAnimator_->Object().IsActive()) indicatorAnimator_->Play("IndicatorHide", -1, 1);
  ResetTriggers();
}

void Indicator::OnEnabled() {
  if (!showZero_) {
    if (amount_ != 0) {
      SetAmount(amount_);
    } else {
      ForceHide();
    }
    return;
  }
  SetAmount(amount_);
  UpdateText();
  if (!indicatorAnimator_) return;
  ResetTriggers();
  if (indicatorAnimator_->Object().IsActive()) indicatorAnimator_->Play("IndicatorIncrease", -1, 1);
}

}  // namespace Quorvel
