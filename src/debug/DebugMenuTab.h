#pragma once

#include "engine/ui/UiControl.h"

namespace Quorvel {

class DebugMenu;

// A page of the developers' menu. Its template stands below the menu's node "tabs".
class DebugMenuTab : public Component {
  COMPONENT_BODY(DebugMenuTab)
 public:
  enum class Type {
    Main,
    Consumables,
    Localization,
    FTUE,
    Offers,
    Segmentation,
    QuorvelEvents,
    Club,
    Experiments,
    MicroEvents
  };
  Type TabType() const { return type_; }

  virtual void Init(DebugMenu& debugMenu);  // at the menu's first opening
  virtual void Refresh() {}                 // whenever the menu opens or the page is chosen
  virtual void FastStart() {}               // brings the player past what the page is about
  void SetChosen(bool isChosen);            // shows it, and marks its button

 protected:
  DebugMenu* Menu() const { return debugMenu_.Get(); }  // none before Init

 private:
  Type type_ = Type::Main;
  Handle<UiToggle> tabButton_;
  Handle<DebugMenu> debugMenu_;
  Subscription choice_;
};

}  // namespace Quorvel
