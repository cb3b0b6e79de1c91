#pragma once

#include <expected>

#include "base/OrderedMap.h"
#include "meta/events/QuorvelEvent.h"
#include "presentation/popups/PageInfoPopupData.h"

namespace Quorvel {

class GameConfigurationWrapper;

// A board that dice lead over: chapters, each of several boards in their order, and a reward at the end of
// each chapter and of all.
class BoardGame : public QuorvelEvent {
 public:
  enum class Direction { Down, Left, Right, Up };
  enum class RewardType { Regular, Medium, Top };

  struct TileStretch {
    BoardGame::Direction direction{};
    int length = 0;
    bool isFinish = false;
    friend bool operator==(const TileStretch&, const TileStretch&) = default;
  };
  struct SubChapter {
    int distributedShards = 0, shardsPerDice = 0;  // on the cards of each level, and for one die
    int minDiceRolls = 0, maxDiceRolls = 0;        // in which the board should be done
    std::string pathWay;                           // "R4,U3,L3,U3F": right, up, left, and up into the finish
    std::vector<std::string> rewardsRulesRegular, rewardsRulesFinish;
    // Or what is wrong with it.
    [[nodiscard]] std::expected<std::vector<TileStretch>, std::string> GetPathway() const;
  };
  struct Chapter {
    std::string id;
    std::vector<SubChapter> subChapters;
    std::string completionBundleId;
  };
  struct RewardConfig {
    int fill = 0;           // per cent of the tiles
    float dollarValue = 0;  // of all rewards together
    std::vector<std::string> bundles;
  };
  struct Rewards {
    std::string ruleId;
    int tryIndex = 0;  // the lap it is meant for
    std::string segmentationId;
    OrderedMap<RewardType, RewardConfig> rewards;
  };
  // What all board games are made of.
  struct ConfigValues {
    std::vector<Chapter> chapters;
    std::vector<Rewards> rewards;
    static const ConfigValues& Of(const GameConfigurationWrapper& configuration);
  };
  static int GoldOf(const std::string& bundleId);  // none for one that the configuration lost

  const ClassInfo* GetEntryPopupType() const override;
  const ClassInfo* GetEntryLesson() const override;
  PopupData GetEntryPopupData() const override;

  std::string skin;
  int reminderTimeSeconds = 0;  // before its end
  std::vector<std::string> chapterIds;
  std::string fullCompletionBundleId;
  float payoutPer100Dice = 0;  // for those that are left
  std::vector<InfoValues> infoPages;
};

// What others ask of the player's board. The lessons before one give him no dice.
bool IsBoardGameActive();
bool CanGrantDice();
bool IsAllBoardGameFTUECompleted();

}  // namespace Quorvel
