/*
 * Starts levels and plays them by pushing pointer events into the input system, as if a finger
 * tapped the cards. OnFrame drives it all: it starts a level that was wished for on the map, shows
 * or hides the strip, and calls Play while a win is under way or sampling is switched on.
 * isWinning_ and the engine's time scale change together: WinLevel sets both, and EndWinning is
 * the one place that takes both back.
 */
#include "debug/DebugLevelPanel.h"

#include "commands/time/TimeHelper.h"
#include "debug/DebugMenu.h"
#include "engine/input/InputSystem.h"
#include "framework/DataFramework.h"
#include "level/NextMove.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "presentation/levels/DynamicContentManager.h"
#include "tutorial/FTUEManager.h"
#include "ui/map/MapsPage.h"

namespace Quorvel {

COMPONENT(DebugLevelPanel, Component,
          FIELDS(panel_, selectLevelDropdown_, testFTUEsToggle_, visualizeSamplingToggle_, useGoldToggle_,
                 artIndicatorToggle_, artIndicator_),
          METHODS(StartLevel, WinLevel))

namespace {

constexpr double secondsBetweenMoves = 0.2;
constexpr double winningSpeed = 6;

RuntimeLevelsFile& Levels() { return DataFramework::Instance()->DynamicContentManager().Levels(); }

void AbortLesson() {
  if (FTUEManager::IsNotNull()) FTUEManager::Instance().AbortCurrentFTUE();
}

}  // namespace

void DebugLevelPanel::OnStart() {
  menu_ = GetEngine().FindFirst<DebugMenu>(true);
  if (menu_) wishes_ = menu_->OnWinLevel.Subscribe([this] { WinLevel(); });
}

// None while no level is played.
GameController* DebugLevelPanel::FindLevel() {
  // The search runs only while the handle is empty. The other conditions are asked on each call,
  // so a controller that is switched off or has no model yet counts as none.
  if (!level_) level_ = GetEngine().FindFirst<GameController>();
  return level_ && level_->IsActiveAndEnabled() && level_->Model() ? level_.Get() : nullptr;
}

void DebugLevelPanel::ListLevels(const GameController& level) {
  std::vector<std::string> numbers;
  // Labels count from 1 and entries from 0, so entry 0 reads "1" and LevelIndex can choose an
  // entry without conversion.
  for (int number = 1; number <= Levels().Count(); ++number) numbers.push_back(fmt::format("{}", number));
  selectLevelDropdown_->SetOptions(std::move(numbers));
  selectLevelDropdown_->SetValueQuietly(level.LevelIndex());
}

void DebugLevelPanel::StartLevel(std::optional<int> level) {
  // A given number counts from 1: level 12 becomes index 11. The dropdown's value is an index
  // already.
  const int index = level ? *level - 1 : selectLevelDropdown_->Value();
  GameController* game = FindLevel();
  // On the map there is no controller to start the level with. Level 1 is opened to get one, and
  // OnFrame calls again with the kept number once FindLevel succeeds.
  if (!game && level && MapsPage::Instance()) {
    wanted_ = level;
    return MapsPage::Instance()->StartLevel(1);
  }
  if (!game || index < 0 || index >= Levels().Count()) return;
  const auto definition = Levels().GetLevel(index);
  if (!definition) return;
  selectLevelDropdown_->SetValueQuietly(index);
  AbortLesson();
  EndWinning();
  // Below 0, also without a menu, no target is passed on. 0 itself is a target.
  const double luck = menu_ ? menu_->ArtTargetValue() : -1;
  game->StartLevel(definition, {.targetClearance = luck >= 0 ? std::optional(luck) : std::nullopt,
                                .forceFTUEs = testFTUEsToggle_->IsOn(),
                                .levelIndex = index,
                                .boostValue = game->Model()->ScoreBooster()});
}

void DebugLevelPanel::WinLevel() {
  if (!FindLevel()) return;
  AbortLesson();
  isWinning_ = true;
  // Derived from the base scale and not from the current one, so a second call while winning
  // doesn't multiply the speed again.
  GetEngine().SetTimeScale(TimeHelper::BaseScale() * winningSpeed);
}

void DebugLevelPanel::EndWinning() {
  // The exchange makes repeated calls harmless: the time scale is touched only if a win was under
  // way.
  if (std::exchange(isWinning_, false)) GetEngine().SetTimeScale(TimeHelper::BaseScale());
}

void DebugLevelPanel::OnFrame() {
  // The wish is emptied before StartLevel runs, so a number out of range is dropped and not tried
  // again in each frame.
  if (wanted_ && FindLevel()) StartLevel(std::exchange(wanted_, std::nullopt));
  // A win goes on with the level tools switched off, so only without one does the frame end here.
  if (!DebugMenu::AdvancedZandrelSceneTools && !isWinning_) return panel_->SetActive(false);
  GameController* level = FindLevel();
  const bool isShown = level && !level->IsEnding() && DebugMenu::AdvancedZandrelSceneTools;
  // Filled only when the strip goes from hidden to shown. Doing it in each frame would overwrite
  // what is being chosen in the dropdown.
  if (isShown && !panel_->ActiveSelf()) ListLevels(*level);
  panel_->SetActive(isShown);
  const bool showsLuck = isShown && artIndicatorToggle_->IsOn();
  artIndicator_->SetArtSystem(showsLuck ? &level->Model()->DrawLuck() : nullptr);
  artIndicator_->Object().SetActive(showsLuck);
  if (!level || level->IsEnding()) EndWinning();
  if (level && (isWinning_ || visualizeSamplingToggle_->IsOn())) Play(*level);
}

void DebugLevelPanel::Play(GameController& level) {
  if (DeclineAdForCards()) return;
  InputSystem& input = GetEngine().System<InputSystem>();
  // A tap takes two calls: one presses, the next lifts at the remembered position. Lifting comes
  // before the question whether the level is ending, so a press can still be finished then.
  if (finger_) {
    input.Push({.What = InputEvent::Kind::PointerUp, .Position = *std::exchange(finger_, std::nullopt)});
    nextMoveAt_ = GetEngine().Time() + secondsBetweenMoves;
  } else if (!level.IsEnding() && IsReadyForMove(level) && GetEngine().Time() >= nextMoveAt_) {
    if (const SceneObject* target = NextMove(level)) {
      finger_ = MiddleOf(*target);
      input.Push({.What = InputEvent::Kind::PointerDown, .Position = *finger_});
    } else {
      BuyCards(level);
    }
  }
}

void DebugLevelPanel::BuyCards(GameController& level) {
  constexpr double untilTheyCanBeBought = 1.5;
  // Set before the branches, so the next try waits 1.5 seconds whichever way this one ends.
  nextMoveAt_ = GetEngine().Time() + untilTheyCanBeBought;
  if (!isWinning_ && !useGoldToggle_->IsOn()) return visualizeSamplingToggle_->SetOn(false);
  // A win tops the wallet up to one draw: 0 becomes 1, while 3 stays 3.
  if (isWinning_ && Lookups::Wallet().CountOf(GoodTypes::CardDraw) < 1)
    Lookups::Wallet()[GoodTypes::CardDraw].SetValue(1);
  level.OnDrawNewCardsButtonClicked();
}

}  // namespace Quorvel
