#include "commands/CommandBehaviour.h"
#include "commands/RectTweens.h"
#include "core/types/Sounds.h"
#include "framework/MainThreadDispatcher.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/boardgame/BoardProgressionItemUI.h"
#include "meta/boardgame/LeftoverDice.h"
#include "meta/boardgame/PopupBoardGameBoard.h"
#include "meta/boardgame/PopupChapterOverview.h"
#include "meta/rewards/HeldGoods.h"
#include "player/Bundles.h"
#include "player/UserConsumables.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/popups/PopupManager.h"
#include "ui/topbar/TopBar.h"

// A turn: the roll, the landing, and what a lap's end brings. Each of them is settled before it is shown, and
// a show that breaks costs only itself.
namespace Quorvel {
namespace {

using Commands::Coroutine, Commands::MayFail, Commands::Parallel, Commands::WaitForSeconds;

SoundEffectType SoundOf(RewardColor color) {
  return color == RewardColor::Regular  ? SoundEffectType::BGRewardCatOne
         : color == RewardColor::Medium ? SoundEffectType::BGRewardCatTwo
                                        : SoundEffectType::BGRewardCatThree;
}

}  // namespace

CommandDelegate PopupBoardGameBoard::LiftDie(float height, float scale, double seconds,
                                             const CommandEase& ease) {
  return Parallel(Commands::ChangeTo(ToAnchorRef(dicePlacement_), glm::vec2(0, height), seconds, ease),
                  Commands::ScaleTo(dicePlacement_->Object(), scale, seconds, ease));
}

Routine PopupBoardGameBoard::RollDice() {
  DiceBoard board = DiceBoard::Current();
  const int from = board.CurrentTileIndex();
  std::optional<int> taught;
  if (IsInFTUE()) taught = BoardGameFTUEData::RollFrom(from, board.State().CurrentSubChapterTry.Value());
  const auto roll = IsShowingAnimation() || isOver_ ? std::nullopt : board.Roll(rolls_, taught);
  if (!roll) {
    UpdateDiceButtons();
    co_return;
  }
  co_yield PlayTurn(from, *roll);
  EnablePossibleFTUE();
}

Routine PopupBoardGameBoard::PlayTurn(int from, int roll) {
  const Busy showing = ShowAnimation(), rolling = rolling_.Hold();
  Busy stepping = stepping_.Hold();
  UpdateDiceAmount();
  diceAnimator_->SetTrigger(fmt::format("Play{}", roll));
  co_yield Parallel(LiftDie(100, 2, 1.0 / 3, Ease::InSin()), WaitForSeconds(83.0 / 30));
  co_yield Parallel(LiftDie(0, 1, 1.0 / 6, Ease::OutQuad()),
                    Commands::Delayed(0.2, Commands::PlayAudio(SoundEffectType::BGPlayerStartMove)),
                    WaitForSeconds(0.4));
  co_yield MoveOn(from, std::move(stepping));
}

Routine PopupBoardGameBoard::MoveOn(int steppingFrom, Busy stepping) {
  const Busy showing = ShowAnimation();
  const int tile = DiceBoard::Current().CurrentTileIndex();
  co_yield MayFail("the figure's way", Commands::Defer([this, steppingFrom, tile] {
                     return pathBoard_->MovePlayer(steppingFrom, tile);
                   }));
  co_yield TakeReward(tile);
  stepping.End();
  co_yield WaitForLessons();

  DiceBoard board = DiceBoard::Current();
  const DiceBoard::LapEnd end = board.EndLap();
  if (end.IsEventComplete) {
    const auto rewards = std::make_shared<Busy>(HoldBack(end.EventReward ? end.EventReward->goods : Goods{}));
    const CommandDelegate farewell =
        Commands::Sequence(MayFail("the end of the event", ShowOverview(end)), Commands::Do([rewards] {
                             rewards->End();
                             DiceBoard::Current().EndEvent();
                           }));
    RunBeyondScreen(Coroutine([farewell] { return ShowBoardGameLeftoverDice(farewell); }));
    isOver_ = true;
    co_return;
  }
  if (end.IsBoardComplete) {
    co_yield MayFail("a finished board", Coroutine([this, tile, end] { return CompleteBoard(tile, end); }));
  } else if (end.HasRestarted) {
    co_yield MayFail("a new lap", Coroutine([this, tile] { return RestartLap(tile); }));
  }
  if (CloseWithoutBoard()) co_return;
  co_yield WaitForSeconds(0.2);
  UpdateDiceButtons();
  pathBoard_->UpdatePlayer(DiceBoard::Current().CurrentTileIndex());
}

// --- what lies on the stone

Routine PopupBoardGameBoard::TakeReward(int step) {
  const std::optional<Bundle> reward = DiceBoard::Current().Land();
  BoardTile& tile = pathBoard_->AtStep(step);
  if (reward && tile.Color() != RewardColor::None) {
    PlayAudio(SoundOf(tile.Color()));
    co_yield MayFail("a reward of the board", Coroutine([this, tile = Handle(tile), reward = *reward] {
                       return ShowReward(tile, reward);
                     }));
    co_yield Manager()->GiftPacks(reward->definedCollectablesPacks);
  } else if (tile.IsFinishCup()) {
    PlayAudio(SoundEffectType::BGRewardsCatTrophy);
    const auto mark =
        std::ranges::find_if(boardProgressionItems_, [](const auto& item) { return !item->IsFilled(); });
    if (mark != boardProgressionItems_.end())
      co_yield MayFail("the board's trophy", Commands::Defer([tile = Handle(tile), mark = *mark] {
                         return tile->TakeReward(mark, {});
                       }));
  }
}

Routine PopupBoardGameBoard::ShowReward(Handle<BoardTile> tile, Bundle reward) {
  if (AmountOf(reward, GoodTypes::Dice) > 0) {
    const auto impact =
        WhileAlive(*this, [this] { StartRoutine(Commands::PlayScaleHighlight(diceTransform_)); });
    co_yield Parallel(Commands::DelayedAction(1.0 / 3,
                                              [this] {
                                                UpdateDiceAmount();
                                                UpdateDiceButtons();
                                              }),
                      tile->TakeReward({}, diceTarget_, impact));
    co_return;
  }
  const Busy bar = BorrowPlayerBar();
  StepBack(AmountOf(reward, GoodTypes::Gold));
  co_yield tile->TakeReward({}, {});
}

// It takes the place of the chapter's sign.
Busy PopupBoardGameBoard::BorrowPlayerBar() {
  if (!TopBar::Instance()) return {};
  const auto slide = [this](float y, double delay) {
    if (!Object().IsActive()) return;
    const auto move = Commands::ChangeTo(ToAnchorRef(slideTop_), glm::vec2(0, y), 0.3, Ease::InOutSin());
    Commands::RunOn(Commands::Sequence(Commands::WaitForSecondsSafe(delay), move), *this);
  };
  slide(slideTop_->Size().y + 100, 0);
  const auto shown = std::make_shared<Busy>(TopBar::ShowPlayerBar(Object()));
  return Busy([shown, slideBack = WhileAlive(*this, [slide] { slide(0, 0.25); })] {
    shown->End();
    slideBack();
  });
}

// --- the end of a lap

Routine PopupBoardGameBoard::RestartLap(int from) {
  co_yield WaitForSeconds(0.5);
  co_yield LeaveBoard(from);
  co_yield RevealBoard(false);
  if (IsInFTUE()) co_yield WaitForSeconds(1);
}

CommandDelegate PopupBoardGameBoard::LeaveBoard(int from) {
  pathBoard_->AtStep(from).FinishGlow();
  PlayAudio(SoundEffectType::BGPlayerDespawns);
  return pathBoard_->Player().Despawn();
}

Routine PopupBoardGameBoard::CompleteBoard(int from, DiceBoard::LapEnd end) {
  if (end.IsChapterComplete) {
    co_yield Parallel(ShowOverview(end), Commands::DelayedAction(0.5, [this] {
                        pathBoard_->Clear();
                        pathBoard_->Player().SetVisible(false);
                        if (!CloseWithoutBoard()) ShowChapter();
                      }));
  } else {
    co_yield WaitForSeconds(0.5);
    co_yield LeaveBoard(from);
    co_yield pathBoard_->DespawnTiles();
  }
  co_yield WaitForSeconds(0.5);
  if (!CloseWithoutBoard()) co_yield RevealBoard(BuildBoard());
}

CommandDelegate PopupBoardGameBoard::ShowOverview(const DiceBoard::LapEnd& end) {
  auto data = std::make_shared<ChapterOverviewData>();
  data->isChapterCompleted = end.IsChapterComplete;
  if (end.ChapterReward) data->heldReward = std::make_shared<Busy>(HoldBack(end.ChapterReward->goods));
  return ShowAndWait<PopupChapterOverview>(data);
}

Routine PopupBoardGameBoard::Trip() {
  if (!IsShowingAnimation()) co_yield ShowOverview({});
}

}  // namespace Quorvel
