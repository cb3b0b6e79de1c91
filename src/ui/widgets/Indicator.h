#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Label.h"

namespace Quorvel {

// A small badge with a number that pops in, changes and goes. Nothing is shown at 0, unless it is told to.
class Indicator : public Component {
  COMPONENT_BODY(Indicator)
 public:
  // Forced changes between two amounts other than 0 only write the new text. Amounts above the maximum read
  // "+50".
  void SetAmount(int value, bool isForced = false, std::optional<int> maximumValue = {});
  void ForceHide();
  void ForceUpdateText() { UpdateText(); }
  void SetSpeed(float speed);
  int CurrentAmount() const { return amount_; }

  void UpdateText();  // called by the clips

 protected:
  void OnEnabled() override;

 private:
  bool IsShown() const;
  std::string TextOf(int amount) const;
  void ResetTriggers();

  Handle<Animator> indicatorAnimator_;
  Handle<Label> amountText_, amountOldText_;
  bool showZero_ = false;
  int amount_ = 0, amountOld_ = 0;
  std::optional<int> maximumValue_;
};

}  // namespace Quorvel
