/*
 * Plays a player without a club through the club window: joining, searching, asking for an
 * invitation, founding and editing. The constructor leaves him at the list of offered clubs, and
 * each test goes on from there by tapping and typing as a player would. What comes of it is read
 * from labels on the screen, from the club settings, or from the parameters that reach the local
 * servers. Some tests replace or hold back a server's answer first, and that has to happen before
 * the tap that asks for it.
 */
#include <gtest/gtest.h>

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/AccountRecords.h"
#include "backend/local/LocalWorld.h"
#include "base/Records.h"
#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "engine/ui/UiInputField.h"
#include "framework/config/GameConfiguration.h"
#include "meta/clubs/chat/ChatTab.h"
#include "meta/clubs/ClubRows.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/clubs/page/JoinTab.h"
#include "meta/clubs/popups/PopupClubBadgeSelection.h"
#include "meta/clubs/popups/PopupClubInfo.h"
#include "meta/clubs/popups/PopupClubJoinRequest.h"
#include "meta/clubs/popups/PopupClubSearchFilter.h"
#include "meta/clubs/popups/PopupEditClub.h"
#include "meta/shop/PopupShop.h"
#include "player/AvatarsProvider.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/UserProgress.h"
#include "presentation/popups/MessagePopups.h"
#include "tests/meta/clubs/ClubScene.h"
#include "tutorial/FTUE_ExplainProfile.h"
#include "tutorial/FTUEManager.h"

using namespace Quorvel;

namespace {

// Somebody without a club, who has just come in to look for one or to found his own.
struct Newcomers : testing::Test, ClubScene {
  Newcomers() {
    // Without a club this brings up the invitation to join, whose button leads on to the club
    // window.
    PopupClubs::TryShow();
    Wait(1);
    Tap(Current<PopupJoinClub>()->GoToClubsButton().Object());
    Wait(2);
  }
  // Tapping gives the field the focus, and typing adds to what it already holds: \" Bea\" lands
  // behind the default message in the test of closed clubs.
  void Write(SceneObject* field, std::string_view text) {
    Tap(*field);
    Type(World, text);
  }
  // Looked up at each call, so the same helper finds the form of the create tab and later the one
  // for editing. It throws while neither is open.
  SceneObject& Form() { return Seen<UpdateClubBehaviour>(); }
  // Rows are collected anew at each call; after a search, call it again instead of using older
  // pointers.
  std::vector<JoinClubItem*> Offered() { return Seen<JoinTab>().AllBelow<JoinClubItem>(); }
};

TEST_F(Newcomers, JoinAClubFromItsOwnWindow) {
  const auto rows = Offered();
  // A row tells whether its club is open only by the word on its button: join for an open one,
  // request for a closed one.
  const auto open = std::ranges::find_if(rows, [](const JoinClubItem* row) {
    return TextOf(row->Object(), "joinButton/face/text") == Translate("club_join");
  });
  ASSERT_NE(open, rows.end());
  // Copied as text before the row is tapped, to be compared with the window that opens.
  const std::string name = TextOf((*open)->Object(), "nameText"),
                    members = TextOf((*open)->Object(), "membersText"),
                    level = TextOf((*open)->Object(), "requiredLevelText");
  TapAndWait((*open)->Object().Find("infoButton"));
  const SceneObject& about = *Seen<PopupClubInfo>().Find("panel/content");
  EXPECT_TRUE(Says(about, name));
  EXPECT_TRUE(Says(about, Translate("club_join")));
  EXPECT_EQ(TextOf(about, "members/value"), members);
  EXPECT_EQ(TextOf(about, "status/value"), Translate(PopupClubInfo::PublicClubLocTag));
  // The space in front keeps a longer number from passing: a row that ends in \" 17\" doesn't
  // match a level of 7.
  EXPECT_TRUE(level.ends_with(" " + TextOf(about, "level/value"))) << level;
  const SceneObject& buttons = *about.Find("buttons");
  for (const char* own : {"leaveButton", "editButton"})
    EXPECT_FALSE(buttons.Find(own)->IsActive()) << own << ": it isn't his";
  TapAndWait(buttons.Find("joinButton"));
  Wait(1);
  ASSERT_TRUE(Club().IsInClub());
  EXPECT_EQ(Club().ClubProfile()->clubData.clubName, name);
  EXPECT_TRUE(Current<PopupClubs>()) << "its window has closed";
  // Comparing the whole list also fails on a second report or on another club event.
  EXPECT_EQ(Reported, std::vector<std::string>{"ClubJoined"});
}

TEST_F(Newcomers, FindClubsByNameAndCountry) {
  const auto search = [this](const std::function<void(SceneObject & content)>& fill) {
    TapAndWait(Seen<JoinTab>().Find("searchButton"));
    SceneObject& content = *Seen<PopupClubSearchFilter>().Find("panel/content");
    fill(content);
    TapAndWait(content.Find("buttons/searchButton"));
    Wait(1);
  };
  // Taking the name from a row already offered means that the search has at least one club to
  // find.
  const std::string name = TextOf(Offered().back()->Object(), "nameText");
  search([&](SceneObject& content) { Write(content.Find("clubNameInputField"), name); });
  ASSERT_FALSE(Offered().empty());
  for (const JoinClubItem* row : Offered())
    EXPECT_TRUE(TextOf(row->Object(), "nameText").contains(name)) << name;

  search([&](SceneObject& content) {
    EXPECT_TRUE(Says(content, Translate(PopupClubSearchFilter::AllCountriesCode)));
    TapAndWait(content.Find("country"));
    const auto countries = PopupCountrySelection::GetCountries();
    // The first country that belongs to Africa. Its place in GetCountries is also its row in the
    // list, so the third country is list[2]; both have to keep the same order.
    const auto african = std::ranges::find(countries, ClubRegion::Africa,
                                           [](const auto& one) { return LocalWorld::RegionOf(one.Code); });
    const auto& list = *Seen<PopupCountrySelection>().GetBelow<RowList>();
    SceneObject& row = list[static_cast<std::size_t>(african - countries.begin())];
    EXPECT_TRUE(Says(row, african->Name));
    TapAndWait(&row);
    EXPECT_EQ(TextOf(content, "country/face/selectedCountryText"), african->Name);
  });
  ASSERT_FALSE(Offered().empty());
  TapAndWait(Offered().front()->Object().Find("infoButton"));
  // A club shows its region and not a country, so the chosen country is checked through the region
  // it belongs to. The enum's value is the index into the names.
  EXPECT_EQ(TextOf(Seen<PopupClubInfo>(), "panel/content/region/value"),
            RegionNames().at(static_cast<std::size_t>(ClubRegion::Africa)));
}

TEST_F(Newcomers, AskAClosedClubInTheirOwnWordsAndOnce) {
  const auto rows = Offered();
  const auto closed = std::ranges::find_if(rows, [](const JoinClubItem* row) {
    return TextOf(row->Object(), "joinButton/face/text") == Translate("club_request");
  });
  ASSERT_NE(closed, rows.end());
  const std::string name = TextOf((*closed)->Object(), "nameText");
  std::string asked, message, reported;
  // Takes the place of the servers' own answer and notes what was sent. The locals are captured by
  // reference, so they stay declared outside until the end of the test.
  Network::Current().Local().Offer("ClubsApiRequestInvite", [&](const Json& parameters, const auto&) {
    asked = parameters["clubId"].Text();
    message = parameters["message"].Text();
    return LocalBackend::Answer(ToJson(ClubInviteRequest{.requestId = "wish"}));
  });
  Analytics().ClubJoinRequestSent.Subscribe(nullptr, "Test", [&](const AnalyticsClubData& club, const auto&) {
    reported = club.ClubId().value_or("");
  });
  TapAndWait((*closed)->Object().Find("infoButton"));
  // Kept for later: this window stays open beneath the request, and the same button is checked
  // again at the end.
  SceneObject& join = *Seen<PopupClubInfo>().Find("panel/content/buttons/joinButton");
  TapAndWait(&join);
  EXPECT_TRUE(Reads(name));
  Write(Seen<PopupClubJoinRequest>().Find("panel/content/messageField"), " Bea");
  TapAndWait(Seen<PopupClubJoinRequest>().Find("panel/content/buttons/acceptButton"));
  // His own words follow the default message instead of replacing it.
  EXPECT_EQ(message, Translate(PopupClubJoinRequest::DefaultMessageLocTag) + " Bea");
  EXPECT_EQ(reported, asked);
  Current<PopupMessage>()->OnCloseButtonClicked();
  Wait(2);
  ASSERT_TRUE(Current<PopupClubInfo>());
  // The request is out, so the button that sent it no longer takes a tap.
  EXPECT_FALSE(join.Get<YieldButton>()->IsInteractable());
  std::string nameOfAsked;
  // The servers were sent an id, while the row showed a name. Looking the id up proves that the
  // request went to the club that was tapped.
  Lookups::Servers().GetPublicClubProfile(
      asked, {.OnResult = [&](const auto& club) { nameOfAsked = club.clubData.clubName; }});
  Wait(1);
  EXPECT_EQ(nameOfAsked, name);
}

TEST_F(Newcomers, LookOnlyForClubsWithAPlaceForTheirLevel) {
  SearchFilter asked;
  // An empty list is answer enough, as only the filter that was sent matters here.
  Network::Current().Local().Offer("ClubsApiSearchClubs", [&](const Json& parameters, const auto&) {
    asked = FromJson<SearchFilter>(parameters["searchFilter"]);
    return LocalBackend::Answer(Json::MakeList());
  });
  TapAndWait(Seen<JoinTab>().Find("searchButton"));
  SceneObject& content = *Seen<PopupClubSearchFilter>().Find("panel/content");
  Write(content.Find("requiredLevelInputField"), "41");
  // One tap switches it off, so the toggle has to start switched on.
  Tap(*content.Find("showFullClubsToggle"));
  TapAndWait(content.Find("buttons/searchButton"));
  // The filter takes the level as typed, 41, and not as an index; the form for founding a club
  // turns its level into an index instead.
  EXPECT_EQ(asked.levelRequired, 41);
  EXPECT_FALSE(asked.showFullClubs);
}

TEST_F(Newcomers, ReadThatNoClubHasSuchAName) {
  TapAndWait(Seen<JoinTab>().Find("searchButton"));
  Write(Seen<PopupClubSearchFilter>().Find("panel/content/clubNameInputField"), "Nobody's");
  TapAndWait(Seen<PopupClubSearchFilter>().Find("panel/content/buttons/searchButton"));
  Wait(1);
  // The earlier offers must go too, not only the message appear.
  EXPECT_TRUE(Offered().empty());
  EXPECT_TRUE(Reads(Translate("club_noClubsFound")));
}

TEST_F(Newcomers, FoundAClubThatStaysAsTheyHaveMadeIt) {
  const auto badges = AvatarsProvider::Current()->GetClubBadges();
  // Works on whichever form is open, for founding or for editing. Tapping a badge only marks it;
  // the change button takes it over.
  const auto chooseBadge = [&](std::size_t number) {
    TapAndWait(Form().Find("badgeButton"));
    Tap(Seen<PopupClubBadgeSelection>().AllBelow<BadgeSelectionItem>().at(number)->Object());
    TapAndWait(Seen<PopupClubBadgeSelection>().Find("panel/content/changeButton"));
  };
  TapAndWait(Page().Object().Find("tabs/create"));
  Write(Form().Find("clubNameInputField"), "Night owls");
  Write(Form().Find("descriptionInputField"), "One level a day");
  // One step to the right makes the club closed, and one step on the next line chooses South
  // America.
  Tap(*Form().Find("teamTypeInputBehaviour/fieldRightButton"));
  Tap(*Form().Find("regionInputBehaviour/fieldRightButton"));
  Write(Form().Find("requiredLevelInputField"), "7");
  chooseBadge(2);
  TapAndWait(Form().Find("acceptButton"));
  Wait(2);
  ASSERT_TRUE(Club().IsInClub());
  // The form takes level 7 and the club keeps index 6, as indices count from 0. Badge number 2 is
  // the third in the list.
  ClubData wanted{.clubName = "Night owls",
                  .clubBadgeId = badges.at(2).Id,
                  .clubMotto = "One level a day",
                  .clubIsPublic = false,
                  .clubMinLevelIndex = 6,
                  .clubRegion = ClubRegion::SouthAmerica};
  // Read anew at each call and compared as JSON text, so a field that changes by mistake shows up
  // as well.
  const auto club = [] { return ToJson(Club().ClubProfile()->clubData).Write(); };
  EXPECT_EQ(club(), ToJson(wanted).Write());

  TapAndWait(Seen<ChatTab>().Find("myClubItem/infoButton"));
  EXPECT_TRUE(Reads("One level a day"));
  // Starts from the club's info window, which therefore has to be open before the first change and
  // again after each one is saved.
  const auto change = [&](const std::function<void()>& edit) {
    TapAndWait(Seen<PopupClubInfo>().Find("panel/content/buttons/editButton"));
    edit();
    TapAndWait(Form().Find("acceptButton"));
    Wait(1);
  };
  // There are two types, so another step to the right leads back to the open club.
  change([&] { Tap(*Form().Find("teamTypeInputBehaviour/fieldRightButton")); });
  wanted.clubIsPublic = true;
  EXPECT_EQ(club(), ToJson(wanted).Write()) << "he has changed nothing else";
  // Changing only the badge also shows that the form starts from the saved type; otherwise the
  // club could close again.
  change([&] { chooseBadge(4); });
  wanted.clubBadgeId = badges.at(4).Id;
  EXPECT_EQ(club(), ToJson(wanted).Write()) << "it stays open";
}

TEST_F(Newcomers, AreInTheClubThatLetsThemInWhileTheyAreAway) {
  const auto rows = Offered();
  const auto closed = std::ranges::find_if(rows, [](const JoinClubItem* row) {
    return TextOf(row->Object(), "joinButton/face/text") == Translate("club_request");
  });
  ASSERT_NE(closed, rows.end());
  TapAndWait((*closed)->Object().Find("joinButton"));
  TapAndWait(Seen<PopupClubJoinRequest>().Find("panel/content/buttons/acceptButton"));
  Current<PopupMessage>()->OnCloseButtonClicked();
  Wait(1);
  // A copy of the played lessons, so it has to be set again after the change. Without this lesson
  // in it, the lesson is free to run once he is in the club.
  auto lessons = Lookups::Progress().PlayedFTUEs();
  lessons.erase("FTUE_ExplainProfile");
  Lookups::Progress().SetPlayedFTUEs(lessons);
  // Six minutes pass on the stopped clock, time for the local servers to let him in. He learns of
  // it only from the configuration asked for next.
  Now += 6 * 60'000;
  Lookups::Config().ConfigLoader().TryToGetConfiguration();  // as when he comes back
  Wait(1);
  EXPECT_TRUE(Club().IsInClub());
  EXPECT_EQ(Page().CurrentTabType(), TabType::Chat);
  EXPECT_TRUE(dynamic_cast<FTUE_ExplainProfile*>(FTUEManager::Running())) << "others shall know his name";
}

TEST_F(Newcomers, StayInTheClubThatTheyFoundWhileAnOlderConfigurationIsOnItsWay) {
  std::function<void()> come;
  Network::Current().Local().Disturb("GetConfiguration", [&](const auto& answer, const auto& reply) {
    // Both are copied, so the answer can be delivered after the handler has returned. It was made
    // before the club existed and so knows of none.
    come = [answer, reply] { reply(answer); };
  });
  Lookups::Config().ConfigLoader().TryToGetConfiguration();
  Wait(1);
  // The request has to be out before the club is founded, or the configuration wouldn't be the
  // older one.
  ASSERT_TRUE(come);
  TapAndWait(Page().Object().Find("tabs/create"));
  Write(Form().Find("clubNameInputField"), "Night owls");
  TapAndWait(Form().Find("acceptButton"));
  Wait(2);
  ASSERT_TRUE(Club().IsInClub());
  // Now the old configuration arrives. It must not take away the club that is newer than itself.
  come();
  Wait(1);
  EXPECT_TRUE(Club().IsInClub());
  EXPECT_EQ(Page().CurrentTabType(), TabType::Chat);
}

TEST_F(Newcomers, ReadThatAClubCantHaveThatName) {
  TapAndWait(Page().Object().Find("tabs/create"));
  Write(Form().Find("clubNameInputField"), "Night owls");
  // Set up before the form is sent, as the name is refused only then and not while he types.
  RefuseWords();
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  TapAndWait(Form().Find("acceptButton"));
  Wait(1);
  EXPECT_TRUE(Reads(Translate("lambdaError925")));
  EXPECT_FALSE(Club().IsInClub());
  // A club that was refused costs nothing.
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), gold);
}

TEST_F(Newcomers, AreLedToTheShopForTheGoldThatAClubCosts) {
  const int costs = Lookups::Configuration()->userInterface.club.createClubCosts;
  // One gold short, the smallest gap that has to lead to the shop.
  Lookups::Wallet()[GoodTypes::Gold].SetValue(costs - 1);
  TapAndWait(Page().Object().Find("tabs/create"));
  Write(Form().Find("clubNameInputField"), "Night owls");
  // The button still shows the full price and the usual word; being short of gold shows only after
  // the tap.
  EXPECT_EQ(TextOf(Form(), "buttonCostText"), Extension::AsGoldCoinString(costs));
  EXPECT_EQ(TextOf(Form(), "acceptButton/face/text"), Translate(UpdateClubBehaviour::CreateLocTag));
  TapAndWait(Form().Find("acceptButton"));
  EXPECT_TRUE(Current<PopupShop>());
  EXPECT_FALSE(Club().IsInClub());
}

}  // namespace
