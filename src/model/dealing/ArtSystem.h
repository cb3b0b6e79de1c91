#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/Random.h"
#include "model/dealing/Mathd.h"

// The draw luck: how lucky a level feels while it is played. A corridor runs from 0 to the target value as
// the stock is used up; above it deals should hold the player back, below it they should help.
namespace Quorvel {

class ArtSystem;

// What a deal should do: leave it to chance, hold the player back, or help.
enum class ArtForceType { None, Fall, Climb };

// The chances, by the share of the target spend that the player has spent. Spellings are those of the
// configuration.
struct ArtTuning {
  double STOCK_MIN = 0.6;  // stock size as a share of the board's cards
  double STOCK_MAX = 0.7;
  double MAX_EXTRA_BOARD_CLEARANCE = 0.5;  // how far bought stock cards can raise the target
  double FALL_TRESHHOLD = 0.5;             // where Fall ends, between the middle (0) and the upper edge (1)
  double FALL_MIN_CHANCE = 0.75;
  double FALL_MIN_SPEND = 0;
  double FALL_MIDDLE_CHANCE = 0.7;
  double FALL_MIDDLE_SPEND = 0.5;
  double FALL_MAX_CHANCE = 0.65;
  double FALL_MAX_SPEND = 1;
  double CHANGE_FALL_TO_CLIMB_CHANCE = 1.0 / 3;
  double CLIMB_TRESHHOLD = 0.5;
  double CLIMB_MIN_CHANCE = 0.4;
  double CLIMB_MIN_SPEND = 0;
  double CLIMB_MIDDLE_CHANCE = 0.6;
  double CLIMB_MIDDLE_SPEND = 0.5;
  double CLIMB_MAX_CHANCE = 0.65;
  double CLIMB_MAX_SPEND = 1;

  double GetFallChance(double scorePercentage) const;
  double GetClimbChance(double scorePercentage) const;
};

// The lucky special card that the stock may turn up.
struct ArtSpecialTuning {
  int MaxDrawCount = 1;                                                                    // per level
  std::vector<DoubleTuple> AllowChance = {{0.01, 0}, {0.05, 0.5}, {0.12, 1}, {0.2, 1.5}};  // by spend share
  // Per draw, by how far the value lags behind the lower edge.
  std::vector<DoubleTuple> DrawChance = {
      {0.05, 0}, {0.25, 0.0625}, {0.75, 0.125}, {0.9, 0.1875}, {0.95, 0.25}};
};

// A display of the system's state. It may outlive the level: it keeps Watch(), not the pointer.
class IArtIndicator {
 public:
  virtual ~IArtIndicator() = default;
  virtual void SetArtSystem(ArtSystem* artSystem) = 0;
};

struct ArtParameter {
  DoubleDelegate GetCurrentXDelegate;      // progress: the stock cards drawn
  DoubleDelegate GetMaximumXDelegate;      // all stock cards
  DoubleDelegate GetCurrentScoreDelegate;  // gold spent on the level
  DoubleDelegate GetCurrentValueDelegate;  // what is steered: the cleared share of the board
  double TargetScore = 0;                  // the spend that earns the full target
  double TargetValue = 0;                  // aimed at when the stock ends
  bool IsLowerBoundActive = false;
  std::optional<double> LowerBoundDeactivationScore;
  bool IsUpperBoundActive = false;
  std::optional<double> UpperBoundDeactivationScore;
  std::optional<::Quorvel::ArtTuning> ArtTuning;
  std::optional<::Quorvel::ArtSpecialTuning> ArtSpecialTuning;
  IArtIndicator* ArtIndicator = nullptr;  // told once, when the system is made

  // As all levels are dealt: both edges guide the deals, the upper one until the target spend is reached.
  static ArtParameter ForLevel(DoubleDelegate spend, double targetSpend, double targetValue);
};

// One per level, used by the thread that plays it. The edges switch off once and never come back on.
class ArtSystem {
 public:
  explicit ArtSystem(const ArtParameter& parameter);
  ArtSystem(const ArtSystem&) = delete;

  // Updates the values, moves the state and may draw a random number: every call counts as a deal.
  ArtForceType GetForceType();
  // True grants one lucky special card and counts it. Judges by the values of the last update.
  bool ShouldDrawSpecialCard();
  void RecalculateTargetValue();  // after new stock cards were bought
  void UpdateValues();
  void CheckUserAllowanceToDrawSpecialCard();
  void CheckBoundDeactivations();
  void CheckLowerBoundDeactivation();
  void CheckUpperBoundDeactivation();

  double ChangeFallToClimbChance() const { return ArtTuning.CHANGE_FALL_TO_CLIMB_CHANCE; }
  int LuckyDraws() const { return specialCardDrawCount_; }
  std::weak_ptr<ArtSystem> Watch() const { return life_; }  // expires with the level

  // The target value for a new level. Usable from any thread.
  static double GetTargetValue(double scorePercentage, double maxPossibleTargetValue);
  static std::optional<std::vector<std::pair<double, double>>> ConvertDoubles(
      const std::optional<std::vector<DoubleTuple>>& doubles);

  DoubleDelegate GetCurrentXDelegate, GetMaximumXDelegate, GetCurrentScoreDelegate, GetCurrentValueDelegate;
  double TargetScore, TargetValue;
  bool IsLowerBoundActive;
  std::optional<double> LowerBoundDeactivationScore;
  bool IsUpperBoundActive;
  std::optional<double> UpperBoundDeactivationScore;
  ::Quorvel::ArtTuning ArtTuning;
  ::Quorvel::ArtSpecialTuning ArtSpecialTuning;

  // As of the last update. The edges are absent while they are not active.
  double CurrentInputValue = 0;
  double CurrentOutputValue = 0;  // the corridor's middle
  std::optional<double> CurrentLowerBoundValue, CurrentUpperBoundValue;
  ArtForceType CurrentForceType = ArtForceType::None;  // kept between calls; a roll does not change it

 private:
  double SpendShare() const { return GetCurrentScoreDelegate() / TargetScore; }

  Random artSystemRandom_;
  bool allowSpecialCardDraw_ = false;
  int specialCardDrawCount_ = 0;
  const std::shared_ptr<ArtSystem> life_{this, [](ArtSystem*) {}};  // owns nothing
};

}  // namespace Quorvel
