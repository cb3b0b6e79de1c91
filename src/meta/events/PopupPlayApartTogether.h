#pragma once

#include "engine/text/Label.h"
#include "presentation/popups/PopupBase.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

// The player came from the map's button.
struct PlayApartFromContainer : PopupBaseData {};

// Says how time brings free plays, or that the player has as many as he can.
class PopupPlayApartTogether : public PopupBase {
  COMPONENT_BODY(PopupPlayApartTogether)
 public:
  void SetData(const PopupData& popupData) override;
  void OnCloseButtonClicked() override;

 protected:
  void OnWake() override;

 private:
  Handle<Countdown> timeLeftText_;
  Handle<Label> explanationText_, statusText_;
  Subscription ended_;
};

}  // namespace Quorvel
