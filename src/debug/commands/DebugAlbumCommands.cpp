/*
 * Rewrites the player's saved album in place: card amounts and claimed flags, or the time at which
 * it ends. The commands that fill or clear go through ForEachSet, which pairs a saved set with the
 * configured one at the same index, and afterwards mark the album itself as unclaimed. The two
 * commands that end the album first change the configuration or the saved id and then call
 * EndYesterday, which runs the album check at once.
 */
#include "debug/commands/DebugAlbumCommands.h"

#include "base/Random.h"
#include "core/extension/DateTimeExtension.h"
#include "framework/config/GameConfiguration.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumSwitch.h"
#include "meta/collectables/CollectablesSetting.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"

namespace Quorvel {

COMPONENT(DebugAlbumCommands, Component,
          METHODS(Finish3Sets, FinishAllSets, PutRandomCollectables, ClearCollectablesSets,
                  ShowCollectablesEndPU, ShowCollectablesEndPUOverlapEvent))

namespace {

// Each set of the player, by its place, and how many cards the configured one there has.
template <class F>
void ForEachSet(F&& visit) {
  CollectablesSetting& album = Album::Saved();
  const Collectables* configured = Album::Configured();
  // The shorter list sets the bound: 5 saved and 7 configured sets give 5 visits, and no
  // configured album gives none.
  const int count = configured ? std::min(album.Sets.Count(), static_cast<int>(configured->sets.size())) : 0;
  for (int i = 0; i < count; ++i)
    visit(i, album.Sets[i], static_cast<int>(configured->sets[static_cast<std::size_t>(i)].cards.size()));
}

// In one set, the one whose place is the card's, the player gets that card twice.
void CompleteDebugSet(int index, CollectablesSetting::SetSetting& set, int cards, Random* random) {
  for (int j = 0; j < cards; ++j) {
    CollectablesSetting::CardSetting& card = set.Cards[j];
    // Without a generator the card is given. With one, a draw of 51 or more sets it to 0, even if
    // the player had it.
    card.Amount.SetValue(!random || random->Next(100) < 51 ? 1 : 0);
    // In set 2 with 5 cards, card 2 ends with amount 2 and the others with 1. Set 6 with 5 cards
    // gets no double.
    if (j != index || card.Amount.Value() != 1) continue;
    card.IsNew.SetValue(true);
    card.Amount.SetValue(2);
  }
}

void EndYesterday() {
  // The end is written before the check, which has to meet an album that is already over.
  Album::Saved().EndTimestamp.SetValue(Extension::ToUnixMS(UtcNow() - std::chrono::days(1)));
  AlbumSwitch::CheckCollectables();
}

}  // namespace

void DebugAlbumCommands::Finish3Sets() {
  ForEachSet([](int i, CollectablesSetting::SetSetting& set, int cards) {
    set.Claimed.SetValue(false);
    // With 5 or 6 sets this fills 0, 2 and 4. The sets between keep their cards and lose only the
    // claim.
    if (i % 2 == 0) CompleteDebugSet(i, set, cards, nullptr);
  });
  Album::Saved().Claimed.SetValue(false);
}

void DebugAlbumCommands::FinishAllSets() {
  ForEachSet([](int i, CollectablesSetting::SetSetting& set, int cards) {
    // A claimed set keeps its cards and its claim.
    if (!set.Claimed.Value()) CompleteDebugSet(i, set, cards, nullptr);
  });
  Album::Saved().Claimed.SetValue(false);
}

void DebugAlbumCommands::PutRandomCollectables() {
  Random random;
  ForEachSet([&](int i, CollectablesSetting::SetSetting& set, int cards) {
    CompleteDebugSet(i, set, cards, &random);
  });
  Album::Saved().Claimed.SetValue(false);
}

void DebugAlbumCommands::ClearCollectablesSets() {
  ForEachSet([](int, CollectablesSetting::SetSetting& set, int cards) {
    set.Claimed.SetValue(false);
    for (int j = 0; j < cards; ++j) {
      set.Cards[j].Amount.SetValue(0);
      set.Cards[j].IsNew.SetValue(false);
    }
  });
  Album::Saved().Claimed.SetValue(false);
}

void DebugAlbumCommands::ShowCollectablesEndPU() {
  const auto configuration = Lookups::Configuration();
  // Must be emptied and prepared before EndYesterday, whose check runs immediately.
  configuration->collectables = {};
  configuration->PrepareData();
  EndYesterday();
}

void DebugAlbumCommands::ShowCollectablesEndPUOverlapEvent() {
  // Here the configuration stays whole, and only the saved id changes before the check.
  Album::Saved().Id.SetValue(0);
  EndYesterday();
}

}  // namespace Quorvel
