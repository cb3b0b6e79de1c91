#pragma once

#include "engine/animation/Animator.h"
#include "meta/microevents/MicroEventSetting.h"
#include "ui/map/SkinnedContainer.h"

namespace Quorvel {

// The button of a running quest: its picture, how far the player is, and the time left.
class MicroEventContainer : public BaseSkinnedMultiContainer<MicroEvent, MicroEventSetting> {
  COMPONENT_BODY(MicroEventContainer)
 public:
  static constexpr const char* IsFullTrigger = "Is Full";

 protected:
  ShowEvent ShowEventPopup() override;
  std::vector<Item> ActiveItems() const override;
  std::shared_ptr<const BaseAddressable> GetAddressable(const MicroEvent& me) const override;
  std::string IconAddress(const BaseAddressable& addressable) const override;
  void EndItems() override;
  void FinalShowSetup(const Item& item) override;
  void OnDisabled() override { claimAnimator_->WriteDefaultValues(); }

 private:
  Handle<UiImage> fillbarBar_;
  Handle<Animator> claimAnimator_;
};

}  // namespace Quorvel
