#include "framework/settings/Setting.h"

#include "core/Assert.h"
#include "core/Logger.h"

namespace Quorvel {

Setting<>::Setting(Setting* owner, Sync sync, std::string_view name) : name_(name) {
  owner->Add(*this, sync);
}

void Setting<>::SetName(std::string_view name) {
  Assert::IsTrue(name_.empty(), [&] { return name_ + " gets a second name"; });
  name_ = name;
}

std::string Setting<>::StringIdentifier() const {
  const std::string prefix = parent_ ? parent_->StringIdentifier() : "";
  return prefix.empty() ? name_ : prefix + "." + name_;
}

void Setting<>::Add(Setting& child, Sync sync) {
  Assert::IsFalse(child.name_.empty(), "a setting without a name");
  Assert::IsNull(FindChild(child.name_), [&] { return "duplicate JSON name: " + child.name_; });
  Adopt(child, sync, false);
}

void Setting<>::Adopt(Setting& child, Sync sync, bool isEntry) {
  child.parent_ = this;
  children_.push_back({&child, sync, isEntry});
}

void Setting<>::RemoveEntries() { std::erase_if(children_, std::mem_fn(&Child::IsEntry)); }

const Setting<>::Child* Setting<>::FindChild(std::string_view name) const {
  const auto found = std::ranges::find(
      children_, name, [](const Child& child) { return std::string_view(child.Node->name_); });
  return found == children_.end() ? nullptr : &*found;
}

void Setting<>::OnChanged(Setting& leaf) {
  if (parent_) parent_->OnChanged(leaf);
  if (persistent_ && leaf.name_ != PersistentModificationKey) SetPersistentEntryModified();
  Changed.Raise(leaf);
}

Json Setting<>::GetJsonDataLocally() const {
  Json data = Json::MakeObject();
  for (const Child& child : children_) {
    if (child.Node->IsModifiedLocally()) data.Set(child.Node->name_, child.Node->GetJsonDataLocally());
  }
  return data;
}

Json Setting<>::GetJsonData() const {
  Json data = Json::MakeObject();
  for (const Child& child : children_) {
    if (child.IsSynced == Sync::Yes && child.Node->IsModified())
      data.Set(child.Node->name_, child.Node->GetJsonData());
  }
  return data;
}

void Setting<>::SetFromJsonDataLocally(const Json* data) {
  Reset();
  if (!data) return;
  if (!data->IsObject() && !data->IsNull()) LogUnusable("expected an object");
  for (const JsonMember& member : data->Members()) {
    if (const Child* child = FindChild(member.Key)) child->Node->SetFromJsonDataLocally(&member.Value);
  }
}

void Setting<>::SetFromJsonData(const Json* data) {
  if (!data) return Reset();
  if (!data->IsObject() && !data->IsNull()) LogUnusable("expected an object");
  for (const Child& child : std::vector(children_)) {
    if (child.IsSynced == Sync::Yes) child.Node->SetFromJsonData(data->Find(child.Node->name_));
  }
}

bool Setting<>::IsModifiedLocally() const {
  return std::ranges::any_of(children_, [](const Child& child) { return child.Node->IsModifiedLocally(); });
}

bool Setting<>::IsModified() const {
  return std::ranges::any_of(
      children_, [](const Child& child) { return child.IsSynced == Sync::Yes && child.Node->IsModified(); });
}

void Setting<>::Reset() {
  for (const Child& child : std::vector(children_)) child.Node->Reset();
}

std::string Setting<>::ValueString() const {
  throw std::logic_error("Function not implemented in derived class.");
}

void Setting<>::LoadFromDictionary(const Preferences& dict) {
  for (const Child& child : std::vector(children_)) child.Node->LoadFromDictionary(dict);
}

void Setting<>::SaveToDictionary(Preferences& dict) const {
  for (const Child& child : std::vector(children_)) child.Node->SaveToDictionary(dict);
}

void Setting<>::LoadFromPrefs() {
  Preferences dict;
  SaveToDictionary(dict);
  PlayerPrefsExtension::LoadFromPrefs(dict);
  LoadFromDictionary(dict);
}

void Setting<>::InitAsPersistentEntry() {
  if (persistent_) return;
  const bool wasModified = IsModified();
  persistent_ = std::make_shared<Setting<bool>>(this, Sync::No, PersistentModificationKey, false);
  if (wasModified) SetPersistentEntryModified();
}

void Setting<>::SetPersistentEntryModified() {
  Assert::IsNotNull(persistent_, "persistentSetting != null");
  if (persistent_) persistent_->SetValue(true);
}

bool Setting<>::IsPersistent() const { return persistent_ && persistent_->Value(); }

void Setting<>::LogUnusable(std::string_view reason) const {
  Logger::Log(LogCode::SettingCannotBeLoaded, fmt::format("Exception: {}", reason), StringIdentifier());
}

namespace {

template <class Describe>
Json Merge(std::span<const Setting<>* const> roots, Json (Setting<>::*form)() const, Describe describe) {
  Json merged = Json::MakeObject();
  for (const Setting<>* root : roots) {
    const Json data = (root->*form)();
    for (const JsonMember& member : data.Members()) {
      Assert::IsNull(merged.Find(member.Key),
                     [&] { return "Duplicate JSON key in Setting: " + describe(member); });
      merged.Set(member.Key, member.Value);
    }
  }
  return merged;
}

}  // namespace

Json MergeSettingsToJsonData(std::span<const Setting<>* const> roots) {
  return Merge(roots, &Setting<>::GetJsonData, [](const JsonMember& member) {
    return Json(member.Key).Write() + ": " + member.Value.Write(2);
  });
}
Json MergeSettingsToJsonDataLocally(std::span<const Setting<>* const> roots) {
  return Merge(roots, &Setting<>::GetJsonDataLocally, [](const JsonMember& member) { return member.Key; });
}

void RawSetting::SetFromJsonData(const Json* data) {
  const bool isSame = data ? data->Write() == data_.Write() : data_.IsNull();
  if (isSame) return;
  data_ = data ? *data : Json();
  OnChanged(*this);
}

}  // namespace Quorvel
