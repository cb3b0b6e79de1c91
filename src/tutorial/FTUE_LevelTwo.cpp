#include "tutorial/FTUE_LevelTwo.h"

#include "level/ChestViewNew.h"
#include "level/ComboViewNew.h"
#include "level/GameController.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

COMPONENT(FTUE_LevelTwo, GuidingFTUE, FIELDS(start_, complete_, break_, collect_))

GameConstraints FTUE_LevelTwo::Constraints() const {
  using enum GameConstraints;
  return ForcedFixedCombos | NoUndo | NoGoldOnCards;
}

Routine FTUE_LevelTwo::Run() {
  collectButton_ = nullptr;
  Game& model = Model();
  const int cards = model.Board().CardCount(), draws = model.Stock().DrawnCardsCount;
  {
    const Busy noDraws = ForbidNeedlessDraws();
    co_yield WaitUntilLevelShows();
    co_yield ShowComboMessage(start_);
    {
      const Busy held = HoldComboRewards();
      co_yield WaitUntilWithGuidance([&] { return model.Board().CardCount() > cards - 4; });
      co_yield ShowComboMessage(complete_, 0.6);
    }
    co_yield WaitUntilWithGuidance([&] { return model.Stock().DrawnCardsCount < draws + 1; });
    co_yield ShowComboMessage(break_, 0.1);
  }
  co_yield WaitUntilWithGuidance([] { return true; });
  // The popup comes when all that the level brings has flown; the player may hurry that.
  co_yield Commands::WaitWhile([this] { return !collectButton_ && Level().Object().IsActive(); });
  if (!collectButton_ || !collectButton_->IsInteractable()) co_return;  // he was quicker
  std::vector<Busy> lit;
  for (const auto& reward : rewards_) lit.push_back(Manager().Lift(*reward));
  co_yield ShowPopupAndWaitForInterception(collect_, {collectButton_.Get()});
}

// About a combo that has just been seen: not when the level is over meanwhile.
Routine FTUE_LevelTwo::ShowComboMessage(Tutorial::PopupData data, double delay) {
  const Busy blocked = Manager().BlockGame();
  co_yield Commands::WaitForSecondsSafe(delay);
  if (IsLevelOver()) co_return;
  auto* lanterns = Level().View().Combo().Object().Get<View::Highlightable>();
  co_yield Manager().ShowPopupAndWaitForAnyTouch(std::move(data), {lanterns});
}

Busy FTUE_LevelTwo::HoldComboRewards() const {
  const auto hold = [](ComboViewNew& combo, ChestViewNew& chest, bool waits) {
    combo.WaitForFTUE(waits);
    chest.WaitForFTUE(waits);
  };
  ComboViewNew& combo = Level().View().Combo();
  ChestViewNew& chest = Level().View().Chest();
  hold(combo, chest, true);
  return Busy(WhileAlive(combo, [&combo, &chest, hold] { hold(combo, chest, false); }));
}

}  // namespace Quorvel
