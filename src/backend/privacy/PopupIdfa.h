#pragma once

#include "backend/privacy/IdfaSetting.h"
#include "engine/text/Label.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel {

struct IdfaData : PopupBaseData {
  IdfaPlacement Placement = IdfaPlacement::None;
  IdfaConfiguration Configuration;
};

// Explains why the game wants to track the player, before the device asks him. Refuses to open where devices
// don't ask.
class PopupIdfa : public PopupBase {
  COMPONENT_BODY(PopupIdfa)
 public:
  // At each start, where the configuration wants it then.
  static Routine ShowAtStart();
  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void SetData(const PopupData& popupData) override;
  void OnAccept();
  void OnDeny();

 private:
  Handle<Label> bullet1Text_, bullet2Text_, bannerText_;
};

}  // namespace Quorvel
