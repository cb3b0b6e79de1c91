#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"

namespace Quorvel {

// A line of a row of values, with a button that removes it.
class DebugRemovableEntry : public Component {
  COMPONENT_BODY(DebugRemovableEntry)
 public:
  void OnRemoveEntryClicked();

 protected:
  void SetRemoval(std::function<void()> onRemoveEntryClicked);  // without one there is no button

 private:
  Handle<UiButton> removeEntryButton_;
  std::function<void()> onRemoveEntryClicked_;
};

// An element of a list.
class DebugListEntry : public DebugRemovableEntry {
  COMPONENT_BODY(DebugListEntry)
 public:
  void SetData(const std::string& entry, std::function<void()> onRemoveEntryClicked);

 private:
  Handle<Label> entryText_;
};

// A key and its value.
class DebugDictionaryEntry : public DebugRemovableEntry {
  COMPONENT_BODY(DebugDictionaryEntry)
 public:
  void SetData(const std::string& key, const std::string& value, std::function<void()> onRemoveEntryClicked);

 private:
  Handle<Label> entryKeyText_, entryValueText_;
};

}  // namespace Quorvel
