/*
 * Checks that club deeds and club news stay right when answers are lost, late, refused or cut off.
 * Servers keeps the test's own idea of the club: a deed is counted there, and TellNews hands that
 * club to the game as its next profile. The fixture runs the deeds through Try, which decides
 * separately whether the servers count a deed and what becomes of the answer. Gold is then
 * compared with its amount before the deed, to see that it is paid once or not at all.
 */
#include <gtest/gtest.h>

#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "base/Records.h"
#include "core/types/ErrorCodes.h"
#include "framework/config/GameConfiguration.h"
#include "meta/clubs/ClubCalls.h"
#include "meta/clubs/ClubDeeds.h"
#include "meta/inbox/InboxHelper.h"
#include "meta/rewards/PopupChestReceivedGoods.h"
#include "player/device/ScreenObserver.h"
#include "player/EncryptedJsonFileStorage.h"
#include "player/UserDataBehaviour.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/AnyClub.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/StoppedClock.h"

using namespace Quorvel;

namespace {

constexpr int giftGold = 2000;

const std::string& Me() { return Lookups::Configuration()->myLinkedCognitoId; }
int Gold() { return Lookups::Wallet().CountOf(GoodTypes::Gold); }

// Servers that the test plays itself: what they know of the club, and what becomes of their answers.
struct Servers {
  PrivateClubProfile Club;

  // The player is in a club by now. Somebody asks for help there, somebody has won, somebody has bought a
  // gift.
  void Begin(int number) {
    // A copy, so that changes here reach the game only when TellNews sends them. The club needs a
    // member besides the player, as the search below is dereferenced without a check.
    Club = *Lookups::Club().ClubProfile();
    const std::string other = std::ranges::find_if(Club.clubMembers, [](const auto& member) {
                                return member.userId != Me();
                              })->userId;
    const std::int64_t now = Clock::UtcNow();
    // The number goes into the ids of request, week and gift, so each round has deeds that the
    // game hasn't met before. Beginning again with the same number gives the same ids.
    Club.donationRequests = {{.requestId = fmt::format("request {}", number),
                              .cognitoId = other,
                              .requestTimestamp = now,
                              .maxContributions = 5}};
    ClubWeeklyStats stats{.messageId = fmt::format("week {}", number), .timestamp = now};
    stats.topPlayer.emplace().id = stats.topDonator.emplace().id = other;
    Club.weeklyStats = {stats};
    GiftBox box{.timestamp = now, .id = fmt::format("gift {}", number)};
    box.bundle = std::make_shared<Bundle>();
    box.bundle->goods = {{GoodTypes::Gold, giftGold}};
    box.gifter.id = other;
    // A day in milliseconds, so the gift doesn't run out during a test.
    box.availableUntilTimestamp = now + 86'400'000;
    // False means allowed but not claimed yet; counting the deed turns it to true.
    box.allowedClaimers[Me()] = false;
    Club.giftBoxes = {box};
  }

  static LocalBackend& Local() { return Network::Current().Local(); }
  static WebAnswer Answered(const Json& answer) { return {.Status = 200, .Body = answer.Write()}; }
  void TellNews() {
    // The club is written out when the request arrives, so it includes what has been counted up to
    // then.
    Local().Disturb("ClubsApiGetPrivateClubProfile", [this](const auto&, const auto& reply) {
      reply(Answered(LocalBackend::Answer(ToJson(Club))));
    });
    RefreshOwnClub();
    MenuScene::Wait(0.5);
  }
};

// The three deeds that count once, each with what the servers write down and answer.
struct Deed {
  const char* Function;
  int Gold;
  ErrorCodes Already;
  std::function<void(const PrivateClubProfile&, const ClubDeeds::OnEnd&)> Do;
  std::function<void(PrivateClubProfile&)> Count;
  std::function<Json(const PrivateClubProfile&)> Answer;
};

struct ClubServers : testing::Test, StoppedClock, MenuScene {
  ClubServers() : StoppedClock(2900 * 7 * Day + 4 * Day + 20 * Hour) {
    Open(40, 50'000);
    Lookups::UserData().SyncWithServer();  // as the title does
    JoinAnyClub();
    Wait(2);
    const auto& club = Lookups::Configuration()->userInterface.club;
    const auto nothing = [](const PrivateClubProfile&) { return Json::MakeObject(); };
    // A constexpr value can be used in the lambda below without a capture. Thanks go to the top
    // player, so the count below adds to that entry and not to the top donator's.
    constexpr auto whom = ClubWeeklyStatsUserType::topPlayer;
    // Gift boxes have to stay last, because the test of the shown gift takes Deeds.back().
    Deeds = {{"ClubsApiHandleDonationRequest", club.requestFreePlaysHelpGold,
              ErrorCodes::alreadyContributedToDonation,
              [](const auto& of, const auto& onEnd) { ClubDeeds::Help(of.donationRequests[0], onEnd); },
              [](auto& of) { of.donationRequests[0].contributions.push_back(Me()); }, nothing},
             {"ClubsApiHandleWeeklyContribution", club.contributeToWeeklyStat,
              ErrorCodes::alreadyContributedToWeeklyStat,
              [](const auto& of, const auto& onEnd) { ClubDeeds::Thank(of.weeklyStats[0], whom, onEnd); },
              [](auto& of) { of.weeklyStats[0].topPlayer->contributors.push_back(Me()); }, nothing},
             {"ClubsApiClaimGiftBox", giftGold, ErrorCodes::giftBoxAlreadyClaimed,
              [](const auto& of, const auto& onEnd) { ClubDeeds::OpenGift(of.giftBoxes[0], onEnd); },
              [](auto& of) { of.giftBoxes[0].allowedClaimers[Me()] = true; },
              [](const auto& of) { return ToJson(of.giftBoxes[0]); }}};
  }

  // The servers count it, if they hear of it at all; then `answer` decides.
  void Try(const Deed& deed, bool counts, LocalBackend::Disturbance answer) {
    // counts and answer are copied, since they are parameters and end with Try, while the reply
    // may be asked for later. The deed is an entry of Deeds and lives as long as the fixture.
    Servers::Local().Disturb(deed.Function, [&, counts, answer](const auto&, const auto& reply) {
      // Counted before the answer is decided, so a lost answer can still leave the deed done on
      // the servers.
      if (counts) deed.Count(Online.Club);
      answer(Servers::Answered(LocalBackend::Answer(deed.Answer(Online.Club))), reply);
    });
    deed.Do(Online.Club, [this](bool) { ++Ends; });
    Wait(0.5);
  }
  void ClosePopups() {
    // Closing one popup can bring up the next, hence the loop; its limit of nine keeps a popup
    // that won't close from hanging the test.
    for (int i = 0; i < 9 && PopupManager::Instance().GetCurrentPopup(); ++i) {
      PopupManager::Instance().GetCurrentPopup()->OnCloseButtonClicked();
      Wait(1);
    }
  }

  ~ClubServers() override {
    // Lost and refused answers leave these two kinds of complaint, which are expected here.
    // Another line fails the test, even if its own checks have passed.
    for (const std::string& line : Heard.TakeAll())
      EXPECT_TRUE(line.contains("LambdaHandledError") || line.contains("HttpError")) << line;
  }

  Complaints Heard;
  std::vector<Deed> Deeds;
  Servers Online;
  int Ends = 0;
};

void Lose(const WebAnswer&, const WebInProcess::Reply& reply) { reply({.Error = "the connection broke"}); }

}  // namespace

TEST_F(ClubServers, ADeedIsPaidOnceWhateverBecomesOfTheAnswer) {
  int number = 0;
  for (const Deed& deed : Deeds) {
    const auto begin = [&] {
      ClosePopups();
      Online.Begin(++number);
      Online.TellNews();
      return Gold();
    };
    const auto refuse = [&](const WebAnswer&, const auto& reply) {
      reply(Servers::Answered(LocalBackend::Refuse(deed.Already, "ClubError", "Once is enough.")));
    };
    // Servers count the deed but the answer is lost: nothing is paid at once, the news pay, and
    // the second news don't pay again. For a gift that is 2000 gold, not 4000.
    int before = begin();
    Try(deed, true, Lose);
    EXPECT_EQ(Gold(), before) << deed.Function;
    for (int i = 0; i < 2; ++i) Online.TellNews();
    EXPECT_EQ(Gold(), before + deed.Gold) << deed.Function << ", lost: the news pay";

    // The answer is held back while the news already show the deed as counted. Paying then would
    // pay twice once the answer comes, so the gold has to wait for it.
    before = begin();
    WebInProcess::Reply reply;
    WebAnswer late;
    Try(deed, true, [&](const WebAnswer& answer, const auto& to) { late = answer, reply = to; });
    Online.TellNews();
    EXPECT_EQ(Gold(), before) << deed.Function << ", later than the news: it can still come";
    reply(late);
    Wait(0.5);
    for (int i = 0; i < 2; ++i) Online.TellNews();
    EXPECT_EQ(Gold(), before + deed.Gold) << deed.Function << ", later than the news";

    before = begin();
    Try(deed, true, Lose);
    // Between the lost try and the next one comes a try that never leaves the device. It must not
    // make the game forget that the first may have been counted.
    DataFramework::Instance()->AwsLambda().HasFinishedGetConfiguration = false;  // refuses without asking
    deed.Do(Online.Club, [](bool) {});
    DataFramework::Instance()->AwsLambda().HasFinishedGetConfiguration = true;
    // Not counted again, as the first try already was. The refusal confirms that the deed is done,
    // and the gold still comes once.
    Try(deed, false, refuse);
    Online.TellNews();
    EXPECT_EQ(Gold(), before + deed.Gold) << deed.Function << ", lost and tried again";

    // Here the request never counted, so news without the deed pay nothing. The game must go on
    // remembering it, since the servers may count it afterwards.
    before = begin();
    Try(deed, false, Lose);
    Online.TellNews();
    EXPECT_EQ(Gold(), before) << deed.Function << ", not done yet";
    deed.Count(Online.Club);
    Online.TellNews();
    EXPECT_EQ(Gold(), before + deed.Gold) << deed.Function << ", done after its answer was given up";

    // Refused at the first try, with no lost one before it: the deed wasn't done from here, so the
    // news must not pay for it.
    before = begin();
    Try(deed, true, refuse);
    Online.TellNews();
    EXPECT_EQ(Gold(), before) << deed.Function << ", done on another device, which has paid";
  }
  // Six calls of Try for each deed, one in each round and two in the third, make 18 for three
  // deeds. The direct call of Do has its own empty callback and isn't counted.
  EXPECT_EQ(Ends, 6 * std::ssize(Deeds)) << "the rows hear of each";
}

TEST_F(ClubServers, AGiftThatTheNewsPayIsShownWhenNothingElseIs) {
  DataFramework::Instance()->ScreenObserver().SetCurrentSceneName("Menu");
  DataFramework::Instance()->InboxHelper().ReturnToMainMenuAfterGame();
  Online.Begin(1);
  Try(Deeds.back(), true, Lose);
  Wait(1);
  PopupManager& popups = PopupManager::Instance();
  ASSERT_TRUE(popups.GetPopup<PopupError>());
  Online.TellNews();
  Wait(1);
  // The error about the lost answer is still open, so the goods have to wait until it is closed.
  EXPECT_FALSE(popups.IsPopupOpen<PopupChestReceivedGoods>());
  popups.GetCurrentPopup()->OnCloseButtonClicked();
  Wait(2);
  EXPECT_TRUE(popups.IsPopupOpen<PopupChestReceivedGoods>());
}

// The device loses power while the servers answer.
TEST(ClubDeeds, ThatTheEndOfTheGameCutsOffArePaidInTheNextOne) {
  // The first game saves in one folder, the second starts from the other, which gets only what had
  // been saved when the servers heard of the deed.
  const std::filesystem::path folder = GameServices::NewFolder(), left = GameServices::NewFolder();
  Servers servers;
  const auto join = [&] {
    Lookups::UserData().SyncWithServer();
    JoinAnyClub();
    MenuScene::Wait(2);
    servers.Begin(1);
    return Gold();
  };
  {
    GameServices game(folder);
    game.Start();
    join();
    // Never replies, so the first game ends without an answer. The copy keeps the save's path
    // relative to its folder, where the second game looks for it.
    Servers::Local().Disturb("ClubsApiClaimGiftBox", [&](const auto&, const auto&) {
      const std::filesystem::path save = EncryptedJsonFileStorage::FilePath(),
                                  copy = left / std::filesystem::relative(save, folder);
      std::filesystem::create_directories(copy.parent_path());
      std::filesystem::copy_file(save, copy);
    });
    ClubDeeds::OpenGift(servers.Club.giftBoxes[0], [](bool) {});
    MenuScene::Wait(0.5);
  }
  GameServices game(left);
  game.Start();
  // Joining begins with number 1 again, so the gift has the id that the save remembers. The gold
  // is taken before the news can pay.
  const int before = join();
  servers.Club.giftBoxes[0].allowedClaimers[Me()] = true;
  for (int i = 0; i < 2; ++i) servers.TellNews();
  EXPECT_EQ(Gold(), before + giftGold);
}

TEST_F(ClubServers, WhoIsThrownOutHasNoClubWhereverHeIs) {
  ASSERT_TRUE(Lookups::Club().IsInClub());
  const auto refuse = [](const auto&, const auto& reply) {
    reply(Servers::Answered(LocalBackend::Refuse(ErrorCodes::permissionDenied, "ClubError", "Who are you?")));
  };
  Servers::Local().Disturb("ClubsApiGetPrivateClubProfile", refuse, 99);
  // Twenty seconds pass at once on the stopped clock; nobody opens a club window or asks for the
  // profile.
  Now += 20'000;
  Wait(1);
  EXPECT_FALSE(Lookups::Club().IsInClub()) << "the map asks by itself";
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
}

TEST_F(ClubServers, ALateAnswerDoesNotUndoWhatTheLeaderHasJustDone) {
  Online.Begin(1);
  // Written out before the member is removed, so this answer still has him.
  const Json before = LocalBackend::Answer(ToJson(Online.Club));
  WebInProcess::Reply late;
  Servers::Local().Disturb("ClubsApiGetPrivateClubProfile",
                           [&](const auto&, const auto& reply) { late = reply; });
  int answers = 0;
  Lookups::Club().FetchClub({.OnResult = [&](const auto&) { ++answers; }});
  Wait(0.1);
  // Empty until the request has reached the servers; without this check the order that the test
  // needs wouldn't be certain.
  ASSERT_TRUE(late);
  const std::string gone = Online.Club.donationRequests[0].cognitoId;
  std::erase_if(Online.Club.clubMembers, [&](const auto& member) { return member.userId == gone; });
  // The game gets its own copy, so the score set on Online.Club below can't reach it except
  // through an answer.
  Lookups::Club().HandleNewUsersClub(std::make_shared<PrivateClubProfile>(Online.Club));  // thrown out
  // Has to be in place before the old answer is delivered, because that delivery makes the game
  // ask again.
  Servers::Local().Disturb("ClubsApiGetPrivateClubProfile", [this](const auto&, const auto& reply) {
    Online.Club.clubScore = 77;
    reply(Servers::Answered(LocalBackend::Answer(ToJson(Online.Club))));
  });
  late(Servers::Answered(before));
  // Short enough to look between the old answer and the new one: the member must not come back
  // even for that moment.
  Wait(0.02);
  EXPECT_FALSE(Lookups::Club().FindMember(gone));
  Wait(0.1);
  EXPECT_FALSE(Lookups::Club().FindMember(gone));
  EXPECT_EQ(Lookups::Club().ClubProfile()->clubScore, 77) << "asked anew";
  // Two requests were made, but whoever asked hears of the result once.
  EXPECT_EQ(answers, 1);
}
