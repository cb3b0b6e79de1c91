/*
 * Turns the figures of many samples into statistics and writes them as JSON together with the
 * parameters of the run. SampleResult::AddResult feeds four lists in step, while failed samples
 * are kept only as messages. ToString then has each list write its own section. Writing sorts the
 * lists in place, so the order in which samples came in is lost afterwards.
 */
#include "model/sampling/SampleResult.h"

#include "base/Records.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "model/dealing/Mathd.h"

namespace Quorvel::Sampling {

ENUM(PlayType, DontBuy, OnlyBuyDrawCardsOnce, OnlyBuyDrawCardsOnceWhenClose, BuyDrawCardsUntilWon,
     OnlyBuyWildcardOnce, OnlyBuyWildcardOnceWhenClose, BuyWildcardsUntilWon)
ENUM(SampleType, TargetClearanceVerification, EconomyVerification, RequiredDrawsClearance)
RECORD(SampleParameter, SampleAmount, ThreadCount, SampleType, PlayType, CloseClearance, TargetClearance,
       LevelFactor, IsCrownRunLevel, StockCardCountSeed, CrownRunFactor, StartDrawCountsClearance, StartSpend)
RECORD(LevelParameter, Name, StockCardCount, Target)

namespace {

constexpr double noNumber = std::numeric_limits<double>::quiet_NaN();

}  // namespace

std::string SampleParameter::ToString() const { return ToJson(*this).Write(2); }
std::string LevelParameter::ToString() const { return ToJson(*this).Write(2); }

double ResultList::Min() const { return results.empty() ? noNumber : std::ranges::min(results); }
double ResultList::Max() const { return results.empty() ? noNumber : std::ranges::max(results); }
// Needs no check for an empty list, because 0.0 / 0.0 already gives NaN.
double ResultList::Average() const {
  return std::accumulate(results.begin(), results.end(), 0.0) / static_cast<double>(results.size());
}
double ResultList::StdDev() const { return results.empty() ? noNumber : Extension::StdDev(results); }

// Interpolates between the two sorted results around the place that p falls on. With 5 results and
// p = 0.9 the place is 3.6, so the value is 0.4 of results[3] plus 0.6 of results[4]. At p = 1
// there is no next result and the last one is returned.
double ResultList::Percentile(double p) {
  if (results.empty()) return noNumber;
  std::ranges::sort(results);
  const double place = static_cast<double>(results.size() - 1) * Float64Extension::Clamp01(p);
  const auto i = static_cast<std::size_t>(place);
  const double rest = place - static_cast<double>(i);
  return i + 1 < results.size() ? results[i] * (1 - rest) + rest * results[i + 1] : results[i];
}

double ResultList::Target(double t) const {
  if (results.empty() || !definedTarget) return noNumber;
  // The band includes its ends and narrows as t grows: for a target of 200, t = 0.5 accepts 100 to
  // 300 and t = 1 only exactly 200.
  const double band = (1 - t) * *definedTarget;
  const auto hits = std::ranges::count_if(results, [&](double result) {
    return *definedTarget - band <= result && result <= *definedTarget + band;
  });
  return static_cast<double>(hits) / static_cast<double>(results.size());
}

void ResultList::WriteTo(Json& writer) {
  const auto table = [](auto&& of) {
    Json json = Json::MakeObject();
    for (const int percent : {100, 99, 95, 90, 80, 70, 60, 50, 25, 0})
      json.Set(fmt::format("{}", percent), of(percent / 100.0));
    return json;
  };
  writer = Json::MakeObject();
  writer.Set("Min", Min());
  writer.Set("Max", Max());
  writer.Set("Average", Average());
  writer.Set("StdDev", StdDev());
  if (definedTarget) writer.Set("Target", table([this](double t) { return Target(t); }));
  writer.Set("Percentile", table([this](double p) { return Percentile(p); }));
}

// Count() includes the failed samples, so 245 results and 5 exceptions give 5 / 250 = 0.02.
double SampleResult::ExceptionRate() const { return static_cast<double>(exceptions.size()) / Count(); }

// Entries at the same index of the four lists belong to one sample, until WriteTo sorts each list
// by itself.
void SampleResult::AddResult(double custom, double score, double gold, int countedDraws) {
  ++count;
  CustomResults.AddResult(custom);
  ScoreResults.AddResult(score);
  GoldResults.AddResult(gold);
  DrawsResults.AddResult(countedDraws);
}

std::string SampleResult::ToString() {
  Json json = Json::MakeObject();
  json.Set("SampleParameter", ToJson(SampleParameter));
  json.Set("LevelParameter", ToJson(LevelParameter));
  json.Set("Count", Count());
  json.Set("ExceptionRate", ExceptionRate());
  for (const auto& [name, list] : {std::pair("CustomResults", &CustomResults),
                                   {"ScoreResults", &ScoreResults},
                                   {"GoldResults", &GoldResults},
                                   {"DrawsResults", &DrawsResults}})
    list->WriteTo(json.Set(name, Json()));
  return json.Write(2);
}

}  // namespace Quorvel::Sampling
