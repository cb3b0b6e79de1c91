#include "debug/values/DebugEntries.h"

namespace Quorvel {

void DebugListEntry::SetData(const std::string& entry, std::function<void()> onRemoveEntryClicked) {
  entryText_->SetText(entry);
  onRemoveEntryClicked_ = std::move(onRemoveEntryClicked);
  removeEntryButton_->Object().SetActive(onRemoveEntryClicked_ != nullptr);
}
void DebugListEntry::OnRemoveEntryClicked() {
  if (onRemoveEntryClicked_) onRemoveEntryClicked_();
}

void DebugDictionaryEntry::SetData(const std::string& key, const std::string& value,
                                   std::function<void()> onRemoveEntryClicked) {
  entryKeyText_->SetText(key);
  entryValueText_->SetText(value);
  onRemoveEntryClicked_ = std::move(onRemoveEntryClicked);
  removeEntryButton_->Object().SetActive(onRemoveEntryClicked_ != nullptr);
}
void DebugDictionaryEntry::OnRemoveEntryClicked() {
  if (onRemoveEntryClicked_) onRemoveEntryClicked_();
}

COMPONENT(DebugListEntry, Component, FIELDS(entryText_, removeEntryButton_), METHODS(OnRemoveEntryClicked))
COMPONENT(DebugDictionaryEntry, Component, FIELDS(entryKeyText_, entryValueText_, removeEntryButton_),
          METHODS(OnRemoveEntryClicked))

}  // namespace Quorvel
