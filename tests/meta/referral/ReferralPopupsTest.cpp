#include <gtest/gtest.h>

#include <thread>

#include "backend/ComposedErrorCode.h"
#include "backend/DeploymentSettings.h"
#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "base/Records.h"
#include "core/extension/DateTimeExtension.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Sharing.h"
#include "meta/inbox/InboxHelper.h"
#include "meta/referral/PopupReferralSystem.h"
#include "meta/referral/PopupReferred.h"
#include "meta/referral/ReferralMenuButton.h"
#include "meta/rewards/PopupGold.h"
#include "meta/shop/PopupShop.h"
#include "player/device/ScreenObserver.h"
#include "player/UserDataBehaviour.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "tests/backend/LoginFakes.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/Says.h"
#include "ui/map/MapsPage.h"
#include "ui/topbar/TopBar.h"

using namespace Quorvel;

namespace {

TEST(ReferralLinks, ALinkSaysWhoInvitesAndHowItWasSent) {
  const Engine world(AssetFolders());
  const auto parts = ReferralLinks::Read(ReferralLinks::LongLink("A&B C", ShareType::WhatsApp));
  EXPECT_EQ(parts.at("share_type"), "1");
  EXPECT_TRUE(parts.contains("referrer"));
  EXPECT_TRUE(ReferralLinks::Read("https://elsewhere.example/?referrer=ABC").empty());
  EXPECT_TRUE(ReferralLinks::Read(DeploymentSettings::Get().BaseDynamicLinkUrl).empty());
  EXPECT_EQ(ReferralLinks::EscapeText("a&b#c\nd"), "a%26b%23c%0Ad");
}

TEST(ReferralLinks, AFriendsCodeIsFoundInWhateverIsPasted) {
  const Engine world(AssetFolders());
  const std::string link = ReferralLinks::LongLink("BCDFGHJK", ShareType::SMS);
  for (const std::string& text :
       {std::string("BCDFGHJK"), std::string("\uFEFFBCDFGHJK\u00A0\r\n"), std::string("„BCDFGHJK“."),
        std::string("Mein Code:BCDFGHJK, viel Spaß 😊\nLG Anna"), "<" + link + ">\nYours, ANNIVERSARY",
        std::string("Mein Code: BCDFGHJK, ruf an: 0176 12345678"), std::string("BCDFGHJK +4917612345678"),
        std::string("BCDFGHJK\n------------"), link + ".", "http" + link.substr(5),
        ReferralLinks::EscapeText(link)})
    EXPECT_EQ(ReferralLinks::CodeIn(text), "BCDFGHJK") << text;
  EXPECT_EQ(ReferralLinks::CodeIn(" it's bcdfghjk "), "bcdfghjk");
  EXPECT_EQ(ReferralLinks::CodeIn("I play it. CODE: 12345678"), "12345678") << "of other servers";
  EXPECT_EQ(ReferralLinks::CodeIn("愛"), "愛") << "the servers say that it is none";
  EXPECT_EQ(ReferralLinks::CodeIn(" \u3000"), "");
}

struct ReferralPopups : testing::Test, MenuScene {
  ReferralPopups() { Open(12); }
  template <class T>
  T* Show(PopupData data = {}) {
    T* popup = PopupManager::Instance().ShowPopup<T>(std::move(data));
    Wait(1);
    return popup;
  }
  ReferralHelper& Helper() { return DataFramework::Instance()->ReferralHelper(); }
  // Whoever has won it counts as a friend who stays.
  int LastLevelOfNewcomers() {
    return *Helper().Config().system->referredStates.Find(ReferralState::completedLevel)->minLevel;
  }
  std::string BadgeOnMap() {
    Wait(0.5);
    return MapsPage::Find<ReferralMenuButton>()
        ->Object()
        .Find("badge/badge/amountText")
        ->Get<Label>()
        ->Text();
  }
  // What the servers know of him, with so many friends who have come far enough.
  PopupReferralSystem* OpenFromMap(ReferralData data, int friends = 0) {
    data.id = "FRIENDLY";
    data.referees.resize(friends, {.state = ReferralState::installedOrCompletedLevel});
    Network::Current().Local().Offer("ReferralApiGetReferralData", [data](const Json&, const LocalPlayer&) {
      return LocalBackend::Answer(ToJson(data));
    });
    Tap(MapsPage::Find<ReferralMenuButton>()->Object());
    Wait(1);
    return PopupManager::Instance().GetPopup<PopupReferralSystem>();
  }
  // What it brings.
  int Claim(const SceneObject& reward, std::string_view thanks) {
    const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
    Tap(*reward.Find("claimButton"));
    Wait(1);
    const auto* popup = PopupManager::Instance().GetPopup<PopupGold>();
    if (!popup) return 0;
    const int paid = Lookups::Wallet().CountOf(GoodTypes::Gold) - gold;
    EXPECT_TRUE(Says(*popup, thanks));
    EXPECT_TRUE(Says(*popup, Extension::AsGoldString(paid)));
    EXPECT_TRUE(Says(*TopBar::Instance(), Extension::AsGoldCoinString(gold))) << "the rest flies there";
    Tap(*popup->Object().Find("panel/content/collectButton"));
    Wait(6);
    EXPECT_FALSE(popup->IsOpen());
    EXPECT_TRUE(Says(*TopBar::Instance(), Extension::AsGoldCoinString(gold + paid)));
    return paid;
  }
};

TEST_F(ReferralPopups, BehindTheLastTierEachFurtherFriendIsPaidForToo) {
  const ReferralConfig& rules = Helper().Config();
  const auto tiers = rules.GetOrderedReferrerRewards();
  const int most =
      std::ranges::max(tiers, {}, &ReferralSystem::ReferrerReward::requiredAmount).requiredAmount;
  const int each = GoldOf(*rules.GetPossibleEndlessReward(ReferralState::completedLevel));
  const std::string thanks = Translate("referral_rewardHeader_referrer");
  auto* popup = OpenFromMap({}, most + 2);
  ASSERT_TRUE(popup);
  const SceneObject& content = *popup->Object().Find("panel/content");
  for (std::size_t i = 0; i < tiers.size(); ++i) {
    const SceneObject& tier = content.Find("tiers")->AllBelow<ReferralRewardItem>()[i]->Object();
    EXPECT_TRUE(Says(tier, std::to_string(tiers[i].requiredAmount))) << "friends";
    EXPECT_TRUE(Says(tier, Extension::AsFormattedNumber(GoldOf(tiers[i].reward))));
    EXPECT_EQ(Claim(tier, thanks), GoldOf(tiers[i].reward)) << i;
  }
  popup->OnCloseButtonClicked();
  Wait(1);
  SceneObject& onMap = MapsPage::Find<ReferralMenuButton>()->Object();
  Look("referral-map");
  EXPECT_EQ(BadgeOnMap(), "2");
  EXPECT_TRUE(
      Says(onMap, Extension::AsAssetString(Extension::FormatWith(Translate("referral_get"), each / 1000),
                                           SpriteAsset::GoldCoin)));
  Tap(onMap);
  Wait(1);
  Picture("referral-endless");
  EXPECT_FALSE(content.Find("tiers")->IsActive()) << "in its place";
  EXPECT_TRUE(Says(*popup, TranslatePlural("pu_referralSystem_nextRewardIn", 1)));
  const SceneObject& endless = *content.Find("endlessRewardItem");
  EXPECT_TRUE(Says(endless, Extension::AsFormattedNumber(each)));
  EXPECT_TRUE(Says(endless, "2")) << "so many times";
  EXPECT_EQ(Claim(endless, thanks), 2 * each);
}

TEST_F(ReferralPopups, WhoWasInvitedTakesHisGiftsThere) {
  Lookups::Progress().SetOldLevelIndex(LastLevelOfNewcomers() + 1);
  const auto gifts = Helper().Config().GetAvailableReferredRewards();
  const ReferralData data{.id = "FRIENDLY", .referrer = ReferralData::Referrer{.id = "BCDFGHJK"}};
  Helper().SetData(data);
  EXPECT_EQ(BadgeOnMap(), std::to_string(gifts.size()));
  auto* popup = OpenFromMap(data);
  ASSERT_TRUE(popup);
  const SceneObject& gift = *popup->Object().Find("panel/content/referredRewardItem");
  for (const auto& [state, entry] : gifts) {
    ASSERT_TRUE(gift.IsActive());
    EXPECT_EQ(Claim(gift, Translate("referral_rewardHeader_referred")), GoldOf(entry.reward));
  }
  EXPECT_FALSE(gift.IsActive());
}

TEST_F(ReferralPopups, WhoIsInvitedAndWhoInvitesReadWhichLevelItTakes) {
  const int level = LastLevelOfNewcomers();
  Lookups::Progress().SetOldLevelIndex(level);
  auto* popup = OpenFromMap({.referrer = ReferralData::Referrer{.id = "BCDFGHJK"}});
  ASSERT_TRUE(popup);
  EXPECT_TRUE(Says(*popup, Extension::FormatWith(Translate("pu_referralSystem_description"), level + 1)));
  const SceneObject& gift = *popup->Object().Find("panel/content/referredRewardItem");
  for (int i = 0; i < 5 && gift.Find("claimButton")->IsActive(); ++i)
    Claim(gift, Translate("referral_rewardHeader_referred"));
  EXPECT_TRUE(Says(gift, Extension::FormatWith(Translate("referral_completedLevel_condition"), level + 1)));
  const auto& waiting = Helper().Config().system->referredStates.Find(ReferralState::completedLevel)->reward;
  EXPECT_TRUE(Says(gift, Extension::AsFormattedNumber(GoldOf(waiting))));
}

TEST_F(ReferralPopups, TheServersHearOnceHowFarAnInvitedPlayerHasCome) {
  std::vector<ReferralState> heard;
  Network::Current().Local().Offer("ReferralApiUpdateReferralState",
                                   [&](const Json& parameters, const LocalPlayer&) {
                                     heard.push_back(FromJson<ReferralState>(parameters["state"]));
                                     return LocalBackend::Answer({});
                                   });
  const auto play = [&](int levelIndex) {
    Lookups::Progress().SetOldLevelIndex(levelIndex);
    Helper().UpdateReferralState();
    Wait(0.2);
  };
  const int far = LastLevelOfNewcomers();
  play(far);
  EXPECT_TRUE(heard.empty()) << "nobody has invited him";
  Helper().SetData({.id = "FRIENDLY", .referrer = ReferralData::Referrer{.id = "BCDFGHJK"}});
  for (const int levelIndex : {far - 1, far, far + 1, far + 2}) play(levelIndex);
  EXPECT_EQ(heard, (std::vector{ReferralState::installed, ReferralState::installedOrCompletedLevel}));
}

TEST_F(ReferralPopups, ALinkOpensThePlaceThatItNamesAndPaysItsGiftOnce) {
  const auto configuration = Lookups::Configuration();
  configuration->bundles.push_back(
      std::make_shared<Bundle>(Bundle{.id = "gift", .goods = {{GoodTypes::Gold, 500}}}));
  configuration->notificationRewards["spring"] = "gift";
  configuration->PrepareData();
  DataFramework::Instance()->ScreenObserver().SetCurrentSceneName("Menu");
  DataFramework::Instance()->InboxHelper().ReturnToMainMenuAfterGame();
  Lookups::UserData().SyncWithServer();  // as the title does
  Wait(1);
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  for (int opened = 0; opened < 2; ++opened) {
    Helper().OnDynamicLinkReceived(DeploymentSettings::Get().BaseDynamicLinkUrl +
                                   "?rwb=spring&location=Shop");
    bool hasShop = false, hasGift = false;
    for (int i = 0; i < 8; ++i) {
      Wait(1);
      hasShop |= PopupManager::Instance().IsPopupOpen<PopupShop>();
      hasGift |= PopupManager::Instance().IsPopupOpen<PopupGold>();
      if (PopupBase* popup = PopupManager::Instance().GetCurrentPopup()) popup->OnCloseButtonClicked();
    }
    EXPECT_TRUE(hasShop) << opened;
    EXPECT_EQ(hasGift, opened == 0);
    EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), gold + 500) << opened;
  }
}

TEST_F(ReferralPopups, FriendsArePaidForWhereTheyAreShown) {
  ReferralData data{.id = "FRIENDLY"};
  Helper().SetData(data);
  MapsPage::Instance()->UpdateContent();
  data.referees.resize(2, {.state = ReferralState::installedOrCompletedLevel});
  auto* popup = Show<PopupReferralSystem>();
  Helper().SetData(data);
  Wait(0.2);
  Picture("referral");
  EXPECT_TRUE(Says(*popup, Extension::FormatWith(Translate("referral_code"), "FRIENDLY")));
  const SceneObject& onMap = MapsPage::Find<ReferralMenuButton>()->Object();
  EXPECT_EQ(onMap.Find("badge/badge/amountText")->Get<Label>()->Text(), "1") << "it follows";
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  auto* tier = popup->Object().GetBelow<ReferralRewardItem>();
  ASSERT_TRUE(tier);
  tier->OnClaimButtonPressed();
  tier->OnClaimButtonPressed();
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), gold + 1000);
}

TEST_F(ReferralPopups, AFriendsCodeMayBePastedWithItsBlanks) {
  auto* popup = Show<PopupReferralSystem>();
  popup->Object().GetBelow<UiInputField>()->Select();
  Type(World, " BCDFGHJK\u00A0\n");
  Picture("referral-code");
  Tap(*popup->Object().Find("panel/content/enterCode/referredSubmitButton"));
  Wait(1);
  const PopupBase* welcome = PopupManager::Instance().GetPopup<PopupReferred>();
  ASSERT_TRUE(welcome);
  EXPECT_TRUE(Says(*welcome, Extension::FormatWith(Translate("pu_referred_referredBy"), "BCDFGHJK")));
  Tap(*welcome->Object().Find("panel/content/buttons/okButton"));
  Wait(1);
  EXPECT_TRUE(popup->Object().Find("panel/content/referredRewardItem")->IsActive()) << "his gift waits there";
  EXPECT_FALSE(popup->Object().Find("panel/content/enterCode")->IsActive());
}

TEST_F(ReferralPopups, WhoseCodeIsRefusedReadsWhyAndMayCorrectIt) {
  Complaints heard;
  auto* popup = Show<PopupReferralSystem>();
  const SceneObject& enter = *popup->Object().Find("panel/content/enterCode");
  auto& code = *enter.GetBelow<UiInputField>();
  for (const auto& [entered, reason] :
       {std::pair(std::string("BCD"), ErrorCodes::invalidReferrerId),
        {*Helper().Config().GetReferralId(), ErrorCodes::userCannotReferHimself}}) {
    code.SetText(entered);
    Tap(*enter.Find("referredSubmitButton"));
    Wait(1);
    auto* error = PopupManager::Instance().GetPopup<PopupError>();
    ASSERT_TRUE(error && error->IsOpen()) << entered;
    EXPECT_TRUE(Says(*error, ComposedErrorCode(reason).Localize(true)));
    error->OnCloseButtonClicked();
    Wait(1);
    EXPECT_EQ(code.Text(), entered);
  }
  heard.Take();
}

struct PhoneThatShares : ISharing {
  bool IsInstalled(std::string_view) const override { return HasMessenger; }
  bool OpenAddress(const std::string& address) override {
    Sent = address;
    return true;
  }
  bool ShowChooser(const std::string&, const std::string&, const std::string& text) override {
    return OpenAddress(text);
  }
  bool HasMessenger = false;
  std::string Sent;
  Service<ISharing> Provided{*this};
};

TEST_F(ReferralPopups, AnInvitationGoesEachWayThatTheDeviceHas) {
  auto* invitations = Show<PopupReferralSystem>();
  const auto choose = [&](std::size_t offered, const char* way) {
    Tap(*invitations->Object().Find("panel/content/inviteButton"));
    Wait(1);
    const SceneObject& selection = PopupManager::Instance().GetPopup<PopupShareSelection>()->Object();
    EXPECT_TRUE(Says(selection, Extension::FormatWith(Translate("referral_code"),
                                                      Helper().Config().GetReferralId().value())));
    const SceneObject& buttons = *selection.Find("panel/content/buttons");
    EXPECT_EQ(buttons.AllBelow<Button>().size(), offered);
    Picture(fmt::format("share-{}", offered));
    Tap(*buttons.Find(way));
    Wait(1);
    EXPECT_FALSE(PopupManager::Instance().IsPopupOpen<PopupShareSelection>());
  };
  const auto link = [&](ShareType type) {
    return ReferralLinks::LongLink(Helper().Config().GetReferralId().value(), type);
  };
  choose(1, "emailButton");

  PhoneThatShares phone;
  choose(3, "otherButton");
  EXPECT_TRUE(phone.Sent.contains(link(ShareType::Other))) << phone.Sent;
  EXPECT_EQ(ReferralLinks::CodeIn(phone.Sent), Helper().Config().GetReferralId())
      << "when all of it is pasted";

  phone.HasMessenger = true;
  for (const auto& [way, type, begin] : {std::tuple("smsButton", ShareType::SMS, "sms:?body="),
                                         {"whatsAppButton", ShareType::WhatsApp, "whatsapp://send?text="}}) {
    choose(4, way);
    EXPECT_TRUE(phone.Sent.starts_with(begin)) << phone.Sent;
    EXPECT_TRUE(phone.Sent.contains(ReferralLinks::EscapeText(link(type)))) << phone.Sent;
    EXPECT_EQ(phone.Sent.find_first_of(" \n&"), std::string::npos) << phone.Sent;
  }

  SocialNetwork network;
  choose(5, "facebookButton");
  EXPECT_EQ(network.Shared.at(0), link(ShareType::Facebook));
}

TEST(ReferralLinks, AreShortOnceTheirServiceHasSaidSoAndLongWhenItKeepsSilent) {
  struct Shortener : ILinkShortener {
    void Shorten(const std::string&, std::function<void(const std::string&)> onEnd) override {
      if (IsSilent) return Late.push_back(std::move(onEnd));
      std::thread([&] { onEnd("https://short.example/1"), onEnd(""); }).join();
    }
    bool IsSilent = false;
    std::vector<std::function<void(const std::string&)>> Late;
    Service<ILinkShortener> Provided{*this};
  } service;
  MenuScene map;
  map.Open(12);
  PhoneThatShares phone;
  ReferralHelper& helper = DataFramework::Instance()->ReferralHelper();
  const auto share = [&](const char* newCode) {
    phone.Sent.clear();
    helper.SetData({.id = newCode});
    helper.ShareReferralLink(ShareType::Other);
  };
  share("QUICK");
  EXPECT_EQ(phone.Sent, "") << "the game goes on with what it is told on its own thread alone";
  map.Wait(0.1);
  EXPECT_TRUE(phone.Sent.contains("https://short.example/1")) << phone.Sent;

  service.IsSilent = true;
  share("SILENT");
  map.Wait(ReferralHelper::LongestShortening - 0.5);
  EXPECT_EQ(phone.Sent, "");
  map.Wait(1);
  EXPECT_TRUE(phone.Sent.contains(ReferralLinks::LongLink("SILENT", ShareType::Other))) << phone.Sent;

  share("OLD");
  service.IsSilent = false;
  share("NEW");
  map.Wait(0.1);
  for (const auto& answer : service.Late) answer("https://short.example/old");
  share("NEW");
  EXPECT_TRUE(phone.Sent.contains("https://short.example/1")) << phone.Sent;
}

TEST(ReferralLinks, TheOneThatOpensTheGameMakesOneAFriendOfWhoeverSentIt) {
  {
    const GameServices sender;
    ReferralHelper::OpenedLink = ReferralLinks::LongLink("BCDFGHJK", ShareType::Email);
  }
  MenuScene map;
  map.Open(12);
  map.Wait(1);
  EXPECT_FALSE(DataFramework::Instance()->ReferralHelper().Config().GetIsReferred())
      << "he may be no new player";
  Lookups::UserData().SyncWithServer();  // as the title does
  map.Wait(2);
  EXPECT_TRUE(DataFramework::Instance()->ReferralHelper().Config().GetIsReferred());
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup()) << "the player is still on the title";
  DataFramework::Instance()->InboxHelper().ReturnToMainMenuAfterGame();
  DataFramework::Instance()->ScreenObserver().SetCurrentSceneName("Menu");
  map.Wait(2);
  const PopupBase* popup = PopupManager::Instance().GetPopup<PopupReferred>();
  ASSERT_TRUE(popup);
  const ReferralConfig& known = DataFramework::Instance()->ReferralHelper().Config();
  EXPECT_TRUE(Says(*popup, Extension::FormatWith(Translate("pu_referred_referredBy"),
                                                 known.GetReferrerName().value_or("BCDFGHJK"))));
  const auto gift = known.GetAvailableReferredRewards().front();
  EXPECT_TRUE(Says(*popup, Extension::AsGoldCoinString(GoldOf(gift.second.reward))));
  map.Picture("referred");
}

}  // namespace
