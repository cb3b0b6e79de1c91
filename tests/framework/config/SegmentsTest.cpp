#include <gtest/gtest.h>

#include "base/Records.h"
#include "framework/config/GameConfiguration.h"
#include "tests/framework/config/Facts.h"
#include "tests/kit/Complaints.h"

namespace Quorvel {
namespace {

TEST(Segments, TakeWhoMeetsAllTheirCriteria) {
  Complaints complaints;
  Facts player;
  player.Level = 20;
  player.Gold = 250;
  player.Texts = {{PlayerFacts::Ids::BoughtOffers, {"summer"}}, {PlayerFacts::Ids::BoughtBundles, {"Pack"}}};
  player.BoughtOffers = {5, 9};
  GameConfiguration document(player);
  ASSERT_TRUE(document.LoadFromJson(std::string_view(
      R"({"country": "us", "core": {"economy": [{"cost": {"levelEntry": 100}}]}, "userInterface": {"shop": {"tier": 2}}})")));
  struct {
    const char* Criteria;
    bool IsIn;
  } const cases[] = {
      {"{}", true},
      {R"({"level": []})", false},
      {R"({"level": [{"min": 10, "max": 20}]})", true},
      {R"({"level": [{"max": 5}, {"min": 20}]})", true},
      {R"({"level": [{"min": 21}]})", false},
      {R"({"level": [{"min": 20}], "totalTier": [{"min": 1}]})", false},
      {R"({"currentTier": [{"min": 2, "max": 2}]})", true},
      {R"({"currentTier": [{"min": 3}]})", false},
      {R"({"boughtBundleId": {"ids": ["pack"]}})", false},
      {R"({"boughtBundleId": {"ids": ["Pack"]}})", true},
      {R"({"boughtBundleId": {"ids": [], "negated": true}})", true},
      {R"({"unboughtOfferId": {"ids": ["summer"]}})", false},
      {R"({"unboughtOfferId": {"ids": ["winter"]}})", true},
      {R"({"unboughtOfferId": {"ids": ["winter"], "negated": true}})", false},
      {R"({"boughtOfferNumericId": [{"min": 6, "max": 9}]})", true},
      {R"({"unboughtOfferNumericId": [{"min": 6, "max": 9}]})", false},
      {R"({"seenOfferNumericId": [{}]})", false},  // who saw none is in no range
      {R"({"countries": {"ids": ["US"]}})", true},
      {R"({"clubs": {"ids": [""]}})", false},  // no club is no id
      {R"({"clubs": {"ids": ["x"], "negated": true}})", true},
      {R"({"belowEntryCoins": [{"min": 2, "max": 2}]})", false},  // equal bounds: at most two entries
      {R"({"belowEntryCoins": [{"min": 3, "max": 3}]})", true},
      {R"({"belowEntryCoins": [{"min": 1, "max": 3}, {"min": 4}]})", false},  // every range has to hold
      {R"({"belowEntryCoins": []})", true},
      {R"({"inventoryGold": [{}]})", false},  // nothing is for sale, so the ratio is no number
      {R"({"versions": [{"min": "1.2", "max": "1.2.0"}]})", true},
      {R"({"versions": [{"max": "1.2"}]})", false},  // a number that is missing is less than 0
      {R"({"versions": [{"min": "new"}]})", false},
      {R"({"battlePassHasGoldenTicket": false, "allowedLeagues": [], "leftSetCards": {"3": []}})", true},
  };
  for (const auto& [criteria, isIn] : cases) {
    const auto segment = FromJson<SegmentationData>(*Json::Parse(criteria));
    EXPECT_EQ(document.Configuration()->IsInRange(segment), isIn) << criteria;
  }
  EXPECT_TRUE(document.Configuration()->IsInSegment(""));
  EXPECT_FALSE(document.Configuration()->IsInSegment("nobody"));
  EXPECT_NE(complaints.Take().find("no segment \"nobody\""), std::string::npos);
}

TEST(Segments, AskForTheAlbumAndTheLeagueOfThoseWhoHaveThem) {
  struct : Facts {
    bool CanShowCollectablesEvent() const override { return HasAlbum; }
    double DaysSinceLastAlbumOpen() const override { return 3; }
    int OwnedCards(int) const override { return 7; }
    std::optional<int> OwnRankInTournament() const override { return 4; }
    bool HasAlbum = true;
  } player;
  GameConfiguration document(player);
  ASSERT_TRUE(document.LoadFromJson(std::string_view(R"({
      "collectables": {"sets": [{"id": 1, "cards": [1, 2, 3, 4, 5, 6, 7, 8, 9]}, {"id": 2, "cards": [1, 2, 3, 4, 5, 6, 7]}]},
      "tournaments": {"UserWeeklyReachForTheStars": {"tournamentInfo": {"type": 0, "tournament": 5}, "startTimestamp": 1,
                                     "endTimestamp": 9000000000000, "leagueDefinition": {"leagueId": 2}}}})")));
  struct {
    const char* Criteria;
    bool IsIn;
  } const cases[] = {
      {R"({"daysSinceLastAlbumOpen": [{"min": 2, "max": 3}]})", true},
      {R"({"daysSinceLastAlbumOpen": [{"min": 4}]})", false},
      {R"({"leftSetCards": {"1": [{"min": 2, "max": 2}]}})", true},
      {R"({"leftSetCards": {"2": [{"min": 1}]}})", false},
      {R"({"allLeftSetCards": [{"max": 2}]})", true},
      {R"({"allLeftSetCards": [{"min": 3}]})", false},
      {R"({"allowedLeagues": [{"min": 2, "max": 2}]})", true},
      {R"({"allowedLeagues": [{"min": 3, "max": 4}]})", false},
      {R"({"leagueRank": [{"max": 4}]})", true},
      {R"({"leagueRank": [{"min": 5}]})", false},
  };
  for (const bool hasThem : {true, false}) {
    player.HasAlbum = hasThem;
    player.TournamentSeen =
        hasThem ? document.Configuration()->Tournament()->tournamentInfo->RootId() : std::string();
    for (const auto& [criteria, isIn] : cases) {
      const auto segment = FromJson<SegmentationData>(*Json::Parse(criteria));
      EXPECT_EQ(document.Configuration()->IsInRange(segment), isIn || !hasThem) << criteria;
    }
  }
}

TEST(Segments, ReadVersions) {
  for (const char* text : {"", "1", "1.", "1.2.3.4.5", "1.-2", "a.b", "1.2 "})
    EXPECT_FALSE(Version::Parse(text)) << text;
  EXPECT_LT(Version::Parse("1.2"), Version::Parse("1.2.0"));
  EXPECT_LT(Version::Parse("1.9.9.9"), Version::Parse("1.10"));
}

}  // namespace
}  // namespace Quorvel
