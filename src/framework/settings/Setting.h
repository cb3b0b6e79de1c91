#pragma once

#include <concepts>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/Event.h"
#include "base/Json.h"
#include "core/PlayerPrefsExtension.h"

namespace Quorvel {

enum class Sync : bool { No, Yes };  // whether a setting also travels to the server

template <class T = void>
class Setting;

// A node in the tree of everything about the player that outlives the program. Records derive from it and
// hold their children as members, which register themselves in the order of their declaration:
//
//   struct Cooldown : Setting<> {
//     using Setting::Setting;
//     Setting<std::int64_t> Until{this, Sync::Yes, "cooldownUntilTimestamp", -1};
//   };
//
// Names are keys of save files: never change one. Defaults aren't saved: who has the old one gets the new
// one. A number that becomes a list wants a new name. Nodes stay where they are made. Main thread only.
template <>
class Setting<void> {
 public:
  static constexpr std::string_view PersistentModificationKey = "_pE";

  explicit Setting(std::string_view name = {}) : name_(name) {}  // a root, or an entry before it is added
  Setting(Setting* owner, Sync sync, std::string_view name);
  Setting(const Setting&) = delete;
  Setting& operator=(const Setting&) = delete;
  virtual ~Setting() = default;

  const std::string& Name() const { return name_; }
  void SetName(std::string_view name);  // once
  // The names from the root down, joined by dots: the key in the preference store.
  std::string StringIdentifier() const;

  bool HasChild(std::string_view name) const { return FindChild(name) != nullptr; }
  // For nodes that are no members of their parent. They must live as long as it does.
  void AddSetting(Setting& child) { Add(child, Sync::No); }
  void AddSyncedSetting(Setting& child) { Add(child, Sync::Yes); }

  // Raised here and on every ancestor with the leaf that changed; ancestors hear of it first.
  Event<Setting&> Changed;

  // Both forms hold only what differs from the defaults: the save file everything, the server what is synced.
  virtual Json GetJsonDataLocally() const;
  virtual Json GetJsonData() const;
  // The save file replaces everything. What it doesn't hold or what is unusable gets its default.
  virtual void SetFromJsonDataLocally(const Json* data);
  // The server replaces what is synced; other settings stay.
  virtual void SetFromJsonData(const Json* data);
  virtual bool IsModifiedLocally() const;
  virtual bool IsModified() const;
  virtual void Reset();

  // The flat form, by identifier: for players whose data still lies in the preference store.
  virtual std::string ValueString() const;  // leaves only
  virtual void LoadFromDictionary(const Preferences& dict);
  virtual void SaveToDictionary(Preferences& dict) const;
  void LoadFromPrefs();

  // Entries of collections are marked once they have changed, so that they stay in storage even when all
  // their values are back at their defaults.
  void InitAsPersistentEntry();
  void SetPersistentEntryModified();
  bool IsPersistent() const;

 protected:
  void OnChanged(Setting& leaf);
  // For collections, which see to it that names are unique themselves.
  void AddEntry(Setting& child) { Adopt(child, Sync::No, true); }
  void RemoveEntries();
  // Reports data that fits nowhere, with the place.
  void LogUnusable(std::string_view reason) const;

 private:
  struct Child {
    Setting* Node;
    Sync IsSynced;
    bool IsEntry = false;
  };
  void Add(Setting& child, Sync sync);
  void Adopt(Setting& child, Sync sync, bool isEntry);
  const Child* FindChild(std::string_view name) const;

  std::string name_;
  Setting* parent_ = nullptr;
  std::vector<Child> children_;
  std::shared_ptr<Setting<bool>> persistent_;  // shared only because its class is still incomplete here
};

// The values of several roots in one object. Their children must have different names.
Json MergeSettingsToJsonData(std::span<const Setting<>* const> roots);
Json MergeSettingsToJsonDataLocally(std::span<const Setting<>* const> roots);

// A leaf: bool, std::int32_t, std::int64_t, float, double or std::string.
template <class T>
class Setting : public Setting<void> {
 public:
  explicit Setting(T value = {}) : defaultValue_(value), value_(std::move(value)) {}
  explicit Setting(std::string_view name, T value)
      : Setting<void>(name), defaultValue_(value), value_(std::move(value)) {}
  Setting(Setting<void>* owner, Sync sync, std::string_view name, T value = {})
      : Setting<void>(owner, sync, name), defaultValue_(value), value_(std::move(value)) {}

  const T& Value() const { return value_; }
  void SetValue(T value);  // an equal value changes nothing
  void Add(T amount)
    requires std::is_arithmetic_v<T> && (!std::same_as<T, bool>)
  {
    SetValue(value_ + amount);
  }
  const T& DefaultValue() const { return defaultValue_; }
  // Numbers and texts are turned into one another. False when it doesn't fit: logged, and the value stays.
  bool SetValue(const Json& scalar);

  std::string ValueString() const override;
  void LoadFromDictionary(const Preferences& dict) override;
  void SaveToDictionary(Preferences& dict) const override;
  void Reset() override;
  Json GetJsonData() const override;
  Json GetJsonDataLocally() const override { return GetJsonData(); }
  void SetFromJsonData(const Json* data) override;
  void SetFromJsonDataLocally(const Json* data) override { SetFromJsonData(data); }
  bool IsModified() const override;
  bool IsModifiedLocally() const override;

 private:
  T defaultValue_;
  T value_;
};
extern template class Setting<bool>;
extern template class Setting<std::int32_t>;
extern template class Setting<std::int64_t>;
extern template class Setting<float>;
extern template class Setting<double>;
extern template class Setting<std::string>;

// A part of the player's data whose class this version doesn't have. It is saved and synced as it came, so
// that a newer version finds everything again, on this device and on others.
class RawSetting : public Setting<> {
 public:
  using Setting::Setting;
  Json GetJsonData() const override { return data_; }
  void SetFromJsonData(const Json* data) override;
  bool IsModified() const override { return !data_.IsNull(); }
  Json GetJsonDataLocally() const override { return data_; }
  void SetFromJsonDataLocally(const Json* data) override { SetFromJsonData(data); }
  bool IsModifiedLocally() const override { return !data_.IsNull(); }
  std::string ValueString() const override { return data_.Write(); }  // for those who hear of its changes
  void Reset() override { SetFromJsonData(nullptr); }

 private:
  Json data_;
};

}  // namespace Quorvel
