#include "model/sampling/SampleResult.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/Types.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "core/extension/JsonExtension.h"

namespace Quorvel::Sampling {

ENUM(PlayType, DontBuy, OnlyBuyDrawCardsOnce, OnlyBuyDrawCardsOnceWhenClose, BuyDrawCardsUntilWon,
     OnlyBuyWildcardOnce, OnlyBuyWildcardOnceWhenClose, BuyWildcardsUntilWon)
ENUM(SampleType, TargetClearanceVerification, EconomyVerification, RequiredDrawsClearance)
RECORD(SampleParameter, SampleAmount, ThreadCount, SampleType, PlayType, CloseClearance, TargetClearance,
       LevelFactor, IsCrownRunLevel, StockCardCountSeed, CrownRunFactor, StartDrawCountsClearance, StartSpend)
RECORD(LevelParameter, Name, StockCardCount, Target)

namespace {

constexpr double none = std::numeric_limits<double>::quiet_NaN();
constexpr std::array<std::pair<const char*, double>, 10> shares{{{"100", 1},
                                                                 {"99", 0.99},
                                                                 {"95", 0.95},
                                                                 {"90", 0.9},
                                                                 {"80", 0.8},
                                                                 {"70", 0.7},
                                                                 {"60", 0.6},
                                                                 {"50", 0.5},
                                                                 {"25", 0.25},
                                                                 {"0", 0}}};

template <class F>
Json ForEachShare(F&& figure) {
  Json::Object members;
  for (const auto& [name, share] : shares) members.push_back({name, figure(share)});
  return Json(std::move(members));
}

}  // namespace

std::string SampleParameter::ToString() const { return Extension::ToJson(*this, 2); }
std::string LevelParameter::ToString() const { return Extension::ToJson(*this, 2); }

double ResultList::Min() const { return results.empty() ? none : std::ranges::min(results); }
double ResultList::Max() const { return results.empty() ? none : std::ranges::max(results); }
double ResultList::Average() const {
  return results.empty()
             ? none
             : std::accumulate(results.begin(), results.end(), 0.0) / static_cast<double>(results.size());
}
double ResultList::StdDev() const { return results.empty() ? none : Extension::StdDev(results); }

double ResultList::Percentile(double p) {
  if (results.empty()) return none;
  std::ranges::sort(results);
  const double place = static_cast<double>(results.size() - 1) * p;
  const auto low = static_cast<std::size_t>(place);
  const double rest = place - static_cast<double>(low);
  return low + 1 < results.size() ? results[low] * (1 - rest) + rest * results[low + 1] : results[low];
}

double ResultList::Target(double t) const {
  if (results.empty() || !definedTarget) return none;
  const double band = (1 - t) * *definedTarget;
  const auto hits = std::ranges::count_if(results, [&](double result) {
    return result >= *definedTarget - band && result <= *definedTarget + band;
  });
  return static_cast<double>(hits) / static_cast<double>(results.size());
}

Json ResultList::WriteTo() {
  Json::Object members{{"Min", Min()}, {"Max", Max()}, {"Average", Average()}, {"StdDev", StdDev()}};
  if (definedTarget)
    members.push_back({"Target", ForEachShare([this](double t) { return Json(Target(t)); })});
  members.push_back({"Percentile", ForEachShare([this](double p) { return Json(Percentile(p)); })});
  return Json(std::move(members));
}

SampleResult::SampleResult(Sampling::SampleParameter sampleParameter, Sampling::LevelParameter levelParameter)
    : SampleParameter(std::move(sampleParameter)), LevelParameter(std::move(levelParameter)) {
  CustomResults.definedTarget = LevelParameter.Target;
}

void SampleResult::AddResult(double custom, double score, double gold, double countedDraws) {
  const std::scoped_lock lock(lock_);
  ++count;
  CustomResults.AddResult(custom);
  ScoreResults.AddResult(score);
  GoldResults.AddResult(gold);
  DrawsResults.AddResult(countedDraws);
}

void SampleResult::AddException(const std::string& error) {
  const std::scoped_lock lock(lock_);
  exceptions.push_back(error);
}

double SampleResult::ExceptionRate() const {
  return static_cast<double>(exceptions.size()) / static_cast<double>(Count());
}

std::string SampleResult::ToString() {
  const std::scoped_lock lock(lock_);
  return Json(Json::Object{{"SampleParameter", ToJson(SampleParameter, {.OmitDefaults = true})},
                           {"LevelParameter", ToJson(LevelParameter, {.OmitDefaults = true})},
                           {"Count", Count()},
                           {"ExceptionRate", ExceptionRate()},
                           {"CustomResults", CustomResults.WriteTo()},
                           {"ScoreResults", ScoreResults.WriteTo()},
                           {"GoldResults", GoldResults.WriteTo()},
                           {"DrawsResults", DrawsResults.WriteTo()}})
      .Write(2);
}

}  // namespace Quorvel::Sampling
