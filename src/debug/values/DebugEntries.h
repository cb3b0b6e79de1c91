#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"

namespace Quorvel {

// An element of a list, with a button that removes it.
class DebugListEntry : public Component {
  COMPONENT_BODY(DebugListEntry)
 public:
  void SetData(const std::string& entry, std::function<void()> onRemoveEntryClicked);
  void OnRemoveEntryClicked();

 private:
  Handle<Label> entryText_;
  Handle<UiButton> removeEntryButton_;
  std::function<void()> onRemoveEntryClicked_;
};

// The same for a key and its value.
class DebugDictionaryEntry : public Component {
  COMPONENT_BODY(DebugDictionaryEntry)
 public:
  void SetData(const std::string& key, const std::string& value, std::function<void()> onRemoveEntryClicked);
  void OnRemoveEntryClicked();

 private:
  Handle<Label> entryKeyText_, entryValueText_;
  Handle<UiButton> removeEntryButton_;
  std::function<void()> onRemoveEntryClicked_;
};

}  // namespace Quorvel
