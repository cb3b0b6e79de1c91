#pragma once

#include "base/OrderedMap.h"
#include "base/Text.h"
#include "debug/values/DebugExpandableEntry.h"
#include "engine/template/Template.h"
#include "engine/ui/UiInputField.h"

// Rows that show a value and change it. They keep functions, never the value: it is read again whenever a row
// is refreshed. What a row has no function for, it has no control for.
namespace Quorvel {

template <class T>
class DebugBaseSegmentationInfo : public DebugExpandableEntry {
 public:
  struct Actions {
    std::function<T()> Refresh;
    std::function<void(const std::string&)> Set;
    std::function<void()> Reset;
  };
  void SetData(const std::string& type, const std::string& name, Actions actions) {
    actions_ = std::move(actions);
    Object().SetName(name);  // by which scripts find it
    fieldNameText_->SetText(IsBlank(type) ? name : fmt::format("{}\n<size=32>({})</size>", name, type));
    refreshButton_->Object().SetActive(actions_.Refresh != nullptr);
    resetButton_->Object().SetActive(actions_.Reset != nullptr);
    Refresh();
  }
  virtual void Refresh() = 0;
  virtual void Reset() {
    if (actions_.Reset) actions_.Reset();
    Refresh();
  }

 protected:
  void OnWake() override {
    DebugExpandableEntry::OnWake();
    refreshButton_->BindClick("Refresh");
  }

  Handle<Label> fieldNameText_, fieldValueText_;
  Handle<UiButton> refreshButton_, resetButton_;
  Actions actions_;
};

class DebugSingleSegmentationInfo : public DebugBaseSegmentationInfo<std::string> {
  COMPONENT_BODY(DebugSingleSegmentationInfo)
 public:
  void SetData(const std::string& type, const std::string& name, Actions actions);
  void Refresh() override;
  void Set();  // to what is typed
  void OnResetClicked() { Reset(); }

 private:
  Handle<UiButton> setButton_;
  Handle<UiInputField> setInputField_;
};

// A line for every element.
class DebugListSegmentationInfo : public DebugBaseSegmentationInfo<std::vector<std::string>> {
  COMPONENT_BODY(DebugListSegmentationInfo)
 public:
  using Remove = std::function<void(int position)>;
  void SetData(const std::string& type, const std::string& name, Actions actions, Remove removeEntry);
  void Refresh() override;
  void AddEntry();  // each of the typed words
  void OnResetClicked() { Reset(); }

 private:
  Handle<SceneObject> contentParent_;
  TemplateRef entry_;
  Handle<UiInputField> addEntryInputField_;
  Handle<UiButton> addEntryButton_;
  Remove removeEntry_;
  std::vector<Handle<SceneObject>> entries_;
};

class DebugDictionarySegmentationInfo
    : public DebugBaseSegmentationInfo<OrderedMap<std::string, std::string>> {
  COMPONENT_BODY(DebugDictionarySegmentationInfo)
 public:
  struct Entries {
    std::function<void(const std::string& key, const std::string& value)> Add;
    std::function<void(const std::string& key)> Remove;
    std::function<std::string(const std::string& key)> Format;  // how a key is shown
  };
  void SetData(const std::string& keyType, const std::string& valueType, const std::string& name,
               Actions actions, Entries entries);
  void Refresh() override;
  void AddEntry();
  void OnResetClicked() { Reset(); }

 private:
  Handle<SceneObject> contentParent_;
  TemplateRef entry_;
  Handle<UiInputField> addEntryKeyInputField_, addEntryValueInputField_;
  Handle<UiButton> addEntryButton_;
  Handle<Label> keyTooltipText_, valueTooltipText_;
  Entries change_;
  std::vector<Handle<SceneObject>> entries_;
};

}  // namespace Quorvel
