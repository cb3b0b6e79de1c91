/*
 * Offers clubs in two modes that share one list: proposals, and the results of a search.
 * isSearching_ holds the mode; an answer is handed to RebuildView with the mode it was asked in,
 * and is dropped if the two differ. Proposals get their places from ClubOrder, results stay as
 * they came. The rows report the start and end of a join, so that the tab can lock them all
 * meanwhile.
 */
#include "meta/clubs/page/JoinTab.h"

#include "base/Contains.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "meta/clubs/ClubCalls.h"
#include "meta/clubs/ClubRows.h"
#include "meta/clubs/popups/PopupClubSearchFilter.h"
#include "player/Lookups.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUE_ExplainClub.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

COMPONENT(JoinTab, Tab,
          FIELDS(scrollView_, joinClubItemTemplate_, searchButton_, loadingIndicator_, noClubsFoundGO_),
          METHODS(OnSearchButtonClicked))

std::vector<BasicClubProfile> ClubOrder::Sort(std::vector<BasicClubProfile> clubs) {
  // The shuffle matters only for clubs without a place; the others are sorted back to theirs
  // below.
  clubs = Extension::ToShuffledArray(clubs);
  std::erase_if(places_,
                [&](const auto& place) { return !Contains(clubs, place.first, &BasicClubProfile::clubId); });
  // One above the highest place, not the number of places, since removals leave gaps: with places
  // 0 and 2 left, a new club gets 3, where the count would give 2 a second time.
  int next = 0;
  for (const auto& [id, place] : places_) next = std::max(next, place + 1);
  for (const BasicClubProfile& club : clubs) {
    if (places_.try_emplace(club.clubId, next).second) ++next;
  }
  // False sorts before true, so full clubs come last, and the place decides within each group:
  // with a full club at 0 and open ones at 1 and 2, the order is 1, 2, 0. Every club got a place
  // above, so at() finds it.
  std::ranges::sort(clubs, {}, [&](const BasicClubProfile& club) {
    return std::pair(club.clubMembersCount >= club.clubMaxMembers, places_.at(club.clubId));
  });
  return clubs;
}

void JoinTab::OnWake() { noClubsFoundGO_->SetActive(false); }

void JoinTab::Show() {
  // Results of a search must not stand there as proposals until the answer comes. Proposals of an
  // earlier visit may stay.
  if (std::exchange(isSearching_, false)) scrollView_->Clear(rows_);
  FetchClubs();
}

void JoinTab::SetLoading(bool isLoading) {
  // Only an empty list gets the indicator, so rows that are to go must be cleared before this
  // call.
  loadingIndicator_->SetActive(isLoading && rows_.empty());
  searchButton_->SetInteractable(!isLoading);
  if (isLoading) noClubsFoundGO_->SetActive(false);
}

void JoinTab::FetchClubs() {
  SetLoading(true);
  Lookups::Servers().FetchSuitableClubs(ClubHandlers<const std::vector<BasicClubProfile>&>(
      WhileAlive(*this, [this](const std::vector<BasicClubProfile>& clubs) { RebuildView(clubs, false); }),
      WhileAlive(*this, [this] { SetLoading(false); })));
}

// After a refusal, of which he has read: others may have taken the last place. Nobody hears that this fails.
void JoinTab::FetchAgain() {
  // The mode is copied when the request is sent. Read on arrival, it would match itself, and a
  // late answer could not be told apart.
  const auto show =
      WhileAlive(*this, [this, isSearching = isSearching_](const std::vector<BasicClubProfile>& clubs) {
        RebuildView(clubs, isSearching);
      });
  if (isSearching_) {
    Lookups::Servers().SearchClubs(filter_, {.OnResult = show});
  } else {
    Lookups::Servers().FetchSuitableClubs({.OnResult = show});
  }
}

void JoinTab::RebuildView(std::vector<BasicClubProfile> clubs, bool isSearchResult) {
  if (isSearchResult != isSearching_) return;  // he has gone on meanwhile
  SetLoading(false);
  noClubsFoundGO_->SetActive(clubs.empty());
  if (!isSearchResult) clubs = order_.Sort(std::move(clubs));
  scrollView_->GenerateItems(
      clubs, rows_, joinClubItemTemplate_,
      [this](SceneObject& row, const BasicClubProfile& club, int) {
        auto& item = *row.Get<JoinClubItem>();
        // One press locks all rows, so that no second join starts from another row while the first
        // is under way.
        item.JoinPressed = WhileAlive(*this, [this] { SetCanJoin(false); });
        // Whether the club is public is copied now, as the callback outlives the list that club
        // belongs to. After a success the rows stay locked; after a failure they open, and only
        // for a public club is the list fetched again.
        item.JoinProcessEnded = WhileAlive(*this, [this, isOpen = club.clubData.clubIsPublic](bool isMember) {
          SetCanJoin(!isMember);
          if (isOpen && !isMember) FetchAgain();
        });
        item.SetClubProfile(club);
      },
      false);
  // A lesson about clubs learns that the list has been built, even if it is empty. With no lesson
  // or another one running, the cast gives null and nothing happens.
  if (auto* lesson = dynamic_cast<FTUE_ExplainClub*>(FTUEManager::Running())) lesson->SetJoinClubsLoaded();
}

void JoinTab::SetCanJoin(bool canJoin) {
  for (const auto& [id, row] : rows_) {
    if (row) row->Get<JoinClubItem>()->SetCanJoinClub(canJoin);
  }
}

void JoinTab::OnSearchButtonClicked() {
  auto data = std::make_shared<ClubSearchFilterPopupData>();
  data->searchButtonClicked = WhileAlive(*this, [this](const SearchFilter& filter) { Search(filter); });
  PopupManager::Instance().ShowPopup<PopupClubSearchFilter>(data);
}

void JoinTab::Search(const SearchFilter& filter) {
  // The old mode counts as well as the new one: rows go if either is a search. An empty filter
  // without a search before it leaves the proposals on view and just fetches them again.
  const bool wasSearching = std::exchange(isSearching_, !filter.IsEmpty());
  if (wasSearching || isSearching_) scrollView_->Clear(rows_);
  if (!isSearching_) return FetchClubs();
  // FetchAgain repeats the search with it.
  filter_ = filter;
  SetLoading(true);
  Lookups::Servers().SearchClubs(
      filter,
      ClubHandlers<const std::vector<BasicClubProfile>&>(
          WhileAlive(*this, [this](const std::vector<BasicClubProfile>& clubs) { RebuildView(clubs, true); }),
          WhileAlive(*this, [this] {
            // Must come first: in search mode RebuildView would drop the proposals that are
            // fetched next.
            isSearching_ = false;
            FetchClubs();
          })));
}

}  // namespace Quorvel
