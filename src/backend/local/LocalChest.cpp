#include <numeric>
#include <ranges>

#include "backend/local/InboxFunctions.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/LocalClub.h"
#include "base/Records.h"
#include "base/Types.h"

// Each week from Thursday noon to Sunday evening the player's club fills a chest.
namespace Quorvel {

using namespace LocalWorld;

namespace {

constexpr std::int64_t begin = 3 * Day + 12 * Hour, length = 3 * Day + 8 * Hour;
constexpr int recapHours = 12;
constexpr int sizes = 3;

Bundle RewardOf(int size) {
  using Kind = CollectablesModel::CardPack::Kind;
  static constexpr int gold[sizes] = {300, 700, 1200};
  static constexpr Kind packs[sizes] = {Kind::Basic, Kind::Normal, Kind::Rare};
  Bundle reward;
  reward.id = fmt::format("clubChest{}", size + 1);
  reward.goods[GoodTypes::Gold] = gold[size];
  reward.goods[GoodTypes::FreePlay] = size + 1;
  if (size > 0) reward.goods[GoodTypes::Wildcard] = size;
  reward.cardPacks[packs[size]] = 1;
  return reward;
}

// What a club of these levels a day can do: the largest size needs all of them, and the player.
std::vector<int> TiersFor(double levelsADay) {
  const double whole = levelsADay * double{length} / double{Day};
  const auto tier = [whole](double share, int least) {
    return std::max(least, 5 * static_cast<int>(std::lround(whole * share / 5)));
  };
  return {tier(0.35, 10), tier(0.7, 25), tier(1.05, 50)};
}

}  // namespace

ClubChestData LocalClubs::ChestOf(int week, std::int64_t now) const {
  const std::int64_t start = StartOfWeek(week) + begin, end = start + length;
  ClubChestData chest{.id = "localClubChest",
                      .chestId = IdOfChest(week),
                      .startTimestamp = start,
                      .endTimestamp = end,
                      .latestClaimTimestamp = start + Week,
                      .recapHours = recapHours};
  for (int seat = 0; seat < Seats(*State.club); ++seat) {
    const Person first = At(*State.club, seat, start);
    // Each counts while he is there: what he gave stays in it when he leaves.
    for (const Person& person : {first, At(*State.club, seat, std::min(first.Until + Vacancy, end))}) {
      const int levels = person.Levels(std::max({start, person.Since, FirstTaken(*State.club, seat)}),
                                       std::min({now, end, Leaves(person)}));
      if (levels > 0) chest.contributions[person.Id] = levels;
    }
  }
  return chest;
}

// Nobody loses his share: what he hasn't collected before the next chest begins comes as a gift. The inbox
// forgets it when he has.
void LocalClubs::SendShare(const LocalClubState::Chest& last) const {
  const int levels = ChestOf(last.week, Now).FinishedLevels() + last.levels;
  const auto reached = std::max<std::ptrdiff_t>(
      std::ranges::count_if(last.tiers, [=](int tier) { return tier <= levels; }), std::ssize(last.reached));
  const int size = std::min(static_cast<int>(reached), sizes);  // a damaged file may have more
  if (size > 0) AddGift(InboxOf(player_), IdOfChest(last.week)).Set("bundle", ToJson(RewardOf(size - 1)));
}

void LocalClubs::AddChest(PrivateClubProfile& club) {
  const int week = WeekOf(Now - begin);
  const std::int64_t start = StartOfWeek(week) + begin, end = start + length;
  club.allowClubChest = true;
  if (State.joined >= end) return;
  if (IsFromLostClock(Now) && (State.chest.week > week || joinedLater_)) return;
  ClubChestData& chest = club.singleChestData.emplace(ChestOf(week, Now));
  LocalClubState::Chest& mine = State.chest;
  const LocalClubState::Chest before = mine;
  if (mine.week < week && mine.levels > 0) SendShare(mine);
  if (mine.week != week)
    mine = {.week = week, .levelsBefore = levelsWonBefore_, .levels = 0, .tiers = {}, .reached = {}};
  if (std::ssize(mine.tiers) != sizes) {  // a new chest, or a damaged file
    double levelsADay = 0;
    for (int seat = 0; seat < Seats(*State.club); ++seat) {
      const Person member = At(*State.club, seat, start);
      if (Leaves(member) > start) levelsADay += member.Mood * member.LevelsADay;
    }
    mine.tiers = TiersFor(levelsADay);
  }
  const int levelsBefore = mine.levels;
  if (Now < end) mine.levels = std::max(0, PlayerLevelsWon - mine.levelsBefore);
  if (mine.levels > 0) chest.contributions[player_.Identity] = mine.levels;
  // A size that was reached stays reached, though another version may count fewer levels of the members.
  std::erase_if(mine.reached, [this](std::int64_t time) { return time > Now; });  // by a clock that ran ahead
  int most = chest.FinishedLevels();
  for (int& tier : mine.tiers | std::views::take(std::ssize(mine.reached)) | std::views::reverse) {
    tier = std::min(tier, most);
    most = tier - 1;
  }
  for (int size = 0; size < sizes; ++size) {
    const int tier = mine.tiers[static_cast<std::size_t>(size)];
    chest.rewardTiersPerPlayer[tier] = RewardOf(size);
    if (chest.FinishedLevels() < tier || !std::cmp_equal(mine.reached.size(), size)) continue;
    std::int64_t from = size > 0 ? mine.reached.back() : start, to = std::min(Now, end);
    if (mine.levels != levelsBefore) from = to;  // by his own win
    while (to - from > Minute) {                 // while he was away
      const std::int64_t middle = std::midpoint(from, to);
      (ChestOf(week, middle).FinishedLevels() + mine.levels < tier ? from : to) = middle;
    }
    mine.reached.push_back(to);
  }
  if (mine != before) Save();
  AddChestMessages(club);
}

void LocalClubs::AddChestMessages(PrivateClubProfile& club) const {
  const ClubChestData& chest = *club.singleChestData;
  const int reached = static_cast<int>(State.chest.reached.size());
  const auto say = [&](std::int64_t time, ClubChestMessageType type, int tier) -> ClubChatMessage* {
    if (time > Now || (*State.club >= OwnClub && time < State.joined)) return nullptr;  // it wasn't there yet
    ClubChatMessage& message = club.chatMessages.emplace_back();
    message.messageId = fmt::format("{}-{}-{}", chest.chestId, NameOf(type), tier);
    message.timestamp = time;
    message.type = ClubSystemChatMessageType::chest;
    message.clubChestData = ChestMessageData{.type = type,
                                             .chestId = chest.chestId,
                                             .tier = tier,
                                             .totalTiers = sizes,
                                             .isMaxTierCompleted = tier == sizes};
    return &message;
  };
  const auto tierAt = [&](std::int64_t time) {
    return static_cast<int>(
        std::ranges::count_if(State.chest.reached, [=](auto when) { return when <= time; }));
  };
  constexpr std::int64_t warning = 3 * Hour;
  using enum ClubChestMessageType;
  say(chest.startTimestamp, start, 0);
  for (int size = 0; size < reached; ++size)
    say(State.chest.reached[static_cast<std::size_t>(size)], newTier, size + 1);
  const std::int64_t reminder = chest.endTimestamp - warning;
  if (ClubChatMessage* message = say(reminder, endReminder, tierAt(reminder)))
    message->clubChestData->msBeforeEnd = warning;
  say(chest.endTimestamp, end, reached);
  ClubChatMessage* best = reached > 0 ? say(chest.endTimestamp + 1, topMembers, reached) : nullptr;
  if (!best) return;
  std::vector<ClubMemberProfile> members = club.clubMembers;
  const auto levels = [&](const ClubMemberProfile& member) { return chest.LevelsOf(member.userId); };
  std::ranges::stable_sort(members, std::ranges::greater(), levels);
  for (const ClubMemberProfile& member : members | std::views::take(3)) {
    UserChatMessageProfile& user = best->users.emplace_back();
    user.id = member.userId;
    user.name = member.GetEscapedName();
    user.memberState = member.state;
    user.data.emplace().score = levels(member);
  }
}

}  // namespace Quorvel
