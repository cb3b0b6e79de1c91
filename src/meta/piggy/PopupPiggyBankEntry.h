#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel {

// Introduces a new piggy. The player feeds it, by its button or by closing, and sees what is in it already.
class PopupPiggyBankEntry : public PopupBase {
  COMPONENT_BODY(PopupPiggyBankEntry)
 public:
  static constexpr const char* FillUpTrigger = "FillUp";

  void SetData(const PopupData& popupData) override;
  void OnCloseButtonClicked() override { FeedPiggy(); }
  void FeedPiggy();  // once for each showing

 private:
  Routine Appear();
  Routine Fill(int gold);

  Handle<Animator> piggyAnimator_;
  Handle<SceneObject> infoText_, goldCounter_;
  Handle<UiButton> fillButton_;
  Handle<Label> goldText_;
  bool isClosing_ = false;
};

}  // namespace Quorvel
