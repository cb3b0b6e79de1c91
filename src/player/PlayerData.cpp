#include "player/PlayerData.h"

#include "meta/clubs/chest/ClubChestSettings.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/tournaments/TournamentsSetting.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"

namespace Quorvel {

ObservedSettings::ObservedSettings(Setting<>& settings)
    : subscription_(settings.Changed.Subscribe(
          [this](Setting<>& leaf) { changes_[leaf.StringIdentifier()] = leaf.ValueString(); })) {}

void ObservedSettings::FireChanges() {
  if (changes_.empty()) return;
  const SettingChanges changes = changes_;
  SettingsChanged.Raise(changes);
  changes_.clear();
}

PlayerData::PlayerData()
    : progress_(std::make_unique<UserProgress>()),
      consumables_(std::make_unique<UserConsumables>()),
      settings_(std::make_unique<UserSettings>()),
      observedProgress_(std::make_unique<ObservedSettings>(*progress_)),
      observedConsumables_(std::make_unique<ObservedSettings>(*consumables_)),
      observedSettings_(std::make_unique<ObservedSettings>(*settings_)) {}

PlayerData::~PlayerData() = default;

Json PlayerData::ToLocalJson() const {
  const std::array<const Setting<>*, 3> trees = {progress_.get(), consumables_.get(), settings_.get()};
  Json state = MergeSettingsToJsonDataLocally(trees);
  for (const JsonMember& member : unknown_.Members()) {
    if (!state.Find(member.Key)) state.Set(member.Key, member.Value);
  }
  return state;
}

Json PlayerData::ToSyncedJson() const {
  const std::array<const Setting<>*, 3> trees = {progress_.get(), consumables_.get(), settings_.get()};
  return MergeSettingsToJsonData(trees);
}

void PlayerData::SetFromLocalJson(const Json& state) {
  unknown_ = Json::MakeObject();
  for (const JsonMember& member : state.Members()) {
    const auto knows = [&](const Setting<>& tree) { return tree.HasChild(member.Key); };
    if (!knows(*progress_) && !knows(*consumables_) && !knows(*settings_)) {
      unknown_.Set(member.Key, member.Value);
    }
  }
  progress_->SetFromJsonDataLocally(&state);
  consumables_->SetFromJsonDataLocally(&state);
  settings_->SetFromJsonDataLocally(&state);
}

void PlayerData::SetFromSyncedJson(const Json& state) {
  progress_->SetFromJsonData(&state);
  consumables_->SetFromJsonData(&state);
  settings_->SetFromJsonData(&state);
  TransitionSettings();
}

void PlayerData::TransitionSettings() {
  settings_->Segmentation.TransitionSettings(*settings_, *progress_);
  progress_->Tournaments->TransitionSettings(*progress_);
  settings_->Club->ClubChests->TransitionSettings(*settings_->Club);
}

void PlayerData::ResetAll() {
  progress_->Reset();
  consumables_->Reset();
  settings_->Reset();
  unknown_ = Json::MakeObject();
}

void PlayerData::FireChanges() {
  observedProgress_->FireChanges();
  observedConsumables_->FireChanges();
  observedSettings_->FireChanges();
}

}  // namespace Quorvel
