#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "engine/ui/UiImage.h"
#include "presentation/flow/Busy.h"
#include "ui/map/BasePage.h"
#include "ui/widgets/Countdown.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

// The album as a page of the menu: its time, its new stickers, and what the whole of it brings. A tap on the
// book opens it.
class CollectablesPage : public BasePage {
  COMPONENT_BODY(CollectablesPage)
 public:
  void OnScreenScrolledIn() override;
  bool HasOpenedPopup() const override { return isBookOpen_.IsHeld(); }
  void OnBookClicked() { ClickTheme(-1); }
  void ClickTheme(int theme);  // -1 is the first page
  void UnlockFromFTUE();

 protected:
  void OnEnabled() override { UpdateCountersAndVisuals(); }
  void OnFrame() override;

 private:
  void UpdateCountersAndVisuals();
  Routine CallBookPU(int theme);

  Handle<UiButton> bookButton_;
  Handle<SceneObject> activeContent_, closedContent_;
  Handle<UiImage> bookBackground_;
  SpriteRef activeBookBackground_, noBookBackground_;
  Handle<Countdown> eventEndIndicator_;
  // On the book, and on the tab that leads here.
  Handle<Indicator> newCardsIndicator_, newCardsMenuIndicator_;
  Handle<Label> mainReward_;

  Subscription changed_;
  bool hasChanged_ = false;  // recycling changes dozens of stickers at once
  bool hadPictures_ = false;
  BusyFlag isBookOpen_;
};

}  // namespace Quorvel
