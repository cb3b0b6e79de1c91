#pragma once

#include "core/types/Bundle.h"
#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel {

// Announces a new album, whose first pack is the player's as soon as he sees this. It goes when he has opened
// it.
class PopupNewEventStarted : public PopupBase {
  COMPONENT_BODY(PopupNewEventStarted)
 public:
  bool IsClosable() const override { return false; }
  void SetData(const PopupData& popupData) override;
  void OnOpenPackButtonClick();

 private:
  Routine OpenPack();

  Handle<SceneObject> panel_;
  Handle<UiButton> grantStickerPackButton_;
  Handle<Label> rewardText_;
  std::vector<DefinedCollectablesPack> packs_;
};

}  // namespace Quorvel
