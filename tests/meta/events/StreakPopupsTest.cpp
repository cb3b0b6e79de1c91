#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "meta/events/PlayApartSetting.h"
#include "meta/events/PlayApartTogether.h"
#include "meta/events/PopupPlayApartTogether.h"
#include "meta/events/streak/PopupWinStreakFlyHighStatus.h"
#include "meta/events/streak/WinStreakQuitPopups.h"
#include "meta/events/WinStreak.h"
#include "meta/events/WinStreakSetting.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "presentation/audio/AudioController.h"
#include "presentation/popups/PopupManager.h"
#include "presentation/texts/LocalizationManager.h"
#include "tests/kit/Easel.h"
#include "tests/kit/Pointer.h"
#include "tests/kit/Says.h"
#include "tests/meta/events/EventDays.h"

using namespace Quorvel;

namespace {

struct StreakPopups : EventDays {
  StreakPopups() {
    MakeCamera(Game.World);
    if (Easel::IsLookedAt()) pictures_.emplace(Game.World, glm::ivec2(621, 1104));
  }
  void Look(const std::string& name) {
    if (!pictures_) return;
    for (const auto& [shape, size] :
         {std::pair("", glm::ivec2(621, 1104)), {"-tall", {500, 1084}}, {"-tablet", {828, 1104}}}) {
      pictures_->Resize(size);
      Game.Wait(0.05);
      pictures_->Take(name + shape);
    }
    pictures_->Resize({621, 1104});
  }
  // A running streak of that kind with rungs at 1, 3 and 5 wins.
  void Begin(int type) {
    Offer(fmt::format(R"([ {{ "type": 1, "id": "streak", "streakType": {}, "stepsBackOnLose": 2,
      "end": {{ "durationInMs": 7200000 }},
      "rankedRewards": [ {{ "winsCount": 1, "booster": "Plus1" }}, {{ "winsCount": 3, "booster": "Plus2" }},
                         {{ "winsCount": 5, "booster": "Wildcard" }} ] }} ])",
                      type)
              .c_str());
    Run(Events().TryActivateEvents(Placements::Foreground), 1);
    Look(fmt::format("streak-{}-entry", type));
    Close();
    ASSERT_TRUE(IsEventActive(*Lookups::Progress().WinStreak));
  }
  void Close() {
    if (PopupBase* popup = PopupManager::Instance().GetCurrentPopup()) popup->OnCloseButtonClicked();
    Game.Wait(1);
  }
  template <class T>
  T* Open(PopupData data = {}) {
    T* popup = PopupManager::Instance().ShowPopup<T>(std::move(data));
    Game.Wait(0.6);
    return popup;
  }
  static std::string TwoHoursLeft() {
    return Extension::FormatWith(Translate("events_timeLeft"),
                                 Extension::AsRemainingTimeString(std::chrono::hours(2)));
  }

 private:
  std::optional<Easel> pictures_;
};

}  // namespace

TEST_F(StreakPopups, TheFigureRisesWithAWinAndSinksWithALoss) {
  Begin(1);
  auto& player = Lookups::UserData();
  for (int win = 0; win < 3; ++win) UpdateWinStreak(true);
  auto* popup = Open<PopupWinStreakFlyHighStatus>();
  Game.Wait(2);
  Look("streak-1-climbs");
  Game.Wait(4);
  EXPECT_EQ(popup->ColumnHeight(), -750);
  EXPECT_FALSE(player.Progress().WinStreak->ShowNextRank());
  Look("streak-1-status");
  Close();
  UpdateWinStreak(false);
  popup = Open<PopupWinStreakFlyHighStatus>();
  EXPECT_EQ(popup->ColumnHeight(), -250);
  Look("streak-1-lost");
  Now += 3 * Hour;
  Game.Wait(11);
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup()) << "the event is over";
  Offer("[]");
  EXPECT_FALSE(Open<PopupWinStreakFlyHighStatus>()->IsOpen());
}

TEST_F(StreakPopups, TheJugglerThrowsALanternForEachRung) {
  Begin(0);
  for (int win = 0; win < 3; ++win) UpdateWinStreak(true);
  const auto* popup = Open<PopupWinStreakJugglingStatus>();
  Game.Wait(2);
  Look("streak-0-status");
  EXPECT_TRUE(Says(*popup, TwoHoursLeft()));
  Close();
}

// Leaving waits until the figure has shown what it costs. Each way out is taken once, while the question
// still covers what it changes.
TEST_F(StreakPopups, AskBeforeALevelIsLeft) {
  int stays = 0, leaves = 0;
  const auto ask = [&] { return AskBeforeQuit([&] { ++stays; }, [&] { ++leaves; }); };
  const auto tap = [](const std::string& part) {
    Tap(*PopupManager::Instance().GetCurrentPopup()->Object().Find("panel/" + part));
  };
  EXPECT_FALSE(ask()) << "no streak";
  for (const int type : {0, 1}) {
    Begin(type);
    for (int win = 0; win < 3; ++win) UpdateWinStreak(true);
    stays = leaves = 0;
    ASSERT_TRUE(ask());
    Game.Wait(1);
    Look(fmt::format("streak-{}-quit", type));
    if (type == 1)
      EXPECT_TRUE(Says(*PopupManager::Instance().GetCurrentPopup(),
                       TranslatePlural(PopupWinStreakFlyHighReallyQuit::CloudsBackLocTag, 2)));
    tap("continueButton");
    EXPECT_EQ(stays, 1);
    Game.Wait(1);
    ASSERT_TRUE(ask());
    Game.Wait(1);
    tap("quitButton");
    PopupManager::Instance().GetCurrentPopup()->OnCloseButtonClicked();
    Game.Wait(type == 1 ? 0.5 : 1);
    EXPECT_EQ(leaves, 0);
    Look(fmt::format("streak-{}-leaves", type));
    type == 1 ? tap("hurry") : Game.Wait(1.6);
    ASSERT_EQ(leaves, 1);
    Game.Wait(1);
    EXPECT_EQ(stays, 1);
    if (type == 1) EXPECT_EQ(AudioController::Instance().CurrentMusic(), MusicType::WinStreakFlyingHighLose);
    ASSERT_TRUE(ask());
    Game.Wait(1);
    PopupManager::Instance().HideLastPopup();
    Game.Wait(1);
    EXPECT_EQ(stays, 2) << "nobody has answered";
    Offer("[]");
    Pass();
  }
}

TEST_F(StreakPopups, FreePlaysAreExplained) {
  Offer(
      R"([ { "type": 2, "id": "apart", "freeplayTimeoutInSeconds": 600, "maxFreeplays": 3, "end": { "durationInMs": 7200000 } } ])");
  Run(Events().TryActivateEvents(Placements::Foreground), 1);
  ASSERT_TRUE(PopupManager::Instance().IsPopupOpen<PopupPlayApartTogether>());
  Look("play-apart");
  EXPECT_TRUE(Says(*PopupManager::Instance().GetCurrentPopup(),
                   Extension::FormatWith(Translate("playApartTogether_explanation"), 10, 3)));
  EXPECT_TRUE(Says(*PopupManager::Instance().GetCurrentPopup(), TwoHoursLeft()));
  Close();
  EXPECT_TRUE(IsPlayApartActive());

  Lookups::Wallet()[GoodTypes::FreePlay].SetValue(3);
  const auto* popup = Open<PopupPlayApartTogether>(std::make_shared<PlayApartFromContainer>());
  EXPECT_TRUE(Says(*popup, TranslatePlural("playApartTogether_maxStatus", 2))) << "no more come now";
}

TEST_F(StreakPopups, SayWhatFitsInEveryLanguage) {
  auto& texts = Game.World.System<LocalizationManager>();
  const auto check = [&](const std::string& language) {
    const PopupBase* popup = PopupManager::Instance().GetCurrentPopup();
    ASSERT_TRUE(popup);
    for (const Label* label : popup->Object().AllBelow<Label>()) {
      if (!label->IsActiveAndEnabled() || label->Text().empty()) continue;
      EXPECT_TRUE(label->Fits()) << language << ": " << label->Object().Path() << ": " << label->Text();
    }
  };
  for (const std::string& language : texts.EnabledLanguages()) {
    texts.SetCurrentLanguage(language);
    for (const int type : {0, 1}) {
      Begin(type);
      UpdateWinStreak(true);
      type == 0 ? static_cast<void>(Open<PopupWinStreakJugglingStatus>())
                : static_cast<void>(Open<PopupWinStreakFlyHighStatus>());
      check(language);
      Look(fmt::format("streak-{}-{}", type, language.substr(0, 2)));
      Close();
      ASSERT_TRUE(AskBeforeQuit({}, {}));
      Game.Wait(1);
      check(language);
      Close();
      Offer("[]");
      Pass();
    }
  }
}
