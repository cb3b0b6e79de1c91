#pragma once

#include "engine/ui/UiControl.h"
#include "tutorial/MenuFTUEBehaviour.h"

namespace Quorvel {

// The golden garden: it is ripe at once, and the player harvests it.
class FTUE_ExplainGarden : public MenuFTUEBehaviour {
  COMPONENT_BODY(FTUE_ExplainGarden)
 public:
  bool IsRunnable() const override;
  void Prepare() override;
  Routine Run() override;

  // Of the garden's popup, which hands it over when it can be seen.
  void SetCollectButton(UiButton& button) { collectButton_ = button; }

 private:
  Handle<UiButton> collectButton_;
  Tutorial::PopupData garden1_, garden2_, garden3_;
};

class FTUE_FullGarden : public MenuFTUEBehaviour {
  COMPONENT_BODY(FTUE_FullGarden)
 public:
  bool IsRunnable() const override;
  Routine Run() override;

 private:
  Tutorial::PopupData full_;
};

}  // namespace Quorvel
