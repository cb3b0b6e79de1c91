#include <gtest/gtest.h>

#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "engine/audio/SoundSystem.h"
#include "framework/config/GameConfiguration.h"
#include "framework/MainThreadDispatcher.h"
#include "meta/ads/AdGoldButtonEffect.h"
#include "meta/ads/AdHandler.h"
#include "meta/ads/fake/FakeAds.h"
#include "meta/ads/fake/PopupFakeAd.h"
#include "meta/ads/picture/AdPicture.h"
#include "meta/ads/PopUpCardDrawAd.h"
#include "meta/rewards/PopupChestReceivedGoods.h"
#include "presentation/audio/AudioController.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/Says.h"
#include "tests/kit/TestAds.h"
#include "tests/kit/TestTools.h"

using namespace Quorvel;

namespace {

struct AdButtonsTest : testing::Test, MenuScene {
  AdButtonsTest() { Open(6); }
  // Some seconds after its start the game has its first ad.
  void WaitForAd() {
    for (int frame = 0; frame < 60 * 30 && !Ads().Rewarded().IsLoaded(); ++frame) Step(1);
    ASSERT_TRUE(Ads().Rewarded().IsLoaded());
  }
  static IAdProvider& Ads() { return *Service<IAdProvider>::Get(); }
  static int Gold() { return Lookups::Wallet().CountOf(GoodTypes::Gold); }
  static void Run(Routine routine) {
    DataFramework::Instance()->MainThreadDispatcher().StartRoutine(std::move(routine));
  }
  PopupChestReceivedGoods* OpenChestWithAd() {
    const auto gifts = std::make_shared<ChestRecievedGoodsData>();
    gifts->chest = ChestType::Star;
    gifts->headerText = "For you!";
    gifts->goods = {{GoodTypes::Gold, 300}, {GoodTypes::Wildcard, 1}};
    gifts->rewardedPlacement = RewardedPlacement::StarChest;
    auto* popup = PopupManager::Instance().ShowPopup<PopupChestReceivedGoods>(gifts);
    Wait(4);
    return popup;
  }
  int Dealt = 0;
  bool CanDealAgain = false;
};

}  // namespace

TEST_F(AdButtonsTest, OurPictureStaysForFiveSecondsWhateverIsTappedAndPaysOnce) {
  AudioController::Instance();
  WaitForAd();
  const int gold = Gold();
  std::vector<std::string> steps;
  Run(AdHandler::ShowFreeGoldAd(
      "Menu", AdHandler::FreeGold(), [&] { steps.push_back("after"); },
      [&] { steps.push_back(fmt::format("+{}", Gold() - gold)); }));
  Wait(0.5);
  EXPECT_TRUE(Ads().IsShowingFullscreenAd());
  World.SetTimeScale(4);
  for (int tap = 0; tap < 6; ++tap) {
    Wait(0.5);
    TapAt(World, glm::vec2(100 + 40 * tap, 500));
    PressKey(World, "Back");
  }
  Picture("our-picture");
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
  EXPECT_TRUE(Ads().IsShowingFullscreenAd());
  EXPECT_LT(World.System<SoundSystem>().Volume("Master"), 0);
  EXPECT_EQ(Gold(), gold);
  World.SetTimeScale(1);
  Wait(1.7);
  const int reward = Lookups::Configuration()->GetCurrentReward().freeGold.ad.value_or(0);
  EXPECT_EQ(steps, (std::vector{fmt::format("+{}", reward), std::string("after")}));
  EXPECT_FALSE(Ads().IsShowingFullscreenAd());
  EXPECT_EQ(World.System<SoundSystem>().Volume("Master"), 0);
  EXPECT_TRUE(Lookups::Progress().IsFreeAdCooldownTime());
  Wait(1);
  EXPECT_FALSE(World.FindFirst<AdPicture>());
  EXPECT_EQ(Gold(), gold + reward);
  ASSERT_TRUE(PopupManager::Instance().GetCurrentPopup()) << "he sees what he got";
  EXPECT_TRUE(Says(*PopupManager::Instance().GetCurrentPopup(), Extension::AsGoldString(reward)));
  Picture("free-gold");
}

TEST_F(AdButtonsTest, WhoIsElsewhereWhenTheAdEndsHearsTheGameOnlyWhenHeComesBack) {
  AudioController::Instance();
  WaitForAd();
  const auto isSilent = [this] { return World.System<SoundSystem>().Volume("Master") < 0; };
  Run(AdHandler::ShowFreeGoldAd("Menu", AdHandler::FreeGold()));
  Wait(1);
  World.ReportFocus(false);
  World.ReportFocus(true);
  EXPECT_TRUE(isSilent()) << "the ad still shows";
  World.ReportFocus(false);
  Wait(5);
  EXPECT_FALSE(Ads().IsShowingFullscreenAd());
  EXPECT_TRUE(isSilent());
  World.ReportFocus(true);
  EXPECT_FALSE(isSilent());
}

TEST_F(AdButtonsTest, TheGameMayEndWhileAnAdShows) {
  WaitForAd();
  Run(AdHandler::ShowFreeGoldAd("Menu", AdHandler::FreeGold()));
  Wait(1);
  EXPECT_TRUE(World.FindFirst<AdPicture>());
  World.Quit();
}

TEST_F(AdButtonsTest, WhoeverIsOfferedCardsForAnAdReadsHowMany) {
  const ReadyAds ads;
  const auto& ad = Lookups::Configuration()->CurrentConfig().level.cardDraw.ad;
  ASSERT_TRUE(ad && ad->rewardedCards);
  const auto* popup =
      PopupManager::Instance().ShowPopup<PopUpCardDrawAd>(std::make_shared<PopUpCardDrawAdData>());
  Wait(0.6);
  EXPECT_TRUE(Says(*popup, TranslatePlural("pu_cardDrawAd_text", *ad->rewardedCards)));
}

TEST_F(AdButtonsTest, AWaitingButtonWorksWhenItsAdComesButNotInALaterShowOfItsPopup) {
  ReadyAds ads;
  ads.Rewarded().HasAd = false;
  const auto load = [&ads] {
    ads.Rewarded().HasAd = true;
    ads.Rewarded().AdLoaded.Raise();
  };
  const auto open = [this] {
    const auto offer = std::make_shared<PopUpCardDrawAdData>();
    offer->AdResultCallback = [this] {
      ++Dealt;
      AdHandler::BindRewardedAdToYieldLoading(nullptr, RewardedPlacement::CardDraw,
                                              [this](bool isLoaded) { CanDealAgain = isLoaded; },
                                              {.fromFailedState = true});
    };
    auto* popup = PopupManager::Instance().ShowPopup<PopUpCardDrawAd>(offer);
    Wait(0.6);
    return popup;
  };
  PopUpCardDrawAd* popup = open();
  SceneObject& button = *popup->Object().Find("panel/content/buttons/continueButton");
  YieldButton& watch = *button.Get<YieldButton>();
  Picture("card-draw");
  EXPECT_TRUE(watch.IsYielding());
  load();
  EXPECT_FALSE(watch.IsYielding());
  Tap(button);
  Wait(0.1);
  ads.Rewarded().End(false);
  Wait(0.1);
  popup->OnCloseButtonClicked();
  Wait(0.4);
  ads.Rewarded().HasAd = false;
  ASSERT_EQ(open(), popup);
  Wait(1);
  EXPECT_TRUE(watch.IsYielding()) << "the bind of the last show must not free it";
  load();
  Tap(button);
  Wait(0.1);
  ads.Rewarded().End(true);
  ads.Rewarded().End(true);
  Wait(0.5);
  EXPECT_EQ(Dealt, 1);
  Wait(0.1);
  EXPECT_TRUE(CanDealAgain) << "the level's own question outlives the popup";
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
}

// First the gold of the ad, then the gifts by themselves.
TEST_F(AdButtonsTest, AChestsAdPaysOnceAlsoWhenItsPopupHasGoneMeanwhile) {
  ReadyAds ads;
  const int reward = Lookups::Configuration()->GetCurrentReward().ads.starChest.value_or(0);
  for (const bool hasGone : {false, true}) {
    auto* popup = OpenChestWithAd();
    Picture("chest-ad");
    const int gold = Gold();
    SceneObject& button = *popup->Object().Find("panel/content/adGoldButton");
    EXPECT_TRUE(Says(button, AsSpriteTag(SpriteAsset::Plus) + Extension::AsGoldCoinString(reward)));
    Tap(button);
    Wait(0.2);
    if (hasGone) PopupManager::Instance().Hide(popup);
    Wait(0.6);
    ads.Rewarded().End(true);
    ads.Rewarded().End(true);
    EXPECT_EQ(Gold(), gold + reward);
    Wait(6);
    EXPECT_EQ(Gold(), gold + reward);
    EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
  }
}

TEST_F(AdButtonsTest, WhoseAdBreaksOffMayWatchAnotherOneOrTakeHisChestWithout) {
  ReadyAds ads;
  auto* popup = OpenChestWithAd();
  const int gold = Gold();
  for (int broken = 0; broken < 2; ++broken) {
    Tap(*popup->Object().Find("panel/content/adGoldButton"));
    Wait(0.2);
    ASSERT_EQ(std::exchange(ads.Rewarded().Placement, ""), "StarChest");
    ads.Rewarded().End(false);
    Wait(AdHandler::BindDelay + 0.5);  // and a little, as hasty taps don't count
  }
  Tap(*popup->Object().Find("panel/content/collectButton"));
  Wait(6);
  EXPECT_FALSE(popup->IsOpen());
  EXPECT_EQ(Gold(), gold);
}

TEST_F(AdButtonsTest, DevelopersChooseWhatBecomesOfAnAdAndItAlwaysEnds) {
  Ads::Fake::AdProvider ads(Lookups::Config().AdsConfiguration());
  ads.Rewarded().LoadAd();
  EXPECT_FALSE(ads.Rewarded().IsLoaded()) << "players never see them";
  const TestTools tools;
  std::vector<RewardedResult> results;
  const auto show = [&] {
    ads.Rewarded().LoadAd();
    ads.Rewarded().ShowAd("Test", [&](RewardedResult result) { results.push_back(result); });
    Wait(0.6);
    return PopupManager::Instance().GetPopup<PopupFakeRewardedAd>();
  };
  using enum RewardedResult;
  PopupFakeRewardedAd* popup = show();
  ASSERT_TRUE(popup);
  popup->OnCustomBehaviourButton();
  EXPECT_TRUE(popup->IsOpen()) << "nothing to send";
  Tap(*popup->Object().Find("panel/content/queueButtonsCanvasGroup/Rewarded"));
  Picture("fake-ad");
  popup->OnCustomBehaviourButton();
  Wait(0.6);
  EXPECT_EQ(std::exchange(results, {}), (std::vector{Rewarded, Closed})) << "a queue without an end";
  show()->OnNormalBehaviourButton();
  Wait(0.6);
  EXPECT_EQ(std::exchange(results, {}), (std::vector{Rewarded, Closed}));
  show()->OnOpenTimeOutBehaviourButton();
  for (int frame = 0; frame < 60 * 3.1; ++frame) {
    Step(1);
    ads.OnFrame();
  }
  EXPECT_EQ(results, std::vector{TimedOut});
}

TEST_F(AdButtonsTest, TheGoldOfAButtonIsPaidBeforeItsAmountFlies) {
  ReadyAds ads;
  SceneObject& canvas = World.CreateObject("canvas");
  canvas.Add<UiRect>();
  canvas.Add<Canvas>();
  auto& effect = *Instantiate("ads/AdGoldButtonEffect", &canvas)->Get<AdGoldButtonEffect>();
  const SceneObject& amount = *effect.Object().Find("label/goldText");
  SceneObject& total = World.CreateObject("total");
  total.SetPosition({3, 4, 0});
  const glm::vec3 start = amount.Position();
  int paid = 0;
  Run(effect.OnAdButtonClicked(RewardedPlacement::DailyReward, &total, [&] { paid += 50; }, 50));
  Wait(0.1);
  EXPECT_EQ(ads.Rewarded().Placement, "DailyReward");
  ads.Rewarded().End(true);
  EXPECT_EQ(paid, 50);
  EXPECT_EQ(amount.Position(), start);
  Wait(1.3);
  EXPECT_NEAR(amount.Position().x, 3, 0.01);
  EXPECT_NEAR(amount.Position().y, start.y + (4 - start.y) / 2, 0.01) << "the sparks take over half way";
  Wait(1);
  EXPECT_EQ(effect.Object().LocalScale().x, 0);
  const Handle<AdGoldButtonEffect> gone(effect);
  Commands::RunOn(effect.MoveAndDestroy({.adGoldMoveDestroyEffectDuration = 6}, {0, 0}, 0.2f), effect);
  Wait(0.4);
  EXPECT_FALSE(gone);
}
