#include <gtest/gtest.h>

#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "engine/text/RichText.h"
#include "engine/ui/UiInputField.h"
#include "framework/config/GameConfiguration.h"
#include "meta/clubs/chat/ChatRows.h"
#include "meta/clubs/chat/ChatTab.h"
#include "meta/clubs/chat/DeedRows.h"
#include "meta/clubs/ClubCalls.h"
#include "meta/clubs/ClubRows.h"
#include "meta/clubs/page/FriendsTab.h"
#include "meta/clubs/page/MemberRows.h"
#include "meta/clubs/page/MyClubTab.h"
#include "meta/clubs/page/RankingTab.h"
#include "meta/clubs/popups/PopupClubInfo.h"
#include "meta/clubs/popups/PopupClubSearchFilter.h"
#include "meta/players/UserItem.h"
#include "meta/rewards/PopupChestReceivedGoods.h"
#include "player/ProfileSettings.h"
#include "player/UserSettings.h"
#include "presentation/popups/MessagePopups.h"
#include "tests/backend/LoginFakes.h"
#include "tests/meta/clubs/ClubScene.h"

using namespace Quorvel;

namespace {

// What somebody does in his club whom it has taken in today.
struct ClubMembers : testing::Test, ClubScene {
  ClubMembers() { JoinAny(); }
  void Enter() {
    PopupClubs::TryShow();
    Wait(2);
  }
  // The club as it is when the first one of them is there, without the talk that would hide it.
  template <class T>
  PrivateClubProfile WaitForOne(std::vector<T> PrivateClubProfile::* kind) {
    for (int hour = 0; hour < 480 && (Club().ClubProfile().get()->*kind).empty(); hour += 8) {
      Now += 8 * Hour;
      RefreshOwnClub();
      Wait(0.2);
    }
    PrivateClubProfile club = *Club().ClubProfile();
    EXPECT_FALSE((club.*kind).empty());
    (club.*kind).resize(1);
    club.chatMessages.clear();
    return club;
  }
};

TEST_F(ClubMembers, AskForFreePlaysOnceInAFewHours) {
  Enter();
  SceneObject& ask = *Seen<ChatTab>().Find("requestFreePlayButton");
  const auto count = [this] { return Seen<ChatTab>().AllBelow<DonationRequestItem>().size(); };
  const std::size_t before = count();
  Setting<int>& freePlays = Lookups::Wallet()[GoodTypes::FreePlay];
  const int most = Lookups::Configuration()->userInterface.club.requestFreePlaysMaximum;
  EXPECT_TRUE(Says(ask, Translate("chat_freeplay_request")));
  freePlays.SetValue(most);
  TapAndWait(&ask);
  ASSERT_TRUE(Current<PopupError>()) << "he has enough";
  EXPECT_TRUE(Reads(Extension::FormatWith(Translate("chat_freeplay_limit_message"), most - 1)));
  Current<PopupError>()->OnCloseButtonClicked();
  Wait(1);
  EXPECT_EQ(count(), before);

  freePlays.SetValue(0);
  TapAndWait(&ask);
  EXPECT_EQ(count(), before + 1) << "he sees his own";
  const auto* own = Seen<ChatTab>().AllBelow<DonationRequestItem>().back();
  EXPECT_FALSE(own->Object().Find("bubble/helpButton")->IsActive());
  EXPECT_EQ(Reported, std::vector<std::string>{"DonationRequested"});
  EXPECT_FALSE(ask.Get<YieldButton>()->IsInteractable());
  Now += ClubDonationRequest::RequestCooldown;
  Wait(1);
  EXPECT_TRUE(ask.Get<YieldButton>()->IsInteractable());
}

TEST_F(ClubMembers, HelpOnceWhoeverAsks) {
  PrivateClubProfile club;
  for (int hour = 0; hour < 48 && club.donationRequests.empty(); ++hour) {  // somebody does every few hours
    Now += Hour;
    RefreshOwnClub();
    Wait(0.2);
    club = *Club().ClubProfile();
    std::erase_if(club.donationRequests, [](const ClubDonationRequest& request) {
      return std::ssize(request.contributions) >= request.maxContributions || request.expired;
    });
  }
  ASSERT_FALSE(club.donationRequests.empty());
  club.donationRequests.resize(1);
  club.chatMessages.clear();  // they would hide it
  ClubDonationRequest& request = club.donationRequests.front();
  request.contributions.push_back(Lookups::Configuration()->myLinkedCognitoId);
  Tell(club);
  Enter();
  const SceneObject& row = Seen<DonationRequestItem>();
  SceneObject& help = *row.Find("bubble/helpButton");
  EXPECT_FALSE(help.Get<YieldButton>()->IsInteractable()) << "it names him already";
  request.contributions.pop_back();
  Now += ChatTab::PollInterval;
  Wait(1);
  EXPECT_EQ(TextOf(row, "bubble/objectInfoText"), Translate("donationrequest_item_other"));
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  TapAndWait(&help);
  Wait(1);
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold) - gold,
            Lookups::Configuration()->userInterface.club.requestFreePlaysHelpGold);
  EXPECT_EQ(TextOf(row, "bubble/bar/donationText"),
            fmt::format("{}/{}", request.contributions.size() + 1, request.maxContributions));
  EXPECT_FALSE(help.Get<YieldButton>()->IsInteractable());
}

TEST_F(ClubMembers, TalkInFriendlyWords) {
  Lookups::Settings().Profile.UserName.SetValue(std::string("Ann"));
  Enter();
  auto& field = *Seen<ChatTab>().Find("chatInputField")->Get<UiInputField>();
  const auto say = [&](std::string_view words) {
    Tap(field.Object());
    Type(World, words);
    PressKey(World, "Return");
    Wait(2);
    return Seen<ChatTab>().AllBelow<UserChatMessageItem>();
  };
  const auto messages = say("Good evening");
  ASSERT_FALSE(messages.empty());
  EXPECT_EQ(TextOf(messages.back()->Object(), "bubble/messageText"), "Good evening");
  EXPECT_EQ(TextOf(messages.back()->Object(), "bubble/nameText"), "Ann");

  RefuseWords();
  EXPECT_EQ(say("Go away").size(), messages.size());
  EXPECT_TRUE(Reads(Translate("lambdaError925")));
  EXPECT_EQ(field.Text(), "Go away") << "he may say it otherwise";
}

TEST_F(ClubMembers, ReadThePinnedMessageAndCantChangeIt) {
  PrivateClubProfile club = *Club().ClubProfile();
  club.pinnedMessage = "Be nice";
  Tell(club);
  Enter();
  auto& field = *Seen<ChatTab>().Find("board/pinned/field")->Get<UiInputField>();
  TapAnyway(field.Object());
  Type(World, "r");
  EXPECT_TRUE(field.Object().IsActive());
  EXPECT_EQ(field.Text(), "Be nice");
}

TEST_F(ClubMembers, OpenAGiftForTheClub) {
  const PrivateClubProfile club = WaitForOne(&PrivateClubProfile::giftBoxes);
  Tell(club);
  Enter();
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  EXPECT_TRUE(TextOf(Seen<GiftBoxItem>(), "bubble/bodyText")
                  .contains(WithoutTags(Club().GetUserName(club.giftBoxes.front().gifter))));
  SceneObject& open = *Seen<GiftBoxItem>().Find("bubble/claimButton");
  TapAndWait(&open);
  Wait(1);
  EXPECT_FALSE(open.ActiveSelf()) << "it is empty now";
  EXPECT_GT(Lookups::Wallet().CountOf(GoodTypes::Gold), gold);
  EXPECT_TRUE(Current<PopupChestReceivedGoods>());
}

TEST_F(ClubMembers, ThankTheBestOfTheWeekOnceAndNeverThemselves) {
  PrivateClubProfile club = WaitForOne(&PrivateClubProfile::weeklyStats);
  const auto best = std::ranges::find_if(club.clubMembers, [](const auto& one) { return !one.IsMine(); });
  ClubWeeklyStats& week = club.weeklyStats.front();
  week.expired = false;
  week.topPlayer.emplace().id = best->userId;
  week.topDonator.emplace().id = Lookups::Configuration()->myLinkedCognitoId;
  Tell(club);
  Enter();
  const SceneObject& cards = Seen<WeeklyStatsItem>();
  for (const char* card : {"topPlayer", "topDonator"})
    EXPECT_EQ(TextOf(*cards.Find(card), "titleText"), Translate(fmt::format("chat_weeklyStats_{}", card)));
  EXPECT_EQ(TextOf(cards, "topPlayer/nameText"), best->GetEscapedName());
  EXPECT_FALSE(cards.Find("topDonator/rewardTopUserButton")->IsActive());
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  SceneObject& thank = *cards.Find("topPlayer/rewardTopUserButton");
  TapAndWait(&thank);
  Wait(1);
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold) - gold,
            Lookups::Configuration()->userInterface.club.contributeToWeeklyStat);
  EXPECT_FALSE(thank.Get<YieldButton>()->IsInteractable());
}

TEST_F(ClubMembers, SeeWhoHelpsAndHowTheyStandAmongAllPlayers) {
  Enter();
  TapAndWait(Page().Object().Find("tabs/myClub"));
  EXPECT_FALSE(Seen<MyClubTab>().Find("showInviteRequestsToggle")->IsActive()) << "leaders answer them";
  const auto order = [this] {
    return TextOf(Seen<MyClubTab>().AllBelow<ClubMemberItem>().front()->Object(), "sortingTerm");
  };
  for (const char* term : {"club_score", "club_sort_score7days", "club_sort_helps7days"}) {
    EXPECT_TRUE(order().starts_with(Translate(term) + ": ")) << order();
    TapAndWait(Seen<MyClubTab>().Find("sortByButton"));
  }

  TapAndWait(Page().Object().Find("tabs/ranking"));
  for (const auto& [choice, list] : {std::pair("types/playersToggle", "lists/playersView"),
                                     {"zones/localToggle", "lists/localPlayersView"},
                                     {"zones/globalToggle", "lists/playersView"}}) {
    TapAndWait(Seen<RankingTab>().Find(choice));
    const auto players = Seen<RankingTab>().Find(list)->AllBelow<RankingUserItem>();
    EXPECT_GT(players.size(), 1u) << choice;
    EXPECT_TRUE(std::ranges::any_of(players, &UserItem::IsMine)) << choice;
  }
  TapAndWait(Seen<RankingTab>().Find("types/clubsToggle"));
  EXPECT_TRUE(Seen<ClubItem>().IsBelow(*Seen<RankingTab>().Find("lists")));
  EXPECT_TRUE(Says(Seen<RankingTab>(), Club().ClubProfile()->clubData.clubName));
}

TEST_F(ClubMembers, FindOtherClubsButReadThatTheyCantJoinASecondOne) {
  Enter();
  TapAndWait(Page().Object().Find("tabs/ranking"));
  EXPECT_GT(Seen<RankingTab>().AllBelow<ClubItem>().size(), 1u);
  TapAndWait(Seen<RankingTab>().Find("searchButton"));
  Tap(*Seen<PopupClubSearchFilter>().Find("panel/content/requiredLevelInputField"));
  Type(World, "5");
  TapAndWait(Seen<PopupClubSearchFilter>().Find("panel/content/buttons/searchButton"));
  Wait(1);
  TapAndWait(Seen<ClubItem>().Find("infoButton"));
  TapAndWait(Seen<PopupClubInfo>().Find("panel/content/buttons/joinButton"));
  EXPECT_TRUE(Reads(Translate(ClubSettings::ClubJoinAlreadyOnClub)));
}

TEST_F(ClubMembers, LeaveTheirClubOnlyAfterAYesAndNeverChangeIt) {
  Enter();
  TapAndWait(Seen<ChatTab>().Find("myClubItem/infoButton"));
  const SceneObject& buttons = *Seen<PopupClubInfo>().Find("panel/content/buttons");
  for (const char* other : {"joinButton", "editButton"})
    EXPECT_FALSE(buttons.Find(other)->IsActive()) << other;
  const auto offersTab = [](const char* name) { return Page().Object().Find(name)->IsActive(); };
  for (const bool isYes : {false, true}) {
    TapAndWait(buttons.Find("leaveButton"));
    EXPECT_TRUE(Reads(Translate("pu_club_leavingMessage")));
    TapAndWait(Seen<PopupYesNo>().Find("panel/content/buttons")->Find(isYes ? "yesButton" : "noButton"));
    Wait(1);
    EXPECT_EQ(Club().IsInClub(), !isYes);
    EXPECT_EQ(offersTab("tabs/chat"), !isYes);
    EXPECT_EQ(offersTab("tabs/create"), isYes);
  }
}

TEST_F(ClubMembers, HearOnceOfAChapterOfTheDiceBoard) {
  auto& texts = World.System<LocalizationManager>();
  Json words;
  words.Set("club_msg_boardgame_chapterComplete").Set(texts.CurrentLanguage(), "Chapter {1} is done");
  texts.AddSource({{}, words});
  Lookups::Progress().ReadyForBoardMessages.SetValue(true);
  Club().SaveBoardGameMessageData("", ClubSystemChatMessageType::completeChapter, "pond", 1);
  Enter();
  const auto count = [this] {
    return std::ranges::count(Seen<ChatTab>().AllBelow<Label>(), "Chapter 2 is done", &Label::Text);
  };
  for (int poll = 0; poll < 3; ++poll) {
    Now += ChatTab::PollInterval;
    Wait(1);
  }
  EXPECT_EQ(count(), 1);
}

TEST_F(ClubMembers, FindTheirFriendsOnceTheyAreConnected) {
  SocialNetwork network;
  Network::Current().Local().Offer("GetFriendsProgress", [](const Json&, const auto&) {
    return LocalBackend::Answer(
        *Json::Parse(R"([{ "userId": "b", "levelIndex": 12, "facebook": { "id": "8" } }])"));
  });
  Enter();
  TapAndWait(Page().Object().Find("tabs/friends"));
  SceneObject& connect = *Seen<FriendsTab>().Find("connectButton");
  EXPECT_EQ(TextOf(connect, "face/text"), Translate("club_friends_connect"));
  TapAndWait(&connect);
  ASSERT_TRUE(network.Login);
  network.Token = FacebookToken{"7", "token"};
  network.Answer.ResultDictionary =
      *Json::Parse(R"({ "first_name": "Bea", "friends": { "data": [{ "id": "8" }] } })");
  network.Login(FacebookLoginResult{.AccessToken = network.Token});
  Wait(1);
  EXPECT_FALSE(connect.IsActive());
  const auto rows = Seen<FriendsTab>().AllBelow<FacebookFriendItem>();
  EXPECT_TRUE(
      std::ranges::any_of(rows, [](const auto* row) { return TextOf(row->Object(), "nameText") == "Bea"; }));
}

}  // namespace
