#include "meta/missions/MissionBoard.h"

#include "analytics/records/GameRecords.h"
#include "base/Random.h"
#include "framework/config/GameConfiguration.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumReports.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/daily/DailyLogin.h"
#include "meta/daily/DailyLoginSetting.h"
#include "meta/daily/DailyReward.h"
#include "meta/missions/MissionReports.h"
#include "meta/missions/MissionRules.h"
#include "meta/missions/MissionsSetting.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"

namespace Quorvel {
namespace {

using Thresholds = OrderedMap<int, CollectablesModel::CardPack::Kind>;

MissionsSetting& Saved() { return *Lookups::Progress().Missions; }
const Missions* Configured() { return Lookups::Configuration()->GetCurrentMissions(); }

void GrantFor(const char* reason, Bundle& bundle) {
  Lookups::Wallet().UpdateVirtualGoods(AlbumReports::RecordOf(Album::Saved().Id.Value(), reason), bundle);
}

// The thresholds may have changed since the target was chosen.
void AlignTarget(const Thresholds& thresholds) {
  MissionsSetting& saved = Saved();
  const int target = saved.CurrentTarget.Value();
  if (thresholds.empty() || thresholds.Contains(target)) return;
  const auto next =
      std::ranges::find_if(thresholds, [target](const auto& step) { return step.first >= target; });
  saved.CurrentTarget.SetValue(next == thresholds.end() ? std::prev(thresholds.end())->first : next->first);
  saved.CurrentlyCompleted.SetValue(std::min(saved.CurrentlyCompleted.Value(), saved.CurrentTarget.Value()));
}

std::optional<Bundle> PayThreshold(const Thresholds& thresholds) {
  MissionsSetting& saved = Saved();
  const int reached = saved.CurrentTarget.Value();
  const auto* kind = thresholds.Find(reached);
  if (!kind || saved.CurrentlyCompleted.Value() != reached || saved.GotAllRewardsToday.Value()) return {};
  const auto next = std::ranges::find_if(thresholds, [=](const auto& step) { return step.first > reached; });
  if (next == thresholds.end()) {
    saved.GotAllRewardsToday.SetValue(true);
  } else {
    saved.CurrentTarget.SetValue(next->first);
  }
  Bundle packs{.cardPacks = {{*kind, 1}}};
  GrantFor("MissionReward", packs);
  const CollectablesSetting& album = Album::Saved();
  AlbumReports::FireProgression(kl::analytics::event::GameTaskTimeline::Update, album.Id.Value(),
                                album.GetCompletedSets(), "MissionReward");
  return packs;
}

MissionCard CardOf(const SingleMissionSetting& mission) {
  return {.Type = static_cast<MissionType>(std::max(mission.MissionType.Value(), 0)),
          .Target = std::max(mission.Target.Value(), 0),
          .IsGolden = mission.IsGolden.Value(),
          .From = mission.LastSeenValue.Value(),
          .To = mission.LastSeenValue.Value()};
}

// Seeing a mission completed is what counts it.
MissionCard See(SingleMissionSetting& mission, const Thresholds& thresholds) {
  MissionCard card = CardOf(mission);
  if (card.Target == 0 || mission.IsSeenCompleted()) return card;
  card.To = std::min(mission.CurrentValue.Value(), card.Target);
  mission.LastSeenValue.SetValue(card.To);
  if (card.To < card.Target) return card;
  MissionsSetting& saved = Saved();
  saved.CurrentlyCompleted.Add(1);
  card.IsCompletedNow = true;
  card.CompletedToday = saved.CurrentlyCompleted.Value();
  if (card.IsGolden) {
    Bundle bonus{.goods = {{GoodTypes::FreePlay, 1}}};
    GrantFor("GoldenMissionReward", bonus);
  }
  MissionReports::FireCompleted(mission, card.CompletedToday);
  card.Reward = PayThreshold(thresholds);
  return card;
}

Bundle PaidIn(const MissionsTurn& turn) {
  Bundle paid;
  const auto addPacks = [&paid](const std::optional<Bundle>& reward) {
    if (reward)
      std::ranges::copy(reward->definedCollectablesPacks, std::back_inserter(paid.definedCollectablesPacks));
  };
  addPacks(turn.Owed);
  for (const MissionCard& card : turn.Cards) {
    if (card.IsCompletedNow && card.IsGolden) ++paid.goods[GoodTypes::FreePlay];
    addPacks(card.Reward);
  }
  return paid;
}

}  // namespace

MissionsTurn MissionBoard::Look(Random& random) {
  MissionsSetting& saved = Saved();
  const Missions* configured = Configured();
  MissionsTurn turn{.CompletedBefore = saved.CurrentlyCompleted.Value()};
  if (!configured || saved.FinishedAllMissionsToday.Value()) return turn;
  const Thresholds thresholds = MissionRules::RewardMissionLevels(*configured);
  AlignTarget(thresholds);
  turn.CompletedBefore = saved.CurrentlyCompleted.Value();
  turn.Owed = PayThreshold(thresholds);

  const std::set<int> dealt = DealMissing(random);
  bool areAllDone = true;
  for (int i = 0; i < MissionsSetting::ActiveCount; ++i) {
    turn.Cards.push_back(See(saved.ActiveMissions[i], thresholds));
    turn.Cards.back().IsNew = dealt.contains(i);
    areAllDone &= turn.Cards.back().IsCompleted() || turn.Cards.back().Target == 0;
  }
  if (!areAllDone) return turn;
  if (saved.GotAllRewardsToday.Value()) {
    saved.FinishedAllMissionsToday.SetValue(true);
    return turn;
  }
  std::set<int> recent;
  for (int i = 0; i < MissionsSetting::ActiveCount; ++i)
    recent.insert(saved.ActiveMissions[i].MissionType.Value());
  for (int i = 0; i < MissionsSetting::ActiveCount; ++i) {
    Deal(i, recent, false, random);
    turn.Next.push_back(CardOf(saved.ActiveMissions[i]));
  }
  return turn;
}

std::set<int> MissionBoard::DealMissing(Random& random) {
  std::set<int> dealt, recent;
  for (int i = 0; i < MissionsSetting::ActiveCount; ++i) {
    if (Saved().ActiveMissions[i].Target.Value() >= 0) continue;
    Deal(i, recent, false, random);
    dealt.insert(i);
  }
  return dealt;
}

bool MissionBoard::HasMission(int slot) {
  const bool isNewDay =
      CanPayDailyReward() && (ServerConfirmedDaily() || !Lookups::Progress().DailyLogin->Claimed.Value());
  const SingleMissionSetting* mission = Saved().ActiveMissions.Find(slot);
  return mission && mission->Target.Value() >= 0 && !isNewDay && MissionRules::HasMissions();
}

int MissionBoard::ChangePrice() {
  const Missions* configured = Configured();
  if (!configured || configured->changePrices.empty()) return 0;
  const std::size_t last = configured->changePrices.size() - 1;
  const auto change = static_cast<std::size_t>(std::max(Saved().ManualChangesCount.Value(), 0));
  return static_cast<int>(configured->changePrices[std::min(last, change)] *
                          static_cast<float>(Lookups::Configuration()->GetCurrentGoldCosts()));
}

bool MissionBoard::CanChange() {
  const Missions* configured = Configured();
  return configured && !configured->changePrices.empty() && !Saved().GotAllRewardsToday.Value();
}

std::optional<MissionCard> MissionBoard::Change(int slot, Random& random) {
  if (!HasMission(slot)) return {};
  const auto record = AlbumReports::RecordOf(Album::Saved().Id.Value(), "MissionChange",
                                             kl::analytics::event::Action::BuyWithGameCurrency);
  record->SetProductId("MissionChange");
  const auto count = [] { Saved().ManualChangesCount.Add(1); };
  if (!GrantOnce(CanChange, count, {.immediateGoods = {ImmediateGoodTypes::MissionChange}}, record,
                 {{GoodTypes::Gold, ChangePrice()}}))
    return {};
  std::set<int> recent;
  Deal(slot, recent, true, random);
  return CardOf(Saved().ActiveMissions[slot]);
}

Bundle MissionBoard::NextDayHasCome() {
  // What was completed without a look at it, as in a lost level, is still paid.
  const Bundle paid = Saved().HasNewCompletedMission() ? PaidIn(Look(Random::Shared())) : Bundle();
  if (Saved().ActiveMissions.Count() == MissionsSetting::ActiveCount) MissionReports::FireDay(Saved());
  Saved().NextDayHasCome();
  if (const auto configuration = Lookups::Configuration()) configuration->UpdateCurrentMissions();
  return paid;
}

}  // namespace Quorvel
