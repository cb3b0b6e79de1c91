/*
 * Gives album tests a player without a menu, whose clock stands still and whose album comes from
 * JSON text written here. The constructor sets lessons, costs and missions first and then calls
 * Configure, which parses the album and prepares the configuration. Hold puts cards straight into
 * the saved album, and Restart sends the state through a save and back.
 */
#pragma once

#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumSwitch.h"
#include "meta/collectables/CollectablesSetting.h"
#include "tests/kit/game/TestPlayer.h"
#include "tests/kit/StoppedClock.h"
#include "tutorial/PlayedFTUEs.h"

namespace Quorvel {

// A player with an album of two sets that runs for a thousand hours from now on. Levels cost 100 gold.
struct AlbumPlayer : StoppedClock, TestPlayer {
  AlbumPlayer() : StoppedClock(1'800'000'000'000) {
    HaveAllFTUEs(Progress());  // the album comes with a lesson
    SetPaths({{500, 1500}});
    SetCost({.levelEntry = 100});
    Values.missionsStartLevelIndex = 0;
    Config.core.missions = {{.rewards = {{CollectablesModel::CardPack::Kind::Basic, 3}}}};
    Config.bundles.push_back(std::make_shared<Bundle>());
    Configure(1);
  }

  // Doubled braces are plain ones to fmt. page lands inside the list of sets and more behind it,
  // so text given for either has to begin with a comma.
  void Configure(int id, std::string_view more = "", std::string_view page = "") {
    const std::string text = fmt::format(
        R"({{"id": {}, "startDate": {}, "endDate": {}, "eventMotivesId": 4, "recycleTargetStars": 10,
            "goldRewardMultiplier": 15, "probabilities": {{"Basic": {{"Common": 1}}}},
            "overallRewardPacks": [{{"type": "Basic", "cardsCount": 2}}],
            "sets": [
              {{"id": 0, "goldRewardMultiplier": 2, "completionReward": {{"Undo": 3}},
                "cards": [{{"rarity": "Common", "motive": 5}}, {{"rarity": "Rare", "motive": 6}}]}},
              {{"id": 1, "goldRewardMultiplier": 3,
                "cards": [{{"rarity": "Common", "motive": 7}}, {{"rarity": "Epic", "motive": 8}}]}}{}]{}}})",
        id, Now, Now + 1000 * Hour, page, more);
    Config.collectables = *Json::Parse(text);
    Config.PrepareData();
  }
  void Hold(int set, int card, int amount = 1) {
    Album::Saved().Sets[set].Cards[card].Amount.SetValue(amount);
  }
  // What a save file holds, read by a new start.
  void Restart() {
    // Taken before the reset, which would otherwise leave nothing to restore.
    const Json state = ToLocalJson();
    ResetAll();
    SetFromLocalJson(state);
  }
  int Count(GoodTypes good) const { return Consumables().CountOf(good); }
  bool IsServerConfigurationReceived() const override { return AreServersHeard; }

  // Set to false to play as if no configuration had come from the servers.
  bool AreServersHeard = true;
};

}  // namespace Quorvel
