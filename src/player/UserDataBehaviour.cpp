#include "player/UserDataBehaviour.h"

#include "engine/Engine.h"
#include "player/UserProgress.h"

namespace Quorvel {

COMPONENT(UserDataBehaviour, Component)

void UserDataBehaviour::Reset() { Progress().Reset(); }

void UserDataBehaviour::OnWake() {
  loadedFrom_ = EncryptedJsonFileStorage::Load(*this);
  const auto remember = [this](const SettingChanges&) { hasChangedInFrame_ = true; };
  progressSubscription_ = ProgressChanged().Subscribe(remember);
  consumablesSubscription_ = ConsumablesChanged().Subscribe(remember);
  settingsSubscription_ = SettingsChanged().Subscribe(remember);
}

void UserDataBehaviour::OnFrame() {
  if (!isInitialized_) {
    isInitialized_ = true;
    OnInitialized.Raise();
  }
  hasChangedInFrame_ = false;
  FireChanges();
  hasUnsavedChanges_ |= hasChangedInFrame_;
  SaveWhenDue();
}

void UserDataBehaviour::SaveWhenDue() {
  if (runningSave_ && runningSave_->IsDone()) FinishSave();
  const double now = GetEngine().UnscaledTime();
  if (!hasUnsavedChanges_ || runningSave_ || now < noSaveUntil_) return;
  noSaveUntil_ = now + secondsBetweenSaves;
  runningSave_ = EncryptedJsonFileStorage::SaveLater(*this);
  hasUnsavedChanges_ = !runningSave_;
}

// Changes count as saved only once they are on the disk.
void UserDataBehaviour::FinishSave() {
  if (!runningSave_->Wait()) {
    EncryptedJsonFileStorage::Report(*runningSave_);
    hasUnsavedChanges_ = true;
  }
  runningSave_.reset();
}

// For moments after which the program may be gone.
void UserDataBehaviour::SaveNow() {
  if (!isInitialized_) return;
  if (runningSave_) FinishSave();
  FireChanges();
  hasUnsavedChanges_ = !EncryptedJsonFileStorage::Save(*this);
}

void UserDataBehaviour::OnFocus(bool hasFocus) {
  if (!hasFocus) SaveNow();
}
void UserDataBehaviour::OnPause(bool isPaused) {
  if (isPaused) SaveNow();
}
void UserDataBehaviour::OnQuit() { SaveNow(); }

void UserDataBehaviour::SyncWithServer(SyncCallback callback, bool, bool) {
  if (callback) callback(SyncProgressResult::Success);
}

void UserDataBehaviour::CheckAutoLogins() {}

}  // namespace Quorvel
