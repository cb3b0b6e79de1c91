#pragma once

#include <functional>

#include "core/types/ThirdPartyLoginTypes.h"
#include "engine/scene/Component.h"
#include "player/EncryptedJsonFileStorage.h"
#include "player/FeatureGates.h"

namespace Quorvel {

// The owner of the player's data for the whole run: loads it at the start, saves what changes, and keeps it
// in line with the server. Reached as DataFramework::Instance()->UserData().
class UserDataBehaviour : public Component, public FeatureGates {
  COMPONENT_BODY(UserDataBehaviour)

 public:
  static constexpr int DataVersion = 2;  // of the layout; the server gets it with every call

  // After loading, in the frame after the start began.
  bool IsInitialized() const { return isInitialized_; }
  Event<> OnInitialized;

  void Reset();  // the progress only
  // Whether the start had to fall back to an older state, or found none it could read.
  EncryptedJsonFileStorage::LoadResult LoadedFrom() const { return loadedFrom_; }

  // How a sync with the server ended.
  enum class SyncProgressResult {
    Error,
    Success,         // the server holds the progress that was kept
    AlreadySyncing,  // refused
    Pending          // the player has been asked which progress to keep; nothing follows
  };
  using SyncCallback = std::function<void(SyncProgressResult)>;
  // The callback comes once, also when nothing answers.
  void SyncWithServer(bool force = false) { SyncWithServer({}, force, false); }
  void SyncWithServer(SyncCallback callback, bool force, bool isThirdPartyLogin);
  bool IsSyncing() const { return isSyncing_; }
  Event<> SyncSuccess;
  Event<> ServerProgressApplied;  // the server's copy replaced the local one

  // Reports accounts that are signed in already. The title screen waits until no login is in progress.
  void CheckAutoLogins();
  Event<const SocialAccountErrorEventArgs&> SocialAccountErrorOccured;  // the login components listen
  int ThirdPartyLoginsInProgress() const { return thirdPartyLoginsInProgress_; }

 protected:
  void OnWake() override;
  void OnFrame() override;
  void OnFocus(bool hasFocus) override;
  void OnPause(bool isPaused) override;
  void OnQuit() override;

 private:
  static constexpr double secondsBetweenSaves = 0.5;

  void SaveWhenDue();
  void FinishSave();
  void SaveNow();

  bool isInitialized_ = false;
  bool isSyncing_ = false;
  int thirdPartyLoginsInProgress_ = 0;
  EncryptedJsonFileStorage::LoadResult loadedFrom_ = EncryptedJsonFileStorage::LoadResult::Nothing;

  bool hasChangedInFrame_ = false;
  bool hasUnsavedChanges_ = false;
  double noSaveUntil_ = 0;  // in the engine's unscaled time: nobody sets that clock back
  std::shared_ptr<SaveFile::Write> runningSave_;
  Subscription progressSubscription_, consumablesSubscription_, settingsSubscription_;
};

}  // namespace Quorvel
