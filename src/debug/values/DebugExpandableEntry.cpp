#include "debug/values/DebugExpandableEntry.h"

namespace Quorvel {

COMPONENT(DebugExpandableEntry, Component, FIELDS(expandButton_, expandButtonText_, extraInfo_),
          METHODS(ToggleExpand))

void DebugExpandableEntry::ToggleExpand() {
  isExpanded_ = !isExpanded_;
  expandButtonText_->SetText(isExpanded_ ? "-" : "+");
  extraInfo_->SetActive(isExpanded_);
}

void DebugExpandableEntry::SetExpandable(bool expandable) { expandButton_->Object().SetActive(expandable); }

}  // namespace Quorvel
