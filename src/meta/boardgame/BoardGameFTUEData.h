#pragma once

#include <span>

namespace Quorvel {

// What the lesson of the dice board has arranged: where the token goes and what lies there.
enum class FTUERewardTypes { None, Empty, AnyExceptDiceAndCard, Dice };
struct FTUE_Step {
  int prevTileIndex = 0, tileIndex = 0;
  bool ignoreRoll = false;  // only about what lies on the tile
  FTUERewardTypes rewardType = FTUERewardTypes::None;
};

struct BoardGameFTUEData {
  static constexpr int DefaultDiceAmount = 2;
  static std::span<const FTUE_Step> StepsOf(int attempt);  // of the first board; none from the third on
  static int RollFrom(int tile, int attempt);
};

}  // namespace Quorvel
