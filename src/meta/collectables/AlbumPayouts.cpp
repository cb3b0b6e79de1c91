#include "meta/collectables/AlbumPayouts.h"

#include "analytics/records/GameRecords.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumReports.h"
#include "meta/collectables/AlbumRewards.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/microevents/MicroEventSetting.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "presentation/flow/PayOnce.h"

namespace Quorvel {
namespace {

using kl::analytics::event::GameTaskTimeline;

}  // namespace

bool AlbumPayouts::SetCanBeRewarded(int set) {
  const Collectables* configured = Album::Configured();
  const CollectablesSetting& album = Album::Saved();
  if (!configured || configured->id != album.Id.Value() || set < 0 ||
      std::cmp_greater_equal(set, configured->sets.size()))
    return false;
  const std::size_t count = configured->sets[static_cast<std::size_t>(set)].cards.size();
  const auto* saved = album.Sets.Find(set);
  return count > 0 && saved && !saved->Claimed.Value() && std::cmp_equal(saved->CountOfUniqueCards(), count);
}

bool AlbumPayouts::CanRewardAnySet() {
  const Collectables* configured = Album::Configured();
  for (int i = 0; configured && std::cmp_less(i, configured->sets.size()); ++i) {
    if (SetCanBeRewarded(i)) return true;
  }
  return false;
}
bool AlbumPayouts::CanRewardFullBook() {
  return Album::ClaimConditionFulfilled() && !Album::Saved().Claimed.Value();
}

std::optional<OrderedMap<GoodTypes, int>> AlbumPayouts::ClaimSet(int set) {
  if (!SetCanBeRewarded(set)) return {};
  CollectablesSetting& album = Album::Saved();
  const auto goods = AlbumRewards::RewardOfSet(album, set);
  const auto credit = [&] {
    album.Sets[set].Rewards.SetParsedValue(goods);  // its page shows them from now on
    const auto record = AlbumReports::RecordOf(album.Id.Value(), "CollectablesSetCompletion");
    record->SetCollectablesSetId(album.Sets[set].Id.Value());
    record->SetCollectablesCompletedSets(album.GetCompletedSets());
    Lookups::Wallet().UpdateVirtualGoods(record, goods);
  };
  if (!PayOnce(album.Sets[set].Claimed, credit)) return {};
  MicroEventSetting::ProgressFor(MicroEvent::Goal::FinishSets);
  AlbumReports::FireProgression(GameTaskTimeline::Update, album.Id.Value(), album.GetCompletedSets(),
                                "CollectablesSetCompletion");
  return goods;
}

std::optional<int> AlbumPayouts::ClaimFullBook() {
  if (!CanRewardFullBook()) return {};
  CollectablesSetting& album = Album::Saved();
  const int gold = AlbumRewards::GoldOfWholeAlbum(album);
  const auto credit = [&] {
    Lookups::Wallet().UpdateVirtualGoods(
        AlbumReports::RecordOf(album.Id.Value(), "CollectablesFullCompletetion"),
        Goods{{GoodTypes::Gold, gold}});
  };
  return PayOnce(album.Claimed, credit) ? std::optional(gold) : std::nullopt;
}

std::optional<Bundle> AlbumPayouts::ClaimFirstPack() {
  CollectablesSetting& album = Album::Saved();
  Bundle bundle{.cardPacks = {{CollectablesModel::CardPack::Kind::Normal, 1}}};
  constexpr const char* reason = "CollectablesEventStart";
  const auto credit = [&] {
    Lookups::Wallet().UpdateVirtualGoods(AlbumReports::RecordOf(album.Id.Value(), reason), bundle);
  };
  if (!PayOnce(album.HasSeenNewEventPopup, credit)) return {};
  AlbumReports::FireProgression(GameTaskTimeline::Start, album.Id.Value(), album.GetCompletedSets(), reason);
  return bundle;
}

AlbumPayouts::Recycling AlbumPayouts::Recycle() {
  CollectablesSetting& album = Album::Saved();
  const Collectables* configured = Album::Configured();
  constexpr const char* reason = "CollectablesRecycle";
  const auto record = AlbumReports::RecordOf(album.Id.Value(), reason, kl::analytics::event::Action::Trade);
  // What doesn't count stays: the configuration may know fewer stickers than he has.
  const auto take = [&](int set, int card, int spare) {
    album.FindCard(set, card)->Amount.SetValue(1);
    AlbumReports::AddDebit(*record, set, card, spare);
  };
  Recycling recycling{.Spares = Album::GetDuplicateCardsCountByRarity(take),
                      .Before = album.CurrentStarsAmount.Value(),
                      .Target = configured ? configured->recycleTargetStars : 0};
  recycling.Stars = Album::StarsOf(recycling.Spares);
  const int sum = recycling.Before + recycling.Stars;
  recycling.After = recycling.Target > 0 ? sum % recycling.Target : sum;
  recycling.FreePlays = recycling.Target > 0 ? sum / recycling.Target : 0;

  record->SetRecycleProgress(recycling.Before);
  record->SetToRecycle(recycling.Stars);
  record->SetPostRecycle(recycling.After);
  album.CurrentStarsAmount.SetValue(recycling.After);
  const Goods goods{{GoodTypes::FreePlay, recycling.FreePlays}};
  AlbumReports::Fire(Lookups::Wallet().UpdateVirtualGoods(record, goods, {}, {}, {}, false));
  AlbumReports::FireProgression(GameTaskTimeline::Update, album.Id.Value(), album.GetCompletedSets(), reason);
  return recycling;
}

}  // namespace Quorvel
