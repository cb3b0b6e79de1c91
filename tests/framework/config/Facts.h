#pragma once

#include <map>

#include "core/Logger.h"
#include "core/services/PreferenceStore.h"
#include "framework/config/PlayerFacts.h"

namespace Quorvel {

// A player whose facts a test sets.
struct Facts : PlayerFacts {
  Facts() { Logger::Start(); }

  int Level = 0, Gold = 0, Tier = 0;
  std::int64_t FrameCount = 0;
  std::string VersionText = "1.2.0";
  std::map<Ids, std::vector<std::string>> Texts;
  std::vector<int> BoughtOffers;
  bool HasBoard = false;
  int ChestMinLevel = 0, ChestStars = 0;
  int CrownRunSeen = -1;
  std::string TournamentSeen;

  std::int64_t Frame() const override { return FrameCount; }
  Version AppVersion() const override { return Version::Parse(VersionText).value_or(Version()); }
  std::string_view AppVersionText() const override { return VersionText; }
  int LevelIndex() const override { return Level; }
  int CountOf(GoodTypes good) const override { return good == GoodTypes::Gold ? Gold : 0; }
  bool CanGrantDice() const override { return HasBoard; }
  int TotalTier() const override { return Tier; }
  std::span<const std::string> IdsOf(Ids ids) const override {
    const auto found = Texts.find(ids);
    return found == Texts.end() ? std::span<const std::string>() : found->second;
  }
  std::span<const int> IdsOf(NumericIds ids) const override {
    return ids == NumericIds::BoughtOffers ? std::span<const int>(BoughtOffers) : std::span<const int>();
  }
  int StarChestMinLevel() const override { return ChestMinLevel; }
  int StarChestStars() const override { return ChestStars; }
  void SetStarChest(int minLevel, int stars) override { ChestMinLevel = minLevel, ChestStars = stars; }
  int LastSeenCrownRunEntryPU() const override { return CrownRunSeen; }
  std::string_view LastSeenTournamentEntryPU() const override { return TournamentSeen; }
  void AssignTournament(const TournamentData& data) override {
    TournamentSeen = data.tournamentInfo->RootId();
  }
};

}  // namespace Quorvel
