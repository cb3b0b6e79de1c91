/*
 * Draws the stickers of a bundle's packs, puts them into the saved album and writes down what
 * happened for analytics. The configuration is first cut to the places the album has, then every
 * pack is drawn against the same holdings. The order in OpenPacks matters: the sets are counted
 * and the packs described while the amounts are still the old ones, then the amounts rise, and
 * then the sets are counted again.
 */
#include "meta/collectables/PackOpening.h"

#include <map>

#include "analytics/records/GameRecords.h"
#include "base/Random.h"
#include "base/Records.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/microevents/MicroEventSetting.h"
#include "model/album/PackDraw.h"
#include "player/Lookups.h"

namespace Quorvel {
namespace {

using Sticker = DefinedCollectablesPack::Collectable;
using Kind = CollectablesModel::CardPack::Kind;

// The field names go into the JSON through RECORD, so renaming one changes the record. Here
// recycle holds the number of copies owned before the bundle.
struct CardData {
  int set_id = 0, card_id = 0, rarity = 0;
  bool isNew = false;
  int recycle = 0;
};
struct PackAnalytics {
  int pack_id = 0, type_id = 0;
  std::vector<CardData> cards;
};
struct SetData {
  int set_id = 0, was = 0, now = 0;
};

// Until the servers answer, a new release may know more stickers than the player's album has places for.
Collectables WithPlaceIn(const CollectablesSetting& album, Collectables configured) {
  // Places are counted from 0 up to the first gap. If a set is configured with 12 cards and the
  // album has 9, the last 3 can't be drawn; if the album has more, the configured list stays as it
  // is.
  for (int i = 0; std::cmp_less(i, configured.sets.size()); ++i) {
    auto& cards = configured.sets[static_cast<std::size_t>(i)].cards;
    int places = 0;
    while (album.FindCard(i, places)) ++places;
    cards.resize(std::min(cards.size(), static_cast<std::size_t>(places)));
  }
  return configured;
}

// Has the shape of the cut configuration, with 0 for a sticker that was never stored.
HeldStickers HeldOf(const Collectables& configured, const CollectablesSetting& album) {
  HeldStickers held = NoStickers(configured);
  for (std::size_t i = 0; i < held.size(); ++i) {
    for (std::size_t j = 0; j < held[i].size(); ++j)
      held[i][j] = album.AmountOf(static_cast<int>(i), static_cast<int>(j));
  }
  return held;
}

std::vector<SetData> CountSets(const CollectablesSetting& album) {
  std::vector<SetData> sets;
  for (int i = 0; i < album.Sets.Count(); ++i) {
    const auto* set = album.Sets.Find(i);
    sets.push_back({.set_id = i, .was = set ? set->CountOfUniqueCards() : 0});
  }
  return sets;
}

// One list for each pack.
std::vector<DefinedCollectablesPack> Draw(const Bundle& bundle, const Collectables& configured,
                                          const CollectablesSetting& album) {
  // One generator runs on through all calls, so a later bundle doesn't repeat the sequence of the
  // first.
  static Random random;
  const HeldStickers held = HeldOf(configured, album);
  std::vector<DefinedCollectablesPack> packs;
  for (const auto& [kind, count] : bundle.cardPacks) {
    const auto& known = configured.overallRewardPacks;
    const auto pack = std::ranges::find(known, kind, &CollectablesModel::CardPack::type);
    if (pack == known.end()) continue;
    const PackWishes wishes{
        .Live = Album::LivePack(kind), .SetOverride = bundle.setOverride, .HasNew = bundle.hasNew};
    // Bounds the work for one kind: a count of 250 opens 100 packs, and a count of 0 or less opens
    // none.
    constexpr int most = 100;
    for (int i = 0; i < std::min(count, most); ++i) {
      // A fresh copy for each pack, so what the draw notes in it doesn't reach the next. Two packs
      // may therefore both bring the same sticker as a first one.
      HeldStickers seen = held;
      packs.push_back({GetCardsFromPack(*pack, configured, seen, random, wishes), kind});
    }
  }
  return packs;
}

// Takes a pack number from the album, so it must run once for each pack. It also has to run before
// the amounts rise, or no sticker would be described as new.
PackAnalytics Describe(const DefinedCollectablesPack& pack, const Collectables& configured,
                       CollectablesSetting& album) {
  PackAnalytics described{.pack_id = album.NextPackId(), .type_id = static_cast<int>(pack.packKind)};
  for (const auto& [set, card] : pack.collectables) {
    // The positions come from a draw on this same cut configuration, so they lie within its lists.
    const auto rarity =
        configured.sets[static_cast<std::size_t>(set)].cards[static_cast<std::size_t>(card)].rarity;
    const int held = album.AmountOf(set, card);
    described.cards.push_back({set, card, static_cast<int>(rarity), held == 0, held});
  }
  return described;
}

}  // namespace

RECORD(CardData, set_id, card_id, rarity, isNew, recycle)
RECORD(PackAnalytics, pack_id, type_id, cards)
RECORD(SetData, set_id, was, now)

bool Album::OpenPacks(Bundle& bundle, AnalyticsItemReceivedData& record) {
  // Each early return in this method comes before the album's stickers or pack numbers change.
  if (bundle.cardPacks.empty() || !Lookups::HasPlayer() || !CanGrantStickerPacks()) return false;
  if (!Configured()) return false;
  CollectablesSetting& album = Saved();
  record.SetCollectablesEventId(album.Id.Value());
  const Collectables configured = WithPlaceIn(album, *Configured());
  const std::vector<DefinedCollectablesPack> packs = Draw(bundle, configured, album);
  if (packs.empty()) return false;

  std::vector<SetData> sets = CountSets(album);
  std::vector<PackAnalytics> described;
  // Adds up equal stickers over all packs: one that came twice in the first pack and once in the
  // second is a single entry of 3. Below, it counts as 3 stickers but at most 1 new one.
  std::map<std::pair<int, int>, int> received;
  for (const DefinedCollectablesPack& pack : packs) {
    described.push_back(Describe(pack, configured, album));
    for (const auto& [set, card] : pack.collectables) ++received[{set, card}];
  }
  bundle.definedCollectablesPacks.insert(bundle.definedCollectablesPacks.end(), packs.begin(), packs.end());

  int stickers = 0, newStickers = 0;
  for (const auto& [place, count] : received) {
    auto& card = album.Sets[place.first].Cards[place.second];
    // Must be read before the amount is raised.
    const bool isFirst = card.Amount.Value() == 0;
    // Written for duplicates as well, which clears the mark that an earlier bundle left on this
    // sticker. CollectableCardEffect reads it to choose the flip.
    card.IsNewAtThePackOpenStage = isFirst;
    if (isFirst) card.IsNew.SetValue(true);
    card.Amount.Add(count);
    stickers += count;
    newStickers += isFirst ? 1 : 0;
    // The card comes before the set: card 4 of set 2 is noted as collectable4_2Credit.
    record.Set<std::int32_t>(fmt::format("collectable{}_{}Credit", place.second, place.first), count);
  }
  MicroEventSetting::ProgressFor(MicroEvent::Goal::GetStickers, stickers);
  MicroEventSetting::ProgressFor(MicroEvent::Goal::GetNewStickers, newStickers);

  for (SetData& set : sets) set.now = album.Sets[set.set_id].CountOfUniqueCards();
  record.Set<std::string>("packs", ToJson(described).Write());
  record.Set<std::string>("sets", ToJson(sets).Write());
  record.SetRecycleProgress(album.CurrentStarsAmount.Value());
  record.SetToRecycle(StarsOf(GetDuplicateCardsCountByRarity()));
  return true;
}

}  // namespace Quorvel
