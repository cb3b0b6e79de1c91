/*
 * Holds the arranged moves of the lesson's first two attempts and turns them into rolls.
 */
#include "meta/boardgame/BoardGameFTUEData.h"

namespace Quorvel {
namespace {

using enum FTUERewardTypes;

constexpr FTUE_Step fTUE_1_Steps[] = {{0, 4, false, Empty},
                                      {4, 9, false, AnyExceptDiceAndCard},
                                      {0, 6, true, Empty},
                                      {0, 10, true, Empty},
                                      {9, 12, false, AnyExceptDiceAndCard}};
constexpr FTUE_Step fTUE_3_Steps[] = {
    {0, 6, false, AnyExceptDiceAndCard}, {6, 10, false, Dice}, {10, 15, false, None}};

}  // namespace

std::span<const FTUE_Step> BoardGameFTUEData::StepsOf(int attempt) {
  // Attempts count from 0, so the second one, attempt 1, uses fTUE_3_Steps.
  if (attempt == 0) return fTUE_1_Steps;
  if (attempt == 1) return fTUE_3_Steps;
  return {};
}

int BoardGameFTUEData::RollFrom(int tile, int attempt) {
  for (const FTUE_Step& step : StepsOf(attempt)) {
    // Attempt 0 rolls 4 from tile 0, 5 from tile 4 and 3 from tile 9. A tile without a matching
    // step gives 1.
    if (step.prevTileIndex == tile && !step.ignoreRoll) return step.tileIndex - tile;
  }
  return 1;
}

}  // namespace Quorvel
