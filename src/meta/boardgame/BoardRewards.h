#pragma once

#include <map>

#include "base/Decimal.h"
#include "base/Random.h"
#include "core/types/Bundle.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGameFTUEData.h"
#include "meta/boardgame/BoardPath.h"

namespace Quorvel {

class Player;

enum class RewardColor { None, Regular, Medium, Top };  // stored: add new ones at the end

struct PlacedReward {
  std::string BundleId;
  RewardColor Color = RewardColor::None;
  friend bool operator==(const PlacedReward&, const PlacedReward&) = default;
};
using PlacedRewards = std::map<int, PlacedReward>;  // by tile

// Draws the rewards of a board: first on its way, then in its finish zone, each colour up to its share of the
// tiles and its budget. What lies there already counts and stays.
class BoardRewards {
 public:
  BoardRewards(const Player& player, const BoardPath& path, Random& random)
      : player_(player), path_(path), random_(random) {}

  // With the lesson's arrangement, if it runs.
  PlacedRewards Draw(const BoardGame::SubChapter& board, int attempt, PlacedRewards placed,
                     std::span<const FTUE_Step> lesson = {});

 private:
  struct Candidate {
    std::shared_ptr<const Bundle> bundle;
    Decimal worth;
    std::vector<std::string> items;  // the first one is what players see of it
  };
  using Candidates = std::vector<Candidate>;
  using Filter = std::function<bool(const Candidate&)>;
  // Of the way or the finish zone, while it is being filled.
  struct Zone {
    std::vector<int> tiles;
    int count = 0;  // before the lesson took some away
    std::vector<FTUE_Step> forced;
    std::set<std::string> usedBundles, usedItems;
  };
  void Fill(bool isFinish, const std::vector<std::string>& ruleIds, int attempt,
            std::span<const FTUE_Step> lesson);
  void FillColor(Zone& zone, const BoardGame::RewardConfig& rule, RewardColor color);
  Candidates CandidatesOf(const BoardGame::RewardConfig& rule) const;
  const Candidate* Choose(const Candidates& candidates, Decimal budget, const Filter& fits);
  // Rather something new.
  const Candidate* ChooseFor(const Zone& zone, const Candidates& candidates, Decimal budget);

  const Player& player_;
  const BoardPath& path_;
  Random& random_;
  PlacedRewards placed_;
};

}  // namespace Quorvel
