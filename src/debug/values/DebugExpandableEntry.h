#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"

namespace Quorvel {

// A row of the tools with a part that folds away. Its column makes it as high as what is seen of it.
class DebugExpandableEntry : public Component {
  COMPONENT_BODY(DebugExpandableEntry)
 public:
  bool IsExpanded() const { return isExpanded_; }
  void ToggleExpand();
  void SetExpandable(bool expandable);  // whether there is a button for it

 protected:
  void OnWake() override { expandButton_->BindClick("ToggleExpand"); }

 private:
  Handle<UiButton> expandButton_;
  Handle<Label> expandButtonText_;
  Handle<SceneObject> extraInfo_;
  bool isExpanded_ = false;
};

}  // namespace Quorvel
