#pragma once

#include "level/DiscountEffectView.h"

namespace Quorvel {

// A buy button of the level as far as its price goes: it follows from the bet, the discounts that run, and a
// lesson that gives the help away.
class PricedHelp : public IEffectView {
 public:
  void SetSpendFactor(float factor) { spendFactor_ = factor; }  // of the bet
  void SetMicroEventData(ActiveMicroEvents events) { microEventData_ = std::move(events); }

  bool IsFTUERunning() const override { return isFTUERunning_; }
  const ActiveMicroEvents& MicroEventData() const override { return microEventData_; }
  int GetFinalCost() const override;

 protected:
  virtual void Refresh() = 0;  // the button shows what has changed
  void SetIsFTUERunning(bool isRunning);
  void UpdateOffer(bool isActive);  // the discount has started or ended
  float SpendFactor() const { return spendFactor_; }

 private:
  ActiveMicroEvents microEventData_;
  float spendFactor_ = 1;
  bool isFTUERunning_ = false;
};

}  // namespace Quorvel
