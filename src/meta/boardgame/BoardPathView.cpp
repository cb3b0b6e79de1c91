/*
 * Builds the tiles of a board on screen and plays what happens on them: tiles coming and going,
 * rewards appearing and the figure's jumps. tiles_ keeps every place in path order for the
 * animations, while steps_ holds those with a step number and is what AtStep looks up, so rewards
 * and moves are given in steps. Build has to run first, as the other methods work on the tiles it
 * made.
 */
#include "meta/boardgame/BoardPathView.h"

#include <numeric>
#include <ranges>

#include "commands/extension/SceneObjectExtension.h"
#include "core/types/Sounds.h"
#include "engine/ui/UiRect.h"
#include "framework/config/GameConfiguration.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/boardgame/BoardStepIndicator.h"
#include "meta/boardgame/DiceBoard.h"
#include "player/Bundles.h"
#include "player/Lookups.h"

namespace Quorvel {

COMPONENT(BoardPathView, Component, FIELDS(player_, boardUpgraded_, tile_))

namespace {

constexpr double betweenTiles = 1.0 / 12;
constexpr glm::vec2 tileSize{250, 300};  // with its shadow, and what stands on it

}  // namespace

void BoardPathView::Clear() {
  Extension::DestroyAll(tiles_);
  steps_.clear();
  // What a player who left in the middle of a move didn't see any more.
  for (BoardStepIndicator* number : Object().AllBelow<BoardStepIndicator>(true)) number->Object().Destroy();
  boardUpgraded_->SetActive(false);
}

void BoardPathView::Build(const DiceBoard& board, std::shared_ptr<const BoardGameAddressable> skin,
                          bool isFresh) {
  Clear();
  const std::vector<BoardPath::Place>& places = board.Path().Places();
  tiles_.resize(places.size());
  // From the top down, as the lower ones stand in front.
  std::vector<std::size_t> order(places.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, std::greater(), [&](std::size_t i) { return places[i].Position.y; });
  const Rect bounds = board.Path().Bounds();
  for (const std::size_t i : order) {
    SceneObject& object = tile_->Instantiate(&Object());
    // Centred on the object, since the path is measured from its start.
    UiRect::Of(object)->SetAnchoredPosition(places[i].Position - bounds.Center());
    BoardTile& tile = *object.Get<BoardTile>();
    tile.SetStyleValues(skin, places[i].Style, board.State().CurrentChapter.Value(), places[i].IsFinish);
    tile.UpdateImage(false);
    if (places[i].Style == BoardPath::Style::End) tile.PlaceFinishCup(isFresh);
    // A fresh board stays hidden until SpawnTiles brings in its tiles one by one.
    if (isFresh) object.SetActive(false);
    // Stored by place number, not by order of creation, so tiles_ still follows the path.
    tiles_[i] = tile;
  }
  for (std::size_t i = 0; i < places.size(); ++i) {
    if (places[i].Step) steps_.push_back(tiles_[i]);
  }
  // Whatever a server draws fits the screen.
  const glm::vec2 room = UiRect::Of(Object())->Size() / (bounds.Size() + tileSize);
  // The tighter side decides and nothing is enlarged. A board of 1350 by 900 needs 1600 by 1200
  // with tileSize; a view of 1200 by 1500 gives 0.75 and 1.25, so the scale is 0.75.
  Object().SetLocalScale(glm::vec3(std::min({room.x, room.y, 1.0f})));
}

BoardTile& BoardPathView::AtStep(int step) const {
  // A step past the end means the last tile, as CurrentTileIndex may run over it. steps_ must not
  // be empty here.
  return *steps_[static_cast<std::size_t>(std::clamp(step, 0, LastStep()))];
}

void BoardPathView::PlaceRewards(const PlacedRewards& rewards, bool areNew) {
  for (const auto& [tile, reward] : rewards) {
    if (const auto bundle = Lookups::Configuration()->GetBundleById(reward.BundleId))
      AtStep(tile).PlaceReward(UpdatedGoldCopy(*bundle, 0), reward.Color, areNew);
  }
}

Routine BoardPathView::SpawnTiles() {
  PlayAudio(SoundEffectType::BGSpawningBoard);
  for (const Handle<BoardTile>& tile : tiles_) {
    tile->SpawnTile(true);
    co_yield Commands::WaitForSeconds(betweenTiles);
  }
}
Routine BoardPathView::DespawnTiles() {
  PlayAudio(SoundEffectType::BGRemoveTiles);
  for (const Handle<BoardTile>& tile : std::views::reverse(tiles_)) {
    tile->SpawnTile(false);
    co_yield Commands::WaitForSeconds(betweenTiles);
  }
}

Routine BoardPathView::JumpStrip(bool isNewTry) {
  co_yield Commands::WaitForSeconds(0.1);
  player_->SetVisible(false);
  std::vector<Handle<BoardTile>> due;
  std::ranges::copy_if(steps_, std::back_inserter(due),
                       [](const Handle<BoardTile>& tile) { return tile->ShouldShowReward(); });
  if (due.empty()) co_return;
  co_yield Commands::ForEachParallelWithDelay(
      due,
      [](const Handle<BoardTile>& tile) {
        return Commands::Sequence(Commands::Call(tile, &BoardTile::ShowReward),
                                  Commands::WaitForSeconds(0.25));
      },
      0.25);
  co_yield Commands::WaitForSeconds(11.0 / 12);
  if (isNewTry) {
    // It may still be active from an earlier try; going off and on starts it again.
    boardUpgraded_->SetActive(false);
    boardUpgraded_->SetActive(true);
    PlayAudio(SoundEffectType::BGUpgradeBoard);
    co_yield Commands::WaitForSeconds(1);
  }
  co_yield Commands::WaitForSeconds(4.0 / 3);
}

CommandDelegate BoardPathView::MovePlayer(int from, int to) {
  // A 6 rolled on step 7 asks for 13; with a last step of 10 that leaves jumps to 8, 9 and 10,
  // numbered 1 to 3.
  to = std::min(to, LastStep());
  player_->Object().SetAsLastSibling();
  player_->SetVisible(true);
  bool isGolden = false;
  // Worked out before the jumps are made, because even the first one is told whether the move
  // leads into the finish.
  for (int i = from + 1; i <= to; ++i) isGolden |= AtStep(i).IsFinish() && !AtStep(i - 1).IsFinish();
  CommandList jumps;
  for (int i = from + 1; i <= to; ++i)
    jumps.push_back(player_->JumpTo({AtStep(i - 1), AtStep(i), i - from, i == to, isGolden}));
  if (AtStep(to).HasPrize()) jumps.push_back(Commands::WaitForSeconds(16.0 / 60));
  return Commands::Sequence(std::move(jumps));
}

}  // namespace Quorvel
