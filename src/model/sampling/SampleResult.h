#pragma once

#include <exception>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"

// What a run of the level sampler measures, and its figures.
namespace Quorvel::Sampling {

// What the automatic player does with an empty stock. "WhenClose" asks for a clearance of CloseClearance.
enum class PlayType {
  DontBuy,
  OnlyBuyDrawCardsOnce,
  OnlyBuyDrawCardsOnceWhenClose,
  BuyDrawCardsUntilWon,
  OnlyBuyWildcardOnce,
  OnlyBuyWildcardOnceWhenClose,
  BuyWildcardsUntilWon
};

enum class SampleType {
  TargetClearanceVerification,  // one play: the clearance that it reaches
  EconomyVerification,          // plays until one is won: the gold spent on all of them
  RequiredDrawsClearance        // the same, and counts the late refills
};

struct SampleParameter {
  int SampleAmount = 250;
  int ThreadCount = 2;  // samples that run at the same time, at most
  ::Quorvel::Sampling::SampleType SampleType = Sampling::SampleType::TargetClearanceVerification;
  ::Quorvel::Sampling::PlayType PlayType = Sampling::PlayType::DontBuy;
  double CloseClearance = 0.8;
  double TargetClearance = 0.8;  // what the draw luck aims at in a clearance verification
  double LevelFactor = 1.5;      // target spend as a multiple of the entry cost
  bool IsCrownRunLevel = false;
  int StockCardCountSeed = 0;
  double CrownRunFactor = 1;              // on entry cost and target spend
  double StartDrawCountsClearance = 0.8;  // refills above it are counted
  double StartSpend = 1;                  // only reported
  std::string ToString() const;
};

struct LevelParameter {
  std::string Name;
  int StockCardCount = 0;
  std::optional<double> Target;
  std::string ToString() const;
};

// Figures of all samples. Statistics of none are no number.
struct ResultList {
  std::vector<double> results;
  std::optional<double> definedTarget;

  void AddResult(double result) { results.push_back(result); }
  double Min() const;
  double Max() const;
  double Average() const;
  double StdDev() const;
  double Percentile(double p);    // sorts the results
  double Target(double t) const;  // the share of results within (1 - t) of the defined target
  Json WriteTo();
};

// The figures of a run. Its samples add to it from several threads.
class SampleResult {
 public:
  SampleResult(SampleParameter sampleParameter, LevelParameter levelParameter);

  void AddResult(double custom, double score, double gold, double countedDraws);
  void AddException(const std::string& error);
  void SetCanWinChangeFlag(bool canWin) { CanWinChangedFlag = canWin; }
  int Count() const { return count + static_cast<int>(exceptions.size()); }
  double ExceptionRate() const;
  std::string ToString();  // all of it, as indented JSON

  const Sampling::SampleParameter SampleParameter;
  const Sampling::LevelParameter LevelParameter;
  std::vector<std::string> exceptions;  // what ended samples
  int count = 0;                        // samples that ended with figures
  ResultList CustomResults, ScoreResults, GoldResults, DrawsResults;
  std::optional<bool> CanWinChangedFlag;  // the level's own CanWin is wrong: this is right

 private:
  std::mutex lock_;
};

}  // namespace Quorvel::Sampling
