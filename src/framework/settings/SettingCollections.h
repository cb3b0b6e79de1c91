#pragma once

#include <map>

#include "core/Assert.h"
#include "framework/settings/Setting.h"

// Nodes with any number of entries, which are nodes themselves. Asking for an entry that isn't there makes
// it, which counts as a change; Has() doesn't. Only Reset takes entries out. Whoever still refers to one then
// keeps a live object that is stored no more.
namespace Quorvel {

// An entry of a list knows its position.
struct IndexedSetting : Setting<> {
  using Setting::Setting;
  int Index = 0;
};

// What both collections share. Entries stand in the order in which they were added.
class SettingCollection : public Setting<> {
 public:
  using Entry = std::pair<std::string, std::unique_ptr<Setting<>>>;
  using Factory = std::function<std::unique_ptr<Setting<>>()>;

  int Count() const { return static_cast<int>(entries_.size()); }

  bool IsModified() const override;
  bool IsModifiedLocally() const override;
  void Reset() override;
  Json GetJsonDataLocally() const override;
  void SetFromJsonDataLocally(const Json* data) override;
  void LoadFromDictionary(const Preferences& dict) override;
  void SaveToDictionary(Preferences& dict) const override;

 protected:
  SettingCollection(Setting* owner, Sync sync, std::string_view name, std::string_view keysName,
                    Factory factory);
  // Entries are plain ones where there is no function, or where it gives none.
  template <class T>
  static Factory FactoryOf(std::function<std::unique_ptr<T>()> make) {
    return [make = std::move(make)] {
      std::unique_ptr<T> entry = make ? make() : nullptr;
      return entry ? std::move(entry) : std::make_unique<T>();
    };
  }
  Setting<>* FindEntry(std::string_view key) const;
  std::unique_ptr<Setting<>> MakeEntry() const { return factory_(); }
  // An entry without a name is named after its key. Throws ArgumentError for a key that is taken.
  Setting<>& AddEntry(std::string key, std::unique_ptr<Setting<>> made);
  const std::vector<Entry>& Entries() const { return entries_; }
  // None, logged, for a key that no entry can have.
  virtual Setting<>* EntryFor(const std::string& key) = 0;
  virtual std::string KeyText(const std::string& key) const = 0;  // as JSON
  virtual std::vector<std::string> ReadKeys(std::string_view text) const = 0;

 private:
  Setting<std::string> keys_;  // for the flat form
  std::string keysText_;       // of all entries, without the last bracket
  Factory factory_;
  std::vector<Entry> entries_;
  std::map<std::string, Setting<>*, std::less<>> places_;
  std::vector<Entry> retired_;
};

class SettingsDictCore : public SettingCollection {
 public:
  SettingsDictCore(Setting* owner, Sync sync, std::string_view name, Factory factory)
      : SettingCollection(owner, sync, name, "dictKeys", std::move(factory)) {}
  bool Has(std::string_view key) const { return FindEntry(key) != nullptr; }
  bool Has(int key) const { return Has(fmt::format("{}", key)); }
  Json GetJsonData() const override;
  void SetFromJsonData(const Json* data) override;

 protected:
  Setting<>* EntryFor(const std::string& key) override;
  std::string KeyText(const std::string& key) const override;
  std::vector<std::string> ReadKeys(std::string_view text) const override;
};

class SettingsListCore : public SettingCollection {
 public:
  static constexpr int MaxCount = 10'000;  // a damaged file must not make the list grow without end

  SettingsListCore(Setting* owner, Sync sync, std::string_view name, Factory factory)
      : SettingCollection(owner, sync, name, "listIndices", std::move(factory)) {}
  bool Has(int index) const { return index >= 0 && index < Count(); }
  Json GetJsonData() const override;
  void SetFromJsonData(const Json* data) override;

 protected:
  Setting<>* EntryAt(int index);
  Setting<>& Append(std::unique_ptr<Setting<>> entry);
  Setting<>* EntryFor(const std::string& key) override;
  std::string KeyText(const std::string& key) const override;
  std::vector<std::string> ReadKeys(std::string_view text) const override;
};

// Entries under text keys.
template <class T>
class SettingsDict : public SettingsDictCore {
 public:
  SettingsDict(Setting<>* owner, Sync sync, std::string_view name,
               std::function<std::unique_ptr<T>()> make = {},
               std::vector<std::pair<std::string, std::unique_ptr<T>>> keyValuePairs = {})
      : SettingsDictCore(owner, sync, name, FactoryOf(std::move(make))) {
    for (auto& [key, entry] : keyValuePairs) AddEntry(key, std::move(entry));
  }

  T& AddEntry(std::string key, std::unique_ptr<T> entry) {
    return static_cast<T&>(SettingCollection::AddEntry(std::move(key), std::move(entry)));
  }
  T& operator[](std::string_view key) {
    Setting<>* entry = FindEntry(key);
    return static_cast<T&>(entry ? *entry : *EntryFor(std::string(key)));
  }
  T& operator[](int key) { return (*this)[fmt::format("{}", key)]; }
  T* Find(std::string_view key) const { return static_cast<T*>(FindEntry(key)); }  // makes none
  T* Find(int key) const { return Find(fmt::format("{}", key)); }
  void InitializeDict(const std::vector<std::string>& keys) {
    Assert::IsTrue(Count() == 0, "the dictionary has entries already");
    for (const std::string& key : keys) SettingCollection::AddEntry(key, MakeEntry());
  }
  // visit(key, entry); it may add entries.
  template <class F>
  void ForEach(F visit) const {
    for (std::size_t i = 0; i < Entries().size(); ++i) {
      Setting<>& entry = *Entries()[i].second;
      visit(std::string(Entries()[i].first), static_cast<T&>(entry));
    }
  }
};

// Entries by position.
template <class T>
class SettingsList : public SettingsListCore {
 public:
  SettingsList(Setting<>* owner, Sync sync, std::string_view name,
               std::function<std::unique_ptr<T>()> make = {}, std::vector<std::unique_ptr<T>> items = {})
      : SettingsListCore(owner, sync, name, FactoryOf(std::move(make))) {
    static_assert(std::is_base_of_v<IndexedSetting, T>);
    for (auto& item : items) AddEntry(std::move(item));
  }

  // At the end. A name of its own counts in the flat form only; JSON has positions.
  T& AddEntry(std::unique_ptr<T> item) { return static_cast<T&>(Append(std::move(item))); }
  T& AddNewEntry(std::string_view name) {
    std::unique_ptr<Setting<>> entry = MakeEntry();
    entry->SetName(name);
    return static_cast<T&>(Append(std::move(entry)));
  }
  // Throws std::out_of_range below 0 and from MaxCount on.
  T& operator[](int index) {
    Setting<>* entry = EntryAt(index);
    if (!entry) throw std::out_of_range(fmt::format("{} has no entry {}", Name(), index));
    return static_cast<T&>(*entry);
  }
  void InitializeList(int count) {
    Assert::IsTrue(Count() == 0, "the list has entries already");
    if (count > 0) EntryAt(count - 1);
  }
  void InitializeList(const std::vector<std::string>& names) {
    Assert::IsTrue(Count() == 0, "the list has entries already");
    for (const std::string& name : names) AddNewEntry(name);
  }
  template <class F>
  void ForEach(F visit) const {
    for (std::size_t i = 0; i < Entries().size(); ++i) {
      Setting<>& entry = *Entries()[i].second;
      visit(static_cast<T&>(entry));
    }
  }
};

}  // namespace Quorvel
