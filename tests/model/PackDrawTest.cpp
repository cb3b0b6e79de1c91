#include <gtest/gtest.h>

#include "base/Random.h"
#include "model/album/PackDraw.h"
#include "model/sampling/CollectablesSampler.h"
#include "tests/kit/Complaints.h"

using namespace Quorvel;

namespace {

using Pack = CollectablesModel::CardPack;
using Sticker = DefinedCollectablesPack::Collectable;
using enum CollectablesModel::Rarity;

// Sets by the rarities of their stickers; commons come in three of four draws, the others are rare.
struct PackDrawTest : testing::Test {
  static Collectables AlbumOf(std::initializer_list<std::vector<CollectablesModel::Rarity>> sets) {
    Collectables album;
    album.recycleTargetStars = 10;
    album.probabilities[Pack::Kind::Basic] = {{Common, 75}, {Rare, 25}};
    for (const auto& rarities : sets) {
      Collectables::Set set;
      set.id = static_cast<int>(album.sets.size());
      for (const auto rarity : rarities) set.cards.push_back({rarity, 0});
      album.sets.push_back(set);
    }
    return album;
  }
  std::vector<Sticker> Draw(const Pack& pack, const PackWishes& wishes = {}) {
    return GetCardsFromPack(pack, Album, Held, Chance, wishes);
  }

  Collectables Album = AlbumOf({{Common, Common, Rare}, {Common, Epic}});
  HeldStickers Held = NoStickers(Album);
  Random Chance{7};
};

TEST_F(PackDrawTest, NewStickersFillASetBeforeAnyComesTwice) {
  Draw({.cardsCount = 3}, {.SetOverride = 0, .HasNew = 3});
  EXPECT_EQ(Held[0], std::vector<int>(3, 1));
  Album = AlbumOf({{Common, Rare, Common, Common}});
  Held = NoStickers(Album);
  Draw({.cardsCount = 4, .assurances = std::vector<Pack::Assurance>(4, {.newOne = false})});
  EXPECT_EQ(Held[0], std::vector<int>(4, 1));
}

TEST_F(PackDrawTest, PromisesAreKeptAndCommonsComeFirst) {
  const Pack pack{.cardsCount = 3, .assurances = {{.rarity = Epic}, {.rarity = Rare, .setId = 0}}};
  const auto cards = Draw(pack);
  ASSERT_EQ(cards.size(), 3u);
  EXPECT_EQ(cards[2], (Sticker{1, 1}));
  EXPECT_NE(std::ranges::find(cards, Sticker{0, 2}), cards.end());
  // Another set than the promised one goes first.
  EXPECT_EQ(Draw({.cardsCount = 1, .assurances = {{.setId = 0}}}, {.SetOverride = 1})[0].setId, 1);
}

// Neither the album nor whoever gives a pack can make a draw fail: the nearest sticker comes.
TEST_F(PackDrawTest, WhatASetLacksGivesTheNearestSticker) {
  Complaints complaints;
  const Pack legendary{.cardsCount = 1, .assurances = {{.rarity = Legendary}}};
  EXPECT_EQ(Draw(legendary)[0], (Sticker{1, 1}));
  EXPECT_EQ(Draw(legendary, {.HasNew = 1})[0], (Sticker{1, 1}));
  EXPECT_EQ(complaints.Take(), "");
  EXPECT_EQ(Draw(legendary, {.SetOverride = 0})[0], (Sticker{0, 2}));
  EXPECT_EQ(Draw(legendary, {.SetOverride = 0, .HasNew = 1})[0], (Sticker{0, 2}));
  EXPECT_EQ(complaints.Take(),
            "Album 0: set 0 has no Legendary sticker for a pack that draws from it alone.");
  EXPECT_EQ(Draw(legendary, {.SetOverride = 9})[0], (Sticker{1, 1}));
  Album = AlbumOf({});
  EXPECT_TRUE(Draw(legendary).empty());
}

// The lightest rarity is tried first: a quarter of the draws, whatever else there is.
TEST_F(PackDrawTest, RaritiesComeAsOftenAsTheirWeightsSay) {
  int rare = 0;
  constexpr int draws = 20'000;
  for (int i = 0; i < draws; ++i) rare += Draw({.cardsCount = 1})[0] == Sticker{0, 2} ? 1 : 0;
  EXPECT_NEAR(rare, draws / 4, draws / 50);
}

TEST_F(PackDrawTest, WhoGivesAPackCanChangeItsChancesAndPromises) {
  const Pack promising{.cardsCount = 1, .assurances = {{.setId = 1}}};
  const CollectablesModel::StickerPack live{.probabilities = {{{Rare, 1}}}, .assurances = {{{.setId = 0}}}};
  for (int i = 0; i < 20; ++i) EXPECT_EQ(Draw(promising, {.Live = &live}).at(0), (Sticker{0, 2}));
}

TEST_F(PackDrawTest, TheSamplerCountsPacksSetsAndFreePlays) {
  const auto from = [](int set) { return Pack::Assurance{.setId = set, .newOne = true}; };
  Album = AlbumOf({{Common, Common, Rare}, {Common, Rare}});
  const Pack pack{.cardsCount = 5, .assurances = {from(0), from(0), from(0), from(1), from(1)}};
  const auto packs = CollectablesSampler::Sample(pack, 3, Album, 10);
  EXPECT_TRUE(packs.SetsFilledByPacksCount[0].results.empty());  // both sets at once
  EXPECT_EQ(packs.SetsFilledByPacksCount[1].results, std::vector<double>(3, 1));
  const auto none = CollectablesSampler::Sample(pack, 2, Album, 0);
  EXPECT_EQ(none.FreeplaysGranted.results, std::vector<double>(2, 0));

  const auto days = CollectablesSampler::SampleDaysTask({{pack, 0.5F}, {pack, 0.4F}}, 1, 2, 4, Album).get();
  EXPECT_EQ(days.SetsDone.at(1), 100);
  EXPECT_EQ(days.SetsCountDone.at(2), 100);
  EXPECT_EQ(days.SetsFilledByPacksCount[0].results, std::vector<double>(4, 100));
  // Two commons more, two rare ones, and another: 2 + 6 + 3 stars of 10.
  EXPECT_EQ(CollectablesSampler::GetFreePlays({{3, 1, 3}, {0, 2}}, Album), 1);
}

}  // namespace
