#include "base/Random.h"
#include "framework/config/GameConfiguration.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/missions/MissionBoard.h"
#include "meta/missions/MissionReports.h"
#include "meta/missions/MissionRules.h"
#include "meta/missions/MissionsSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"

// Which mission comes next.
namespace Quorvel {
namespace {

constexpr int levelsAfterFTUEWithoutGoldenMissions = 3;

struct Candidate {
  MissionType Type{};
  int Target = 0;
  float Weight = 0;
};

// Without slots that are still empty.
template <class F>
void ForEachActive(F visit) {
  Lookups::Progress().Missions->ActiveMissions.ForEach(
      [&](const std::string&, SingleMissionSetting& mission) {
        if (mission.MissionType.Value() >= 0) visit(mission);
      });
}

// Not soon after the lesson, and one at a time.
bool CanBeGolden() {
  bool can = Lookups::Progress().LevelIndex() >=
             Album::Saved().EventFTUELevelIndex.Value() + levelsAfterFTUEWithoutGoldenMissions;
  ForEachActive([&](const SingleMissionSetting& mission) {
    can &= !mission.IsGolden.Value() || mission.IsSeenCompleted();
  });
  return can;
}

std::vector<Candidate> CandidatesOf(const Missions& configured, bool isGolden,
                                    const std::set<int>& excluded) {
  std::set<MissionType> categories;  // of what the player still works on
  ForEachActive([&](const SingleMissionSetting& mission) {
    if (mission.Target.Value() > 0 && !mission.IsSeenCompleted())
      categories.insert(MissionRules::CategoryOf(static_cast<MissionType>(mission.MissionType.Value())));
  });
  std::vector<Candidate> candidates;
  for (const MissionsPool& pool : MissionRules::GetMissions(configured, Lookups::Progress().Missions->Round(),
                                                            *Lookups::Configuration())) {
    for (const auto& [type, target] : isGolden ? pool.goldenMissions : pool.missions) {
      if (target > 0 && !excluded.contains(static_cast<int>(type)) &&
          !categories.contains(MissionRules::CategoryOf(type)))
        candidates.push_back({type, target, pool.weight});
    }
  }
  return candidates;
}

Candidate Pick(const std::vector<Candidate>& candidates, Random& random) {
  float total = 0, sum = 0;
  for (const Candidate& one : candidates) total += one.Weight;
  const double at = random.NextDouble() * total;  // as a float it can be the total itself
  for (const Candidate& one : candidates) {
    sum += one.Weight;
    if (at < sum) return one;
  }
  return {};
}

std::set<int> ImpossibleTypes() {
  std::set<int> impossible{static_cast<int>(MissionType::MakeComboGold)};
  if (!Lookups::Club().IsInClub() || !Lookups::Club().HasClubsAccess())
    impossible.insert(
        {static_cast<int>(MissionType::GetDonation), static_cast<int>(MissionType::MakeDonation)});
  return impossible;
}

}  // namespace

void MissionBoard::Deal(int slot, std::set<int>& recent, bool isChangedManually, Random& random) {
  MissionsSetting& saved = *Lookups::Progress().Missions;
  const Missions* configured = Lookups::Configuration()->GetCurrentMissions();
  if (!configured) return;
  const std::vector<int>& dealt = saved.ChangedMissions.ParsedValue();
  std::set<int> seen(dealt.begin(), dealt.end());
  ForEachActive([&](const SingleMissionSetting& mission) {
    recent.insert(mission.MissionType.Value());
    seen.insert(mission.MissionType.Value());
  });
  const std::set<int> impossible = ImpossibleTypes();
  std::set<int> excluded = recent;
  excluded.insert(impossible.begin(), impossible.end());

  // Rather a plain one, or one that was there a moment ago, than none.
  bool isGolden = CanBeGolden() && random.NextDouble() > 1.0 - configured->goldProbability;
  std::vector<Candidate> allowed;
  if (isGolden) allowed = CandidatesOf(*configured, true, excluded);
  isGolden = !allowed.empty();
  if (allowed.empty()) allowed = CandidatesOf(*configured, false, excluded);
  if (allowed.empty()) allowed = CandidatesOf(*configured, false, impossible);
  std::vector<Candidate> fresh = allowed;
  std::erase_if(fresh, [&](const Candidate& one) { return seen.contains(static_cast<int>(one.Type)); });
  if (fresh.empty()) {
    fresh = allowed;
    seen.clear();
  }
  saved.ChangedMissions.SetParsedValue({seen.begin(), seen.end()});
  Candidate next = Pick(fresh, random);
  if (next.Type == MissionType::EarnGold || next.Type == MissionType::EarnGoldNoLoose)
    next.Target *= Lookups::Configuration()->GetCurrentGoldCosts();

  SingleMissionSetting& mission = saved.ActiveMissions[slot];
  const MissionReports::Data replaced = isChangedManually ? MissionReports::DataOf(mission) : nullptr;
  mission.Reset();
  mission.MissionType.SetValue(static_cast<int>(next.Type));
  mission.IsGolden.SetValue(isGolden);
  mission.Target.SetValue(next.Target);
  recent.insert(static_cast<int>(next.Type));
  MissionReports::FireDealt(mission, replaced);
}

}  // namespace Quorvel
