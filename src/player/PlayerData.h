#pragma once

#include <memory>

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "framework/settings/Setting.h"

namespace Quorvel {

class UserConsumables;
class UserProgress;
class UserSettings;

// What changed in a tree within a frame: the identifier of each leaf and its value as text.
using SettingChanges = OrderedMap<std::string, std::string>;

// Gathers the changes of one tree, so that whoever listens hears of them once a frame.
class ObservedSettings {
 public:
  explicit ObservedSettings(Setting<>& settings);
  // Changes that a listener makes to this tree meanwhile are reported no more.
  void FireChanges();

  Event<const SettingChanges&> SettingsChanged;

 private:
  SettingChanges changes_;
  Subscription subscription_;
};

// Everything the game knows about the player: progress, wallet and preferences, each a tree of settings.
class PlayerData {
 public:
  PlayerData();
  virtual ~PlayerData();

  UserProgress& Progress() const { return *progress_; }
  UserConsumables& Consumables() const { return *consumables_; }
  UserSettings& Settings() const { return *settings_; }

  // At most once a frame each.
  Event<const SettingChanges&>& ProgressChanged() { return observedProgress_->SettingsChanged; }
  Event<const SettingChanges&>& ConsumablesChanged() { return observedConsumables_->SettingsChanged; }
  Event<const SettingChanges&>& SettingsChanged() { return observedSettings_->SettingsChanged; }

  // The whole state as save files hold it, and what the server gets of it.
  Json ToLocalJson() const;
  Json ToSyncedJson() const;
  // Replaces everything. What no tree knows, because a newer version wrote it, stays for the next save.
  void SetFromLocalJson(const Json& state);
  // Replaces what is synced.
  void SetFromSyncedJson(const Json& state);
  void ResetAll();
  // Brings what older versions stored into its present form; after every load that may hold such.
  void TransitionSettings();

 protected:
  void FireChanges();

 private:
  std::unique_ptr<UserProgress> progress_;
  std::unique_ptr<UserConsumables> consumables_;
  std::unique_ptr<UserSettings> settings_;
  std::unique_ptr<ObservedSettings> observedProgress_, observedConsumables_, observedSettings_;
  Json unknown_;
};

}  // namespace Quorvel
