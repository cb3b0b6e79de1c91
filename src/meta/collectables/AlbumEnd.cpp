#include "base/Random.h"
#include "core/services/Localization.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumPictures.h"
#include "meta/collectables/AlbumPopupData.h"
#include "meta/collectables/AlbumReports.h"
#include "meta/collectables/AlbumSwitch.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/collectables/PopUpCollectablesEventEnd.h"
#include "meta/collectables/PopupNewEventStarted.h"
#include "meta/missions/MissionBoard.h"
#include "meta/missions/MissionRules.h"
#include "meta/rewards/HeldGoods.h"
#include "meta/rewards/PopupChestReceivedGoods.h"
#include "meta/rewards/PopupGoodsReceived.h"
#include "meta/rewards/RewardPopupData.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/flow/WaitFor.h"
#include "tutorial/FTUEManager.h"
#include "ui/topbar/TopBar.h"

// What the player sees of an album that is over, and of the next one.
namespace Quorvel {
namespace {

CommandDelegate ShowEndRewards(const EndedAlbum& ended) {
  if (ended.EndRewards.empty()) return Commands::None();
  const auto data = std::make_shared<ChestRecievedGoodsData>();
  data->headerText = Translate("collect_forStickers");
  data->goods = ended.EndRewards;
  data->heldGoods = true;
  return ShowAndWait<PopupChestReceivedGoods>(data);
}

// With the gold for its stickers, also where nothing else can be shown.
CommandDelegate ShowFarewell(const EndedAlbum& ended) {
  const auto areRewardsShown = std::make_shared<bool>(false);
  const CommandFactory showRewards = [ended, areRewardsShown] {
    return std::exchange(*areRewardsShown, true) ? Commands::None() : ShowEndRewards(ended);
  };
  const auto data = std::make_shared<PopupCollectablesEventEndData>();
  data->cachedCollectables = ended.Album;
  data->showRewards = showRewards;
  return Commands::Sequence(ShowAndWait<PopUpCollectablesEventEnd>(data), Commands::Defer(showRewards));
}

CommandDelegate ShowMissedGoods(const EndedAlbum& ended) {
  if (ended.MissedGoods.empty()) return Commands::None();
  const auto data = std::make_shared<GoodsReceivedData>();
  data->goods = ended.MissedGoods;
  data->headerText = Translate("pu_collectablesOverMessage");
  return ShowAndWait<PopupGoodsReceived>(data);
}

void Report(const EndedAlbum& ended) {
  const CollectablesSetting& album = *ended.Album;
  constexpr const char* reason = "CollectablesEventEnded";
  AlbumReports::FireProgression(kl::analytics::event::GameTaskTimeline::End, album.Id.Value(),
                                ended.CompletedSets, reason);
  const auto record = AlbumReports::RecordOf(album.Id.Value(), reason, kl::analytics::event::Action::Update);
  for (int i = 0; i < album.Sets.Count(); ++i) {
    const auto* set = album.Sets.Find(i);
    for (int j = 0; set && j < set->Cards.Count(); ++j) {
      if (const int held = album.AmountOf(i, j); held > 0) AlbumReports::AddDebit(*record, i, j, held);
    }
  }
  AlbumReports::Fire(record);
}

}  // namespace

// Whoever plays on while an album ends has a configuration from before. The servers may be late, too: the
// longer they know of no other, the more rarely they are asked.
CommandDelegate AlbumSwitch::LearnOfNext() {
  const Collectables* configured = Album::Configured();
  if (!configured || configured->endDate == 0) return Commands::None();
  const std::int64_t over = Clock::UtcNow() - configured->endDate;
  GameConfigLoader& loader = Lookups::Config().ConfigLoader();
  if (over < 0 || Clock::SinceBoot() - loader.LastUpdate < over / 2) return Commands::None();
  loader.TryToGetConfiguration();
  return WaitFor([&loader] { return !loader.GettingConfiguration(); }, 5);
}

CommandDelegate AlbumSwitch::ShowCollectablesEndAndTrySwitchToNewEventConfig() {
  const std::optional<EndedAlbum> ended = End();
  AdoptConfigured();
  Begin();
  // The old ones went with their album, and the next day is far: levels count before the player looks.
  if (MissionRules::HasMissions()) MissionBoard::DealMissing(Random::Shared());
  if (!ended) return Commands::None();
  Report(*ended);
  // Who sees the top bar during the farewell isn't told its end.
  const auto endRewards = std::make_shared<Busy>(HoldBack(ended->EndRewards));
  const auto missedGoods = std::make_shared<Busy>(HoldBack(ended->MissedGoods));
  if (TopBar* bar = TopBar::Instance()) bar->UpdateGoldWithHeldAmount();
  return Commands::Sequence(ShowFarewell(*ended), Commands::Do([endRewards, missedGoods] {
                              endRewards->End();
                              missedGoods->End();  // their popup takes the counter back by itself
                            }),
                            ShowMissedGoods(*ended));
}

CommandDelegate AlbumSwitch::CallCollectablesStart() {
  const auto announce = [] {
    const bool isReadyToShowStart = AlbumPictures::HasCachedAddressables();
    if (!isReadyToShowStart) AlbumPictures::Check();
    const bool isDue = !Album::Saved().HasSeenNewEventPopup.Value() && Album::CanShowCollectablesEvent() &&
                       isReadyToShowStart && !FTUEManager::Running();
    return isDue ? ShowAndWait<PopupNewEventStarted>() : Commands::None();
  };
  return Commands::Sequence(AlbumPictures::WaitForAnswer(), Commands::Defer(announce));
}

}  // namespace Quorvel
