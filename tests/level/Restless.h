#pragma once

#include "framework/config/GameConfiguration.h"
#include "level/PopupEndgameNew.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "tests/level/LevelOnScreen.h"

namespace Quorvel::Testing {

// A player who can't wait, on a device that stutters: plays, draws, undoes, buys, leaves, comes back and
// starts anew, in the middle of everything.
class Restless {
 public:
  Restless(LevelOnScreen& level, std::uint64_t seed) : level_(level), screen_(*level.Screen), random_(seed) {
    gold_ = Lookups::Wallet()[GoodTypes::Gold].Changed.Subscribe([this](auto&) {
      const int now = Lookups::Wallet().CountOf(GoodTypes::Gold);
      if (now > purse_) earned_ += now - purse_;
      purse_ = now;
    });
  }

  virtual ~Restless() = default;

  std::string Story;
  // What went wrong with one level, or nothing.
  std::string PlayLevel() {
    std::vector<std::shared_ptr<LevelEndgame>> outcomes;
    const auto start = [&] {
      screen_.StartCurrentLevel([&](const auto& outcome) { outcomes.push_back(outcome); });
      purse_ = Lookups::Wallet().CountOf(GoodTypes::Gold);
      earned_ = 0;
    };
    const int levels = Lookups::Progress().LevelIndex();
    start();
    for (int action = 0; action < 3000 && outcomes.empty(); ++action) {
      StepFrames(random_.Next(8) == 0 ? random_.Next(40) : 1 + random_.Next(4));
      const bool isUntouched = !screen_.IsEnding() && !PopupManager::Instance().GetCurrentPopup();
      if (isUntouched && random_.Next(300) == 0) {
        Tell(" anew");
        start();
      } else {
        Act();
      }
    }
    StepFrames(60);
    if (outcomes.size() != 1) return fmt::format("{} outcomes", outcomes.size());
    const LevelEndgame& outcome = *outcomes.front();
    if (!outcome.ChestGold) return "it didn't open: has the map more levels than there are?";
    const bool isWon = outcome.State == LevelEndgame::EndgameState::Won;
    int wanted = 0;
    for (const auto& [type, amount] : *outcome.ChestGold) wanted += amount;
    if (earned_ != wanted) return fmt::format("paid {} in place of {}", earned_, wanted);
    // The last released level keeps the player.
    const int next = std::min(levels + isWon, Lookups::Configuration()->GetReleasedLevelsCount());
    if (Lookups::Progress().LevelIndex() != next) return "the player is at another level";
    if (Lookups::Progress().MustBeWithinLevel.Value()) return "the player is still in the level";
    const PopupBase* popup = PopupManager::Instance().GetCurrentPopup();
    return popup ? fmt::format("{} stays", popup->Class().Name) : "";
  }

 protected:
  virtual void Tell(const std::string& words) { Story += words; }

 private:
  void StepFrames(int frames) {
    for (; frames > 0; --frames) level_.World.Step(random_.Next(16, 180) / 1000.0);
  }

  void Act() {
    PopupBase* popup = PopupManager::Instance().GetCurrentPopup();
    if (auto* question = dynamic_cast<PopupYesNo*>(popup)) {
      const bool isSure = random_.Next(2) == 0;
      Tell(isSure ? " yes" : " no");
      isSure ? question->OnYesButtonClicked() : question->OnNoButtonClicked();
    } else if (auto* end = dynamic_cast<PopupEndgameNew*>(popup)) {
      Answer(*end);
    } else if (popup) {
      Tell(" back");
      PressKey(level_.World, "Back");
    } else {
      Play();
    }
  }

  template <class T>
  struct Tap {
    const char* Name;
    void (T::*Do)();
  };

  void Answer(PopupEndgameNew& end) {
    static constexpr Tap<PopupEndgameNew> taps[] = {{" collect", &PopupEndgameNew::OnCollectButtonClicked},
                                                    {" exit", &PopupEndgameNew::OnExitButtonClicked},
                                                    {" continue", &PopupEndgameNew::OnContinueButtonClicked},
                                                    {" hurry", &PopupEndgameNew::OnHurried},
                                                    {" close", &PopupEndgameNew::OnCloseButtonClicked},
                                                    {" collect", &PopupEndgameNew::OnCollectButtonClicked}};
    const auto& tap = taps[random_.Next(6)];
    Tell(tap.Name);
    (end.*tap.Do)();
  }

  void Play() {
    static constexpr Tap<GameController> taps[] = {{" quit", &GameController::OnQuitButtonClicked},
                                                   {" hurry", &GameController::OnHurried},
                                                   {" wild", &GameController::OnAddWildcardButtonClicked},
                                                   {" undo", &GameController::OnUndoButtonClicked},
                                                   {" undo", &GameController::OnUndoButtonClicked},
                                                   {" undo*2", &GameController::OnUndoButtonClicked},
                                                   {" cards", &GameController::OnDrawNewCardsButtonClicked}};
    const int choice = random_.Next(40);
    if (choice < 7) {
      Tell(taps[choice].Name);
      if (choice == 5) (screen_.*taps[choice].Do)();  // twice in one frame
      return (screen_.*taps[choice].Do)();
    }
    if (Stock().CardIds().empty()) screen_.OnDrawNewCardsButtonClicked();
    if (SceneObject* target = NextMove(screen_)) {
      auto* card = target->Get<View::CardView>();
      Tell(fmt::format(" {}", card->CardId()));
      card->OnPointerDown({});
    }
  }
  const StockView& Stock() const { return level_.Stock(); }

  LevelOnScreen& level_;
  GameController& screen_;
  Random random_;
  Subscription gold_;
  int purse_ = 0, earned_ = 0;
};

}  // namespace Quorvel::Testing
