/*
 * Describes the board game's configuration to the record system, turns a board's path string into
 * stretches of tiles, and answers whether the event runs and which lessons the player has had. The
 * configuration holds a path only as text; GetPathway parses it on request and returns either the
 * stretches or a message with the faulty word.
 */
#include "meta/boardgame/BoardGame.h"

#include "base/Text.h"
#include "base/Types.h"
#include "framework/config/ConfigSection.h"
#include "framework/config/GameConfiguration.h"
#include "meta/boardgame/BoardGamePopups.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "player/Bundles.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "tutorial/BoardGameFTUEs.h"
#include "tutorial/PlayedFTUEs.h"

namespace Quorvel {

// Direction and TileStretch have no entry here, because GetPathway builds them from the pathWay
// string.
ENUM(BoardGame::RewardType, Regular, Medium, Top)
RECORD(BoardGame::SubChapter, distributedShards, shardsPerDice, minDiceRolls, maxDiceRolls, pathWay,
       rewardsRulesRegular, rewardsRulesFinish)
RECORD(BoardGame::Chapter, id, subChapters, completionBundleId)
RECORD(BoardGame::RewardConfig, fill, dollarValue, bundles)
RECORD(BoardGame::Rewards, ruleId, tryIndex, segmentationId, rewards)
RECORD(BoardGame::ConfigValues, chapters, rewards)
RECORD_OF(BoardGame, QuorvelEvent, skin, reminderTimeSeconds, chapterIds, fullCompletionBundleId,
          payoutPer100Dice, infoPages)

namespace {

// Only these capitals count: a small 'r' gives no direction, and GetPathway then refuses the whole
// path.
std::optional<BoardGame::Direction> DirectionOf(char letter) {
  using enum BoardGame::Direction;
  switch (letter) {
    case 'D':
      return Down;
    case 'L':
      return Left;
    case 'R':
      return Right;
    case 'U':
      return Up;
    default:
      return std::nullopt;
  }
}

template <class... Lessons>
bool WereFTUEsHad() {
  return (WasFTUEHad<Lessons>(Lookups::Progress()) && ...);
}

// A path comes from a server: no board that fits a screen is longer.
constexpr int longestPath = 100;

}  // namespace

// Reads one word per comma: a direction letter, a length and an optional F. "R4,U3,L3,U3F" gives
// four stretches with 13 tiles together, the last marked as finish. An empty path or a trailing
// comma leaves an empty word and is refused.
std::expected<std::vector<BoardGame::TileStretch>, std::string> BoardGame::SubChapter::GetPathway() const {
  std::vector<TileStretch> path;
  int tiles = 0;
  std::string_view rest = pathWay;
  while (true) {
    const std::size_t end = std::min(rest.find(','), rest.size());
    std::string_view word = rest.substr(0, end);
    // Quotes from rest, not from word, because word has lost its letter and its F by the time a
    // bad length is found.
    const auto refuse = [&] {
      return std::unexpected(fmt::format("\"{}\" in the path \"{}\"", rest.substr(0, end), pathWay));
    };
    const auto direction = word.empty() ? std::nullopt : DirectionOf(word.front());
    if (!direction) return refuse();
    const bool isFinish = word.ends_with('F');
    // A word that ends in F has at least two characters here, since a lone "F" was refused as a
    // direction, so size - 2 cannot wrap around. "U3F" leaves "3".
    word = word.substr(1, word.size() - (isFinish ? 2 : 1));
    const auto length = ToNumber<int>(word);
    // The limit holds for the sum of the stretches: after "R60" a "U50" is refused, as only 40
    // tiles remain. Comparing with the remainder also keeps a huge length from overflowing the
    // sum.
    if (!length || *length < 0 || *length > longestPath - tiles) return refuse();
    tiles += *length;
    path.push_back({*direction, *length, isFinish});
    if (end == rest.size()) return path;
    rest.remove_prefix(end + 1);
  }
}

const ClassInfo* BoardGame::GetEntryPopupType() const { return &PopupBoardGameEvent::StaticClass(); }
const ClassInfo* BoardGame::GetEntryLesson() const { return &FTUE_BoardGame_Step1_1::StaticClass(); }
PopupData BoardGame::GetEntryPopupData() const {
  auto data = std::make_shared<BoardGamePopupData>();
  // The popup gets its own copy of the event, and its type stays at the default, Start.
  data->config = std::make_shared<BoardGame>(*this);
  return data;
}

const BoardGame::ConfigValues& BoardGame::ConfigValues::Of(const GameConfigurationWrapper& configuration) {
  return ConfigSection<ConfigValues>(configuration, &GameConfigData::boardGameConfigurationValues);
}

int BoardGame::GoldOf(const std::string& bundleId) {
  const auto bundle = Lookups::Configuration()->GetBundleById(bundleId);
  return bundle ? GetGoldValue(*bundle, 0) : 0;
}

bool IsBoardGameActive() { return IsEventActive(*Lookups::Progress().BoardGame); }
bool CanGrantDice() {
  return IsBoardGameActive() && WereFTUEsHad<FTUE_BoardGame_Step1_1, FTUE_BoardGame_Step1_2>();
}
// Unlike CanGrantDice, this looks only at the lessons, so it can be true while no board game runs.
bool IsAllBoardGameFTUECompleted() {
  return WereFTUEsHad<FTUE_BoardGame_Step1_1, FTUE_BoardGame_Step1_2, FTUE_BoardGame_Step2,
                      FTUE_BoardGame_Step3>();
}

}  // namespace Quorvel
