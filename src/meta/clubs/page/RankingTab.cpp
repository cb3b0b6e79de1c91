/*
 * Ranks players and clubs, and shows the clubs that a search finds. Each of the four lists has its
 * own view and rows, so whoever switches back sees the earlier rows while a new answer is on its
 * way. ChangeRanking settles type and zone, shows the list that fits and sends the request; an
 * answer that no longer fits the choice is dropped. A search puts found_ in place of the ranking
 * until another choice or an empty filter ends it.
 */
#include "meta/clubs/page/RankingTab.h"

#include "base/Records.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "meta/clubs/ClubCalls.h"
#include "meta/clubs/ClubRows.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/clubs/popups/PopupClubSearchFilter.h"
#include "meta/players/UserItem.h"
#include "player/Lookups.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(RankingTab, Tab,
          FIELDS(playersView_, localPlayersView_, clubsView_, searchView_, userItemTemplate_,
                 clubItemTemplate_, playersToggle_, clubsToggle_, globalToggle_, localToggle_, searchButton_,
                 localRankingText_, zones_, loadingIndicator_, noItemsFoundGO_),
          METHODS(OnSearchButtonClicked))

namespace {

// Serves both rankings, so T must be a type that FromJson as well as CleanTexts can take.
template <class T>
std::vector<T> ReadItems(const Json& answer) {
  auto items = FromJson<std::vector<T>>(answer["items"], {.FromServer = true});
  for (T& item : items) CleanTexts(item);
  return items;
}

}  // namespace

void RankingTab::OnWake() {
  // The lists get their views here, before ShowLists or a rebuild uses them.
  players_.View = playersView_;
  localPlayers_.View = localPlayersView_;
  clubs_.View = clubsView_;
  found_.View = searchView_;
  // Each toggle settles one half of the choice, and the empty half keeps its last value. Only
  // switching on counts, or the toggle that goes off would ask for a ranking too.
  const auto choose = [this](UiToggle& toggle, std::optional<RankingTypes> type,
                             std::optional<RankingZones> zone) {
    toggle.Changed.SubscribeForever([=, this](bool isOn) {
      if (isOn) ChangeRanking(type, zone);
    });
  };
  choose(*playersToggle_, RankingTypes::Players, {});
  choose(*clubsToggle_, RankingTypes::Clubs, {});
  choose(*globalToggle_, {}, RankingZones::Global);
  choose(*localToggle_, {}, RankingZones::Local);
}

void RankingTab::OnOpen() {
  const std::string& country = Lookups::Configuration()->country;
  localToggle_->Object().SetActive(!country.empty());  // servers may not know where he is
  localRankingText_->SetText(country.empty() ? "" : NameOfCountry(country));
}

void RankingTab::Show() {
  isSearching_ = false;
  // Members of a club begin with the clubs, all others with the players, both of the whole world,
  // whatever was chosen on the last visit.
  ChangeRanking(Lookups::Club().IsInClub() ? RankingTypes::Clubs : RankingTypes::Players,
                RankingZones::Global);
}

RankingTab::List& RankingTab::Current() {
  if (rankingType_ == RankingTypes::Clubs) return clubs_;  // of the whole world only
  return rankingZone_ == RankingZones::Local ? localPlayers_ : players_;
}

void RankingTab::ChangeRanking(std::optional<RankingTypes> type, std::optional<RankingZones> zone) {
  rankingType_ = type.value_or(rankingType_);
  // The type must be settled first, since clubs have no local ranking. The old zone is
  // overwritten, not remembered: from local players to clubs and back to players, one arrives at
  // the global list.
  rankingZone_ = rankingType_ == RankingTypes::Clubs ? RankingZones::Global : zone.value_or(rankingZone_);
  // Must be off before the calls below, because both read it to tell which list is meant.
  isSearching_ = false;
  playersToggle_->SetOnQuietly(rankingType_ == RankingTypes::Players);
  clubsToggle_->SetOnQuietly(rankingType_ == RankingTypes::Clubs);
  globalToggle_->SetOnQuietly(rankingZone_ == RankingZones::Global);
  localToggle_->SetOnQuietly(rankingZone_ == RankingZones::Local);
  zones_->SetActive(rankingType_ == RankingTypes::Players);
  searchButton_->Object().SetActive(rankingType_ == RankingTypes::Clubs);
  ShowLists();
  GetAndRebuildRanking();
}

void RankingTab::ShowLists() {
  for (List* list : {&players_, &localPlayers_, &clubs_, &found_})
    list->View->Object().SetActive(list == (isSearching_ ? &found_ : &Current()));
}

void RankingTab::SetLoading(bool isLoading) {
  // Rows of an earlier answer stay without an indicator. The search button is locked only during a
  // search; while a ranking loads, it can be used.
  const List& seen = isSearching_ ? found_ : Current();
  loadingIndicator_->SetActive(isLoading && seen.Rows.empty());
  searchButton_->SetInteractable(!isLoading || !isSearching_);
  if (isLoading) noItemsFoundGO_->SetActive(false);
}

void RankingTab::GetAndRebuildRanking() {
  SetLoading(true);
  // Type and zone are copied when the request is sent and compared on arrival. If local players
  // were asked for and he has turned to clubs, Players differs from Clubs and the answer is
  // dropped. If he has come back by then, it fits again and is used.
  const auto isWanted = [this, type = rankingType_, zone = rankingZone_] {
    return !isSearching_ && type == rankingType_ && zone == rankingZone_;  // he may have gone on meanwhile
  };
  const auto onResult = [this, isWanted](const Json& answer) {
    if (!isWanted()) return;
    // Without a number in the answer the rank is -1, and the own row falls back on its index.
    const int ownRank = answer["ownRank"].IsNumber() ? static_cast<int>(answer["ownRank"].Int()) : -1;
    if (rankingType_ == RankingTypes::Clubs) {
      ShowClubs(clubs_, ReadItems<BasicClubProfile>(answer), ownRank);
    } else {
      ShowPlayers(ReadItems<FacebookUserProfile>(answer), ownRank);
    }
    SetLoading(false);
  };
  const auto onFailure = [this, isWanted] {
    // A late failure must not hide the indicator of the request that followed it.
    if (isWanted()) SetLoading(false);
  };
  Lookups::Servers().GetRankingAsync(
      rankingZone_, rankingType_,
      ClubHandlers<const Json&>(WhileAlive(*this, onResult), WhileAlive(*this, onFailure)));
}

// Whoever isn't among the best stands at the end, with the place that the servers know.
void RankingTab::ShowPlayers(std::vector<FacebookUserProfile> players, int ownRank) {
  // An empty answer leaves the rows of the last one in place.
  if (players.empty()) return;
  if (std::ranges::none_of(players, &FacebookUserProfile::IsMine))
    players.push_back(GetMyFacebookUserProfile());
  // Numbers are negated so that one ascending sort puts high figures first and names from the
  // start of the alphabet: levels 12 and 9 become -12 and -9. The id settles what is still equal,
  // so the order doesn't change between rebuilds.
  std::ranges::sort(players, {}, [](const FacebookUserProfile& player) {
    return std::tuple(-player.levelIndex, -player.trophies, player.GetEscapedName(), player.userId);
  });
  // The caller has checked that the choice still holds, so this is the list the answer was asked
  // for.
  List& list = Current();
  list.View->GenerateItems(
      players, list.Rows, userItemTemplate_,
      [ownRank](SceneObject& row, const FacebookUserProfile& player, int index) {
        // The own row takes the rank the servers know, the others their index. If 100 players are
        // listed and he is added behind them with ownRank 4711, his row at index 100 is given
        // 4711.
        const bool isMine = player.IsMine();
        row.Get<RankingUserItem>()->SetFacebookUserProfile(isMine ? GetMyFacebookUserProfile() : player,
                                                           isMine && ownRank >= 0 ? ownRank : index);
      },
      true);
}

void RankingTab::ShowClubs(List& list, std::vector<BasicClubProfile> clubs, int ownRank) {
  if (clubs.empty()) return;
  const auto mine = Lookups::Club().ClubProfile();
  if (mine && std::ranges::none_of(clubs, &BasicClubProfile::IsMine)) clubs.push_back(*mine);
  // The highest score comes first; equal clubs go by name, then by id, so that their order is
  // fixed.
  std::ranges::sort(clubs, {}, [](const BasicClubProfile& club) {
    return std::tuple(-club.clubScore, club.clubData.clubName, club.clubId);
  });
  list.View->GenerateItems(
      clubs, list.Rows, clubItemTemplate_,
      [&](SceneObject& row, const BasicClubProfile& club, int index) {
        // Tests mine first, because the own club's profile is dereferenced next and there may be
        // none.
        const bool isMine = mine && club.IsMine();
        row.Get<ClubItem>()->SetClubProfile(isMine ? *mine : club, isMine && ownRank >= 0 ? ownRank : index);
      },
      true);
}

void RankingTab::OnSearchButtonClicked() {
  auto data = std::make_shared<ClubSearchFilterPopupData>();
  data->searchButtonClicked = WhileAlive(*this, [this](const SearchFilter& filter) { Search(filter); });
  PopupManager::Instance().ShowPopup<PopupClubSearchFilter>(data);
}

void RankingTab::Search(const SearchFilter& filter) {
  isSearching_ = !filter.IsEmpty();
  // Old results must not stand under a new filter. They go before SetLoading, which shows the
  // indicator only over an empty list.
  found_.View->Clear(found_.Rows);
  ShowLists();
  // An empty filter ends the search and asks for the ranking last chosen.
  if (!isSearching_) return GetAndRebuildRanking();
  SetLoading(true);
  // Each search takes the next number. If the first got 1 and the second 2, the first one's late
  // answer finds 2 in searches_ and is dropped.
  const auto onResult = [this, search = ++searches_](const std::vector<BasicClubProfile>& clubs) {
    if (!isSearching_ || search != searches_) return;  // he has gone on, or looks for others now
    // A search knows no ranks, so with -1 the own club, too, is numbered by its index.
    ShowClubs(found_, clubs, -1);
    SetLoading(false);
    // ShowClubs draws nothing for an empty answer, and Search has cleared the list, so the notice
    // stands over no rows.
    noItemsFoundGO_->SetActive(clubs.empty());
  };
  const auto onFailure = [this] { ChangeRanking({}, {}); };
  Lookups::Servers().SearchClubs(filter, ClubHandlers<const std::vector<BasicClubProfile>&>(
                                             WhileAlive(*this, onResult), WhileAlive(*this, onFailure)));
}

}  // namespace Quorvel
