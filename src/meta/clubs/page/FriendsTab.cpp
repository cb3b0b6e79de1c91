/*
 * Ranks the player among his friends and offers a login where the network is supported and he
 * isn't logged in. Friends arrive through an event and are copied into friends_; RebuildView then
 * sorts that copy together with the player's own profile. The event and the time limit both go
 * through OnFriendsUpdated, while Show and the end of a login draw from whatever is known by then.
 */
#include "meta/clubs/page/FriendsTab.h"

#include "backend/logins/FBHandler.h"
#include "commands/CommandBehaviour.h"
#include "core/services/Localization.h"
#include "engine/text/RichText.h"
#include "framework/DataFramework.h"
#include "player/Lookups.h"
#include "player/ProfileSettings.h"
#include "player/UserSettings.h"
#include "presentation/flow/WaitFor.h"

namespace Quorvel {

COMPONENT(FriendsTab, Tab,
          FIELDS(scrollView_, friendItemTemplate_, connectButton_, loadingIndicator_, noFriendsGO_))
COMPONENT(FacebookFriendItem, RankingUserItem)

namespace {

constexpr double longestLoading = 10;  // whoever has no friends here gets no answer

FBHandler& Facebook() { return DataFramework::Instance()->FBHandler(); }

}  // namespace

void FriendsTab::OnWake() {
  connectButton_->SetYieldListener([this] { return Connect(this); });
  friendsUpdated_ = Facebook().FriendsUpdated.Subscribe(
      [this](const std::vector<FBUser*>& changedFriends) { OnFriendsUpdated(changedFriends); });
  // The friends may have been there before the subscription, so they are read once here.
  OnFriendsUpdated(Facebook().Friends());
}

void FriendsTab::Show() {
  // Rows that are already there stay on view without an indicator, and whoever isn't logged in has
  // nothing to wait for.
  const bool isLoading = Facebook().IsLoggedIn() && rows_.empty();
  loadingIndicator_->SetActive(isLoading);
  if (isLoading) {
    const auto stop = [this] { OnFriendsUpdated(Facebook().Friends()); };
    Commands::RunOnUnscaled(Commands::DelayedAction(longestLoading, stop), *this);
  }
  if (Facebook().IsLoggedIn()) Facebook().UpdateMe();
  RebuildView();
}

void FriendsTab::OnFriendsUpdated(std::vector<FBUser*> changedFriends) {
  friends_.clear();
  for (const FBUser* user : changedFriends) {
    // An entry without a profile can't be ranked. The player's own is left out because RebuildView
    // adds it; he would stand there twice. Profiles are copied, so the rows don't depend on the
    // FBUser objects.
    if (user && user->Profile() && !user->Profile()->IsMine()) friends_.push_back(*user->Profile());
  }
  loadingIndicator_->SetActive(false);
  // A hidden tab only keeps the data, as Show rebuilds the view anyway.
  if (Object().IsActive()) RebuildView();
}

void FriendsTab::RebuildView() {
  const bool isLoggedIn = Facebook().IsLoggedIn();
  connectButton_->Object().SetActive(Facebook().IsSupported() && !isLoggedIn);
  const bool wasConnected = Lookups::Settings().Profile.WasConnectedToFacebook.Value();
  connectButton_->SetText(Translate(wasConnected ? "club_friends_reconnect" : "club_friends_connect"));
  noFriendsGO_->SetActive(!Facebook().IsSupported());

  std::vector<FacebookUserProfile> players = friends_;
  players.push_back(GetMyFacebookUserProfile());
  // Level counts first, then trophies, then stars, the highest on top: (12, 300, 5) stands above
  // (12, 280, 90). Equal players keep their order, so the player, added last, stands below friends
  // who equal him.
  std::ranges::stable_sort(players, std::ranges::greater(), [](const FacebookUserProfile& player) {
    return std::tuple(player.levelIndex, player.trophies, player.stars);
  });
  scrollView_->GenerateItems(
      players, rows_, friendItemTemplate_,
      [](SceneObject& row, const FacebookUserProfile& player, int index) {
        row.Get<FacebookFriendItem>()->SetFacebookUserProfile(player, index);
      },
      true);
}

// The friends come later, by themselves.
Routine FriendsTab::Connect(Handle<FriendsTab> self) {
  // Each of the three outcomes ends the wait. Its value isn't read: RebuildView asks Facebook()
  // itself whether the login worked.
  const Answer<bool> isConnected;
  Facebook().Login([isConnected] { isConnected.Give(true); }, [isConnected] { isConnected.Give(false); },
                   [isConnected] { isConnected.Give(false); });
  // The player types his password.
  co_yield Commands::WaitWhile([isConnected] { return !isConnected.HasCome() && !Facebook().IsLoggedIn(); });
  // The tab may be gone by the time the login ends.
  if (self) self->RebuildView();
}

std::string FacebookFriendItem::NameText() const {
  const bool hasOne = userProfile_.facebook && !userProfile_.facebook->name.empty();
  return hasOne ? WithoutTags(userProfile_.GetFacebookName()) : RankingUserItem::NameText();
}

}  // namespace Quorvel
