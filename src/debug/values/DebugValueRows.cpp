#include "debug/values/DebugValueRows.h"

#include "commands/extension/SceneObjectExtension.h"
#include "debug/values/DebugEntries.h"
#include "debug/values/TypedWords.h"

namespace Quorvel {

COMPONENT(DebugSingleSegmentationInfo, DebugExpandableEntry,
          FIELDS(fieldNameText_, fieldValueText_, refreshButton_, resetButton_, setButton_, setInputField_),
          METHODS(Refresh, Set, OnResetClicked))
COMPONENT(DebugListSegmentationInfo, DebugExpandableEntry,
          FIELDS(fieldNameText_, fieldValueText_, refreshButton_, resetButton_, contentParent_, entry_,
                 addEntryInputField_, addEntryButton_),
          METHODS(Refresh, AddEntry, OnResetClicked))
COMPONENT(DebugDictionarySegmentationInfo, DebugExpandableEntry,
          FIELDS(fieldNameText_, fieldValueText_, refreshButton_, resetButton_, contentParent_, entry_,
                 addEntryKeyInputField_, addEntryValueInputField_, addEntryButton_, keyTooltipText_,
                 valueTooltipText_),
          METHODS(Refresh, AddEntry, OnResetClicked))

void DebugSingleSegmentationInfo::SetData(const std::string& type, const std::string& name, Actions actions) {
  DebugBaseSegmentationInfo::SetData(type, name, std::move(actions));
  setButton_->Object().SetActive(actions_.Set != nullptr);
  setInputField_->Object().SetActive(actions_.Set != nullptr);
  SetExpandable(actions_.Set || actions_.Reset);
}
void DebugSingleSegmentationInfo::Refresh() {
  fieldValueText_->SetText(actions_.Refresh ? actions_.Refresh() : "");
}
void DebugSingleSegmentationInfo::Set() {
  if (actions_.Set) actions_.Set(setInputField_->Text());
  Refresh();
}

void DebugListSegmentationInfo::SetData(const std::string& type, const std::string& name, Actions actions,
                                        Remove removeEntry) {
  removeEntry_ = std::move(removeEntry);
  DebugBaseSegmentationInfo::SetData(type, name, std::move(actions));
  addEntryInputField_->Object().SetActive(actions_.Set != nullptr);
  addEntryButton_->Object().SetActive(actions_.Set != nullptr);
}
void DebugListSegmentationInfo::Refresh() {
  Extension::DestroyAll(entries_);
  if (!actions_.Refresh) return fieldValueText_->SetText("Count: ");
  const std::vector<std::string> values = actions_.Refresh();
  fieldValueText_->SetText(fmt::format("Count: {}", values.size()));
  for (int i = 0; i < std::ssize(values); ++i) {
    SceneObject& line = entry_->Instantiate(contentParent_.Get());
    entries_.emplace_back(line);
    std::function<void()> remove;
    if (removeEntry_) {
      remove = [this, i] {
        removeEntry_(i);
        Refresh();
      };
    }
    line.Get<DebugListEntry>()->SetData(values[i], std::move(remove));
  }
}
void DebugListSegmentationInfo::AddEntry() {
  for (const std::string& word : TypedWords(addEntryInputField_->Text())) {
    if (actions_.Set) actions_.Set(word);
  }
  Refresh();
}

void DebugDictionarySegmentationInfo::SetData(const std::string& keyType, const std::string& valueType,
                                              const std::string& name, Actions actions, Entries entries) {
  change_ = std::move(entries);
  DebugBaseSegmentationInfo::SetData(fmt::format("Dictionary<{}, {}>", keyType, valueType), name,
                                     std::move(actions));
  for (SceneObject* control :
       {&addEntryKeyInputField_->Object(), &addEntryValueInputField_->Object(), &addEntryButton_->Object()}) {
    control->SetActive(change_.Add != nullptr);
  }
  keyTooltipText_->SetText(fmt::format("Key ({}):", keyType));
  valueTooltipText_->SetText(fmt::format("Value ({}):", valueType));
}
void DebugDictionarySegmentationInfo::Refresh() {
  Extension::DestroyAll(entries_);
  if (!actions_.Refresh) return fieldValueText_->SetText("Count: ");
  const OrderedMap<std::string, std::string> values = actions_.Refresh();
  fieldValueText_->SetText(fmt::format("Count: {}", values.size()));
  for (const auto& [key, value] : values) {
    SceneObject& line = entry_->Instantiate(contentParent_.Get());
    entries_.emplace_back(line);
    std::function<void()> remove;
    if (change_.Remove) {
      remove = [this, key = key] {
        change_.Remove(std::string(key));  // the line that keeps the key goes now
        Refresh();
      };
    }
    const std::string shown = change_.Format ? change_.Format(key) : "";
    line.Get<DebugDictionaryEntry>()->SetData(shown.empty() ? key : shown, value, std::move(remove));
  }
}
void DebugDictionarySegmentationInfo::AddEntry() {
  if (change_.Add) change_.Add(addEntryKeyInputField_->Text(), addEntryValueInputField_->Text());
  Refresh();
}

}  // namespace Quorvel
