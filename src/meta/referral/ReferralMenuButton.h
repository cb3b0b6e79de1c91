#pragma once

#include "engine/text/Label.h"
#include "ui/map/FreezableContainer.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

// Invitations on the map: what the next friend brings, and how many rewards wait.
class ReferralMenuButton : public FreezableContainer {
  COMPONENT_BODY(ReferralMenuButton)
 public:
  bool ShouldBeActive() const override;
  void OnClick(std::function<void()> afterAction) override;
  void UpdateContent() override;

 protected:
  void OnWake() override;

 private:
  Handle<Label> nextRewardText_;
  Handle<Indicator> badge_;
  Subscription dataChanged_;
};

}  // namespace Quorvel
