#pragma once

#include "core/DateTime.h"
#include "core/types/GoodTypes.h"
#include "framework/settings/JsonSetting.h"
#include "framework/settings/SettingCollections.h"

namespace Quorvel {

// The player's sticker album: which one it is, and what he has of it. Sets and cards stand under their
// positions in the configuration.
struct CollectablesSetting : Setting<> {
  using Setting::Setting;
  using Goods = OrderedMap<GoodTypes, int>;

  struct CardSetting : Setting<> {
    Setting<int> Amount{this, Sync::Yes, "amount"};
    Setting<int> Motive{this, Sync::Yes, "motive", -1};
    Setting<int> Rarity{this, Sync::Yes, "rarity", -1};
    Setting<bool> IsNew{this, Sync::Yes, "isNew"};  // not yet looked at in the album
    bool IsNewAtThePackOpenStage = false;           // the pack that is being opened brought the first one
  };

  struct SetSetting : Setting<> {
    Setting<int> Id{this, Sync::Yes, "id", -1};  // -1 while the configuration lacks this page
    Setting<bool> Claimed{this, Sync::Yes, "claimed"};
    JsonSetting<Goods> Rewards{this, Sync::Yes, "rewards"};
    SettingsDict<CardSetting> Cards{this, Sync::Yes, "cards"};

    int CountOfUniqueCards() const;
    int CountOfNewCards() const;
    bool IsComplete() const;  // never with a single card
  };

  Setting<int> Id{this, Sync::Yes, "id", -1};                               // -1 without an album
  Setting<std::int64_t> StartTimestamp{this, Sync::Yes, "startTimestamp"};  // UTC milliseconds
  Setting<std::int64_t> EndTimestamp{this, Sync::Yes, "endTimestamp"};
  Setting<bool> HasSeenStart{this, Sync::Yes, "hasSeenStart"};
  Setting<bool> Claimed{this, Sync::Yes, "claimed"};                       // the reward for the whole album
  Setting<int> CurrentStarsAmount{this, Sync::Yes, "currentStarsAmount"};  // left over from recycling
  JsonSetting<Goods> OverallReward{this, Sync::Yes, "rewards"};
  JsonSetting<Goods> EndReward{this, Sync::Yes, "endRewards"};
  Setting<int> EventFTUELevelIndex{this, Sync::Yes, "eventFTUELevelIndex", -1};
  Setting<bool> HasSeenLastEventEnd{this, Sync::Yes, "hasSeenLastEventEnding"};
  Setting<bool> HasSeenNewEventPopup{this, Sync::Yes, "hasSeenNewEventPopup"};
  Setting<int> LastSeenEventEndId{this, Sync::Yes, "lastSeenEventEndId", -1};
  // The end of that album. While it lies ahead, a clock that ran ahead has ended it. 0 when the next one did.
  Setting<std::int64_t> LastSeenEventEnd{this, Sync::Yes, "lastSeenEventEnd"};

 private:
  Setting<int> packsOpened_{this, Sync::Yes, "packsOpened"};

 public:
  SettingsDict<SetSetting> Sets{this, Sync::Yes, "sets"};

  Setting<int> EventMotivesId{this, Sync::No, "eventMotivesId"};  // which pictures it has
  // Of this run alone. Copies lack it, and Reset leaves it alone.
  bool IsUnlockedFromFTUE = false;  // its lesson has just come to it

  int NextPackId();
  int GetCompletedSets() const;
  int GetLeftSetsToComplete() const;  // of those that are configured
  SetSetting* GetSetById(int setId) const;
  // None for what was never stored.
  CardSetting* FindCard(int set, int card) const;
  int AmountOf(int set, int card) const;
  bool HasAnySticker() const;
  TimeSpan TimeTillCollectablesEventEnd() const;  // negative afterwards
};

}  // namespace Quorvel
