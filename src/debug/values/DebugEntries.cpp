#include "debug/values/DebugEntries.h"

namespace Quorvel {

COMPONENT(DebugRemovableEntry, Component, FIELDS(removeEntryButton_), METHODS(OnRemoveEntryClicked))
COMPONENT(DebugListEntry, DebugRemovableEntry, FIELDS(entryText_))
COMPONENT(DebugDictionaryEntry, DebugRemovableEntry, FIELDS(entryKeyText_, entryValueText_))

void DebugRemovableEntry::SetRemoval(std::function<void()> onRemoveEntryClicked) {
  onRemoveEntryClicked_ = std::move(onRemoveEntryClicked);
  removeEntryButton_->Object().SetActive(onRemoveEntryClicked_ != nullptr);
}
void DebugRemovableEntry::OnRemoveEntryClicked() {
  if (onRemoveEntryClicked_) onRemoveEntryClicked_();
}

void DebugListEntry::SetData(const std::string& entry, std::function<void()> onRemoveEntryClicked) {
  entryText_->SetText(entry);
  SetRemoval(std::move(onRemoveEntryClicked));
}

void DebugDictionaryEntry::SetData(const std::string& key, const std::string& value,
                                   std::function<void()> onRemoveEntryClicked) {
  entryKeyText_->SetText(key);
  entryValueText_->SetText(value);
  SetRemoval(std::move(onRemoveEntryClicked));
}

}  // namespace Quorvel
