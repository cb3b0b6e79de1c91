#pragma once

#include "backend/privacy/IdfaSetting.h"
#include "core/DateTime.h"
#include "core/types/AdTypes.h"
#include "framework/settings/SettingPart.h"
#include "player/ProfileSettings.h"
#include "player/SegmentationSetting.h"
#include "presentation/notifications/NotificationSetting.h"
#include "presentation/popups/AutoPopup.h"

namespace Quorvel {

class GameConfigBehaviour;
class PayerPredictionSetting;
class MicroEventsSetting;
struct PurchasesSetting;
class OffersSetting;
struct ClubSettings;

// Whether a place shows its ad to this player. Decided once, until it is reset.
enum class PlacementState { Unknown, DoNotShow, DoShow };

// The third tree of the player's data: preferences, what was agreed to, and what several features remember.
class UserSettings : public Setting<> {
 public:
  static constexpr int SessionTimeoutInSeconds = 120;

  UserSettings() : Setting("setting") {}

  // Purchases as older versions kept them. Segmentation takes them over once; nobody else reads them.
  Setting<int> MaxTier{this, Sync::Yes, "maxTier"}, TotalTier{this, Sync::Yes, "totalTier"},
      LastTier{this, Sync::Yes, "lastTier"}, TotalPaymentCount{this, Sync::Yes, "totalPaymentCount"};
  Setting<std::string> LastBoughtBundleId{this, Sync::Yes, "lastBoughtBundleId"},
      BoughtBundleId{this, Sync::Yes, "boughtBundleId", "[]"};
  Setting<std::int64_t> LastPurchaseTimestamp{this, Sync::Yes, "lastPurchaseTimestamp"};
  Setting<std::string> LastBoughtPiggyId{this, Sync::Yes, "lastBoughtPiggyId"},
      LastBoughtPiggyBundleId{this, Sync::Yes, "lastBoughtPiggyBundleId"},
      BoughtPiggyBundleId{this, Sync::Yes, "boughtPiggyBundleId", "[]"};
  Setting<int> FillsSinceLastBoughtPiggy{this, Sync::Yes, "fillsSinceLastBoughtBiggy"};
  Setting<std::int64_t> AccountCreationTimestamp{this, Sync::Yes, "accountCreationTimestamp"};

  // The versions that the player accepted; -1 for none.
  Setting<int> LastAcknowledgedPrivacy{this, Sync::No, "lastAcknowledgedPrivacy", -1},
      LastAcknowledgedToS{this, Sync::No, "lastAcknowledgedToS", -1};

 private:
  Setting<std::int64_t> focusLostTimestamp_{this, Sync::No, "focusLostTimestamp"};  // UTC milliseconds

 public:
  Setting<int> RoundInSession{this, Sync::No, "roundInSession"};  // levels begun in this session
  Setting<bool> SoundEnabled{this, Sync::No, "soundEnabled", true},
      MusicEnabled{this, Sync::No, "musicEnabled", true}, ChatEnabled{this, Sync::No, "chatEnabled", true},
      NotificationsEnabled{this, Sync::No, "notificationsEnabled", true};
  Setting<bool> PushPermissionLevelReached{this, Sync::No, "pushPermissionLevelReached"};
  Setting<bool> GooglePlayLoginTried{this, Sync::No, "googlePlayLoginTried"},
      AutoLoginTried{this, Sync::No, "autoLoginTried"},
      ThirdPartyLoggedIn{this, Sync::No, "thirdPartyLoggedIn"};
  Setting<bool> IsPayer{this, Sync::Yes, "isPayer"};

 private:
  // Older versions read these.
  Setting<bool> hasFreshProfile_{this, Sync::No, "hasFreshProfile", true};
  Setting<std::string> profileName_{this, Sync::No, "profileName", "Guest"};
  Setting<int> profilePictureSpriteId_{this, Sync::No, "profilePictureSpriteId"},
      profileBorderSpriteId_{this, Sync::No, "profileBorderSpriteId"};
  Setting<bool> wasConnectedToFacebook_{this, Sync::No, "wasConnectedToFacebook"};

 public:
  Setting<bool> UpdateRequired{this, Sync::No, "updateRequired"};  // said the last check of the version
  Setting<int> TriggeredUndoFTUECount{this, Sync::No, "triggeredUndoFTUECount"};
  JsonSetting<std::vector<std::string>> SeenSurveys{this, Sync::Yes, "seenSurveys"};

 private:
  SettingsDict<Setting<int>> adPlacementStates_{this, Sync::Yes, "adPlacementStates"};

 public:
  Setting<bool> LaterAdsForceInterstitial{this, Sync::Yes, "laterAdsForceInterstitial", true};
  SettingPart<OffersSetting> Offers{this, Sync::Yes, "offers"};
  SettingPart<MicroEventsSetting> MicroEvents{this, Sync::Yes, "microEvents"};
  AutoPopupsSetting AutoPopups{this, Sync::Yes, "popups"};
  ProfileSettings Profile{this, Sync::Yes, "profile"};
  IdfaSetting Idfa{this, Sync::Yes, "idfa"};
  SettingPart<ClubSettings> Club{this, Sync::Yes, "club"};
  SettingPart<PayerPredictionSetting> PayerPrediction{this, Sync::Yes, "payerPrediction"};
  Setting<bool> HasSeenGemShop{this, Sync::Yes, "hasSeenGemShop"};
  SegmentationSetting Segmentation{this, Sync::Yes, "segmentation"};
  JsonSetting<std::vector<std::string>> UnverifiedGiftCodes{this, Sync::Yes, "unverifiedGiftCodes"};
  Setting<int> BackendDataVersion{this, Sync::No, "backendDataVersion"};
  Setting<bool> SeparatedCollectablesFTUE{this, Sync::Yes, "separatedCollectableFTUE"};
  JsonSetting<std::vector<std::string>> ClaimedDeeplinkRewards{this, Sync::Yes, "claimedDeeplinkRewards"};
  SettingsDict<NotificationSetting> LocalNotificationRewards{this, Sync::Yes, "localNotificationRewards"};
  SettingPart<PurchasesSetting> Purchases{this, Sync::Yes, "purchases"};
  // The saved game that he wanted in place of this one, while nobody knows whether the servers heard of it.
  RawSetting UnheardChoice{this, Sync::No, "unheardChoice"};
  // Somebody has signed in, and perhaps the servers hold another game of his, which he wasn't asked about.
  Setting<bool> IsSignInOpen{this, Sync::No, "isSignInOpen"};

  // --- sessions: one ends when the game was in the background for two minutes ---
  DateTime FocusLostTime() const;
  void SetFocusLostTime(DateTime time);
  void CountUpRoundInSession() { RoundInSession.Add(1); }
  void AddFocusEvent(GameConfigBehaviour& config);  // once: from now on remembers when the game was left
  void ResetSession();

  // --- ads ---
  // A draw by the configured chances, kept until it is reset or asked for anew.
  PlacementState GetPlacementState(RewardedPlacement placement, bool forceRefresh = false);
  PlacementState GetPlacementState(InterstitialPlacement placement, bool forceRefresh = false);
  void SetPlacementState(RewardedPlacement placement, PlacementState state);
  void SetPlacementState(InterstitialPlacement placement, PlacementState state);
  template <class Placement>
  void ResetPlacementState(Placement placement) {
    SetPlacementState(placement, PlacementState::Unknown);
  }

  // --- purchases ---
  // After a purchase, and with tier 0 after each answer with a configuration. Raises the shop's tier in the
  // loaded configuration, so that the shop fits the player at once.
  void UpdatePayerState(int tier, const std::string& bundleId = {}, const std::string& productId = {},
                        bool overrideGold = false);
  // How much more gold offers hold for somebody who hasn't bought anything for long.
  double CalculateGoldFactor() const;

 private:
  template <class Placement>
  PlacementState DrawPlacementState(Placement placement, bool forceRefresh);

  Subscription focusSubscription_;
};

}  // namespace Quorvel
