#pragma once

#include "ui/widgets/Resizers.h"

namespace Quorvel {

// A page of the menu. It is as large as its reference rectangle, and knows whether the player sees it.
class BasePage : public ResizableBehaviour {
  COMPONENT_BODY(BasePage)
 public:
  void Resize() override;
  virtual void OnScreenScrolledIn() { isScrolledIn_ = true; }
  virtual void OnScreenScrolledOut() { isScrolledIn_ = false; }
  bool IsScrolledIn() const { return isScrolledIn_; }
  virtual bool HasOpenedPopup() const { return false; }  // which leads back to the page
  virtual bool CloseList() { return false; }             // for the back key; false when none lies open
  UiRect& Rect() const { return *UiRect::Of(Object()); }

 private:
  Handle<UiRect> sizeRectTransform_;
  bool isScrolledIn_ = false;
};

}  // namespace Quorvel
