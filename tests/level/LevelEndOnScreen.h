#pragma once

#include "commands/time/AnimationSkip.h"
#include "engine/ui/UiControl.h"
#include "level/EndGameRewardItem.h"
#include "level/PopupEndgameNew.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/ChangedConfiguration.h"
#include "tests/level/LevelOnScreen.h"
#include "tests/level/SpecialScenes.h"

namespace Quorvel::Testing {

using Cards = std::vector<std::pair<Suit, int>>;

// Levels that are played to their end, with the window that closes them.
struct LevelEndOnScreen : testing::Test, LevelOnScreen {
  void Win() {
    WaitForLevels();
    Screen->StartCurrentLevel([this](const auto& outcome) { Outcomes.push_back(outcome); });
    ASSERT_TRUE(Screen->Model()) << "there is no level " << Lookups::Progress().LevelIndex() + 1;
    for (int move = 0; !Screen->IsEnding(); ++move) {
      ASSERT_LT(move, 1000) << "level " << Screen->LevelIndex() + 1 << " has no end";
      WaitForQuiet();
      if (DeclineAdForCards()) continue;
      GoldBeforeLastCard = Gold();
      if (SceneObject* card = NextMove(*Screen))
        Tap(*card);
      else
        Screen->OnDrawNewCardsButtonClicked();
    }
  }
  // So many cards of each suit, which the waste takes in their order.
  void OpenRow(const Cards& cards) {
    SpecialBoard board;
    int card = 0;
    for (const auto& [suit, count] : cards) {
      for (int i = 0; i < count; ++i, ++card)
        board.Card(static_cast<Number>((static_cast<int>(Number::N9) + card) % 13), suit, card % 5 - 2,
                   card / 5);
    }
    WaitForLevels();
    Screen->StartCurrentLevel([this](const auto& outcome) { Outcomes.push_back(outcome); });
    Open(board.Level());  // in its place
    WaitForQuiet();
  }
  void Play(int from, int to) {
    for (int card = from; card < to; ++card) {
      Tap(Board().GetCard(card)->Object());
      WaitForQuiet();
    }
  }
  void QuitAfterOneCard() {
    WaitForLevels();
    Screen->StartCurrentLevel([](const auto&) {});
    WaitForQuiet();
    Tap(*NextMove(*Screen));
    WaitForQuiet();
    Screen->OnQuitButtonClicked();
  }
  void TapHelp(const char* button) {
    Tap(*Screen->Object().Find("hud/safe")->Find(button));
    WaitForQuiet();
  }
  void TapMenu(const std::string& button) {
    const SceneObject& menu = *Screen->Object().Find("hud/safe/settingsMenu/canvasPanel/buttonsContainer");
    if (!menu.Find(button)->IsActive()) {
      Tap(*menu.Find("settingsButton"));
      Wait(0.5);
    }
    Tap(*menu.Find(button));
    Wait(0.5);
  }
  // The button that ends what a level's end shows.
  UiButton& OfferSkip() {
    BeginExperiment(R"("useNewFunnel": true, "animationSkipMinLevel": 0)");
    return *Service<AnimationSkip>::Get()->Object().GetBelow<UiButton>(true);
  }
  void WaitForPopup() {
    WaitUntil([] {
      return Popup() && Popup()->Object().IsActive() && Popup()->PopupCanvasGroup()->Interactable();
    });
  }
  void TapPopup(const std::string& button) {
    WaitForPopup();
    Tap(*Popup()->Object().Find("panel/content/buttons")->Find(button));
  }
  // What the window says beside that picture.
  static int Said(SpriteAsset picture) {
    for (const auto* row : Popup()->Object().AllBelow<EndGameRewardItem>()) {
      if (row->RewardText()->Text().contains(AsSpriteTag(picture))) return row->ShownValue();
    }
    return 0;
  }
  static PopupEndgameNew* Popup() { return PopupManager::Instance().GetPopup<PopupEndgameNew>(); }
  static int Gold() { return Lookups::Wallet().CountOf(GoodTypes::Gold); }

  int GoldBeforeLastCard = 0;
  ReadyAds Ads;
  std::vector<std::shared_ptr<LevelEndgame>> Outcomes;
};

}  // namespace Quorvel::Testing
