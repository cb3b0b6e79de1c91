#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"

// What a sampling run is told, and what it finds out.
namespace Quorvel::Sampling {

// What the automatic player does when it is stuck with an empty stock.
enum class PlayType {
  DontBuy,
  OnlyBuyDrawCardsOnce,
  OnlyBuyDrawCardsOnceWhenClose,  // from CloseClearance on
  BuyDrawCardsUntilWon,
  OnlyBuyWildcardOnce,
  OnlyBuyWildcardOnceWhenClose,
  BuyWildcardsUntilWon
};

enum class SampleType {
  TargetClearanceVerification,  // one play; the figure is the clearance it reached
  EconomyVerification,          // plays until one is won; the figure is the gold spent on all of them
  RequiredDrawsClearance        // the same, and purchases above StartDrawCountsClearance are counted
};

struct SampleParameter {
  int SampleAmount = 250;
  int ThreadCount = 2;
  ::Quorvel::Sampling::SampleType SampleType = Sampling::SampleType::TargetClearanceVerification;
  ::Quorvel::Sampling::PlayType PlayType = Sampling::PlayType::DontBuy;
  double CloseClearance = 0.8;
  double TargetClearance = 0.8;  // of the draw luck, for TargetClearanceVerification
  double LevelFactor = 1.5;      // else: target spend as a multiple of the entry cost
  bool IsCrownRunLevel = false;
  int StockCardCountSeed = 0;
  double CrownRunFactor = 1;  // of the entry cost and target spend in the crown run
  double StartDrawCountsClearance = 0.8;
  double StartSpend = 1;  // only reported

  std::string ToString() const;
};

struct LevelParameter {
  std::string Name;
  int StockCardCount = 0;
  std::optional<double> Target;

  std::string ToString() const;
};

// Figures of many samples. Statistics of an empty list are no number.
struct ResultList {
  std::vector<double> results;
  std::optional<double> definedTarget;

  void AddResult(double result) { results.push_back(result); }
  double Min() const;
  double Max() const;
  double Average() const;
  double StdDev() const;
  double Percentile(double p);    // p from 0 to 1; sorts the results
  double Target(double t) const;  // the share of results that miss the target by 1 - t of it at most
  void WriteTo(Json& writer);
};

struct SampleResult {
  Sampling::SampleParameter SampleParameter;
  Sampling::LevelParameter LevelParameter;
  std::vector<std::string> exceptions;  // why samples ended without figures
  int count = 0;                        // samples with figures
  int plays = 0;                        // levels played for them
  ResultList CustomResults;             // clearance or spend, by the sample type
  ResultList ScoreResults, GoldResults, DrawsResults;
  std::optional<bool> CanWinChangedFlag;  // what the level should say of itself, when it says otherwise

  int Count() const { return count + static_cast<int>(exceptions.size()); }
  double ExceptionRate() const;
  void AddResult(double custom, double score, double gold, int countedDraws);
  void AddException(std::string error) { exceptions.push_back(std::move(error)); }
  void SetCanWinChangeFlag(bool canWin) { CanWinChangedFlag = canWin; }
  std::string ToString();
};

}  // namespace Quorvel::Sampling
