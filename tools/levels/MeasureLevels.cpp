// Plays levels many times and says how hard and how costly they are.
//
//   measure_levels                       all levels, as a table
//   measure_levels --levels 5-12         some of them
//   measure_levels --only wins            no more than how often each level is won
//   measure_levels --samples 1000        plays for each figure (400)
//   measure_levels --write FILE          also what their documents get, by name (tools/levels/measure.py)
#include <cstdio>
#include <thread>

#include "base/Files.h"
#include "base/Random.h"
#include "base/Types.h"
#include "model/definitions/ValidationLevelsFile.h"
#include "model/LevelTuningFile.h"
#include "model/sampling/GameExtension.h"
#include "model/sampling/GameSampler.h"

using namespace Quorvel;
using namespace Quorvel::Sampling;

namespace {

struct Options {
  int First = 1, Last = std::numeric_limits<int>::max(), Samples = 400;
  std::string Output;
  bool OnlyWins = false;
};

// The keys of DataDict are target factors: how many entry costs a player may spend before the draw luck helps
// fully. Its figures count what was spent in entry costs, too.
struct Measured {
  bool CanWin = false;
  double TargetData = 0, TargetDouble = 0;
  OrderedMap<double, GameDefinition::Data> DataDict;
  OrderedMap<double, double> DoubleDict;
};
RECORD(Measured, CanWin, TargetData, TargetDouble, DataDict, DoubleDict)

constexpr std::array factors{1.0, 1.5, 2.5, 4.0, 6.0};
constexpr double usualFactor = 1.5;
constexpr double threeStars = 25;  // the best quarter of the wins gets them

double Rounded(double value) { return std::nearbyint(value * 100) / 100; }

// A level of the game: its index decides how many cards the stock gets, here as for players.
struct Level {
  const GameDefinition& Definition;
  int Index;
};

SampleResult Play(const GameSampler& sampler, const Level& level, int samples, PlayType play, double factor,
                  bool looksAhead = false) {
  return sampler.SampleGame({.SampleAmount = samples,
                             .ThreadCount = static_cast<int>(std::thread::hardware_concurrency()),
                             .SampleType = SampleType::EconomyVerification,
                             .PlayType = play,
                             .LooksAhead = looksAhead,
                             .LevelFactor = factor,
                             .StockCardCountSeed = level.Index},
                            {.Name = level.Definition.Name}, level.Definition);
}

Measured Measure(const GameSampler& sampler, const Level& level, int samples) {
  const double entry = *sampler.CurrentCost.levelEntry;
  const SampleResult completion =
      sampler.SampleLevelForCompletion({.SampleAmount = samples,
                                        .PlayType = PlayType::BuyWildcardsUntilWon,
                                        .StockCardCountSeed = level.Index},
                                       {.Name = level.Definition.Name}, level.Definition);
  Measured measured{.CanWin = completion.exceptions.empty(), .TargetDouble = threeStars};
  double least = 0;
  for (const double factor : factors) {
    SampleResult result = Play(sampler, level, samples, PlayType::OnlyBuyDrawCardsOnceWhenClose, factor);
    const ResultList& spent = result.CustomResults;
    // Whoever is helped later never spends less; where samples say so it is chance.
    least = std::max(least, spent.Average() / entry);
    measured.DataDict[factor] = {Rounded(spent.Min() / entry), Rounded(spent.Max() / entry), Rounded(least),
                                 Rounded(spent.StdDev() / entry)};
    if (factor != usualFactor) continue;
    measured.TargetData = measured.DataDict[factor].Average;
    for (const double percentile : {0.0, 10.0, 25.0, 50.0, 75.0, 90.0, 100.0}) {
      measured.DoubleDict[percentile] = std::nearbyint(result.ScoreResults.Percentile(percentile / 100));
    }
  }
  return measured;
}

// In percent, of levels played without buying anything.
double ShareOfWins(const SampleResult& result, double entry) {
  const std::vector<double>& spent = result.CustomResults.results;
  return 100.0 * static_cast<double>(std::ranges::count(spent, entry)) / static_cast<double>(spent.size());
}

std::expected<Options, std::string> ReadOptions(const std::vector<std::string>& arguments) {
  Options options;
  for (std::size_t i = 0; i + 1 < arguments.size(); i += 2) {
    const std::string& name = arguments[i];
    const char* value = arguments[i + 1].c_str();
    bool isGood = true;
    if (name == "--write") {
      options.Output = value;
    } else if (name == "--only") {
      isGood = options.OnlyWins = value == std::string_view("wins");
    } else if (name == "--samples") {
      isGood = std::sscanf(value, "%d", &options.Samples) == 1 && options.Samples > 0;
    } else if (name == "--levels") {
      const int found = std::sscanf(value, "%d-%d", &options.First, &options.Last);
      if (found == 1) options.Last = options.First;
      isGood = found >= 1;
    } else {
      isGood = false;
    }
    if (!isGood) return std::unexpected(fmt::format("cannot use {} {}", name, value));
  }
  if (arguments.size() % 2 != 0) return std::unexpected("a value is missing after " + arguments.back());
  return options;
}

std::expected<void, std::string> Run(const Options& options) {
  const auto document = Files::ReadJson(GAME_ASSETS_FOLDER "/config/levelTuning.json");
  if (!document) return std::unexpected(document.error());
  const auto tuning = LevelTuningFile::Read(*document);
  if (!tuning) return std::unexpected("levelTuning.json: " + tuning.error());
  const auto levelsText = Files::Read(GAME_PACKED_FOLDER "/levels/levels.txt");
  if (!levelsText) return std::unexpected(levelsText.error());
  const auto levels = ValidationLevelsFile::Open(*levelsText);
  if (!levels) return std::unexpected(levels.error());

  tuning->UseBoardCombos();
  if (!tuning->cost.levelEntry) return std::unexpected("levelTuning.json gives no price for a level");
  GameSampler sampler{.CurrentCost = tuning->cost, .Seed = 1};
  if (!options.OnlyWins)
    fmt::print("{:>5}  {:<22} {:>5} {:>5} {:>5} {:>5} {:>5} {:>6} {:>5} {:>5}\n", "level", "name", "cards",
               "stock", "won %", "ahead", "plays", "spends", "gold", "stars");
  OrderedMap<std::string, Measured> all;
  for (int number = std::max(options.First, 1); number <= std::min(options.Last, levels->Count()); ++number) {
    const auto read = levels->GetLevel(number - 1);
    if (!read) return std::unexpected(fmt::format("level {}: {}", number, read.error()));
    const Level level{**read, number - 1};
    const std::string& name = level.Definition.Name;
    sampler.CurrentLevelTuning = tuning->For(number - 1);
    const SampleResult plain = Play(sampler, level, options.Samples, PlayType::DontBuy, usualFactor);
    if (plain.CustomResults.results.empty()) {
      return std::unexpected(fmt::format("level {} ({}) is never won", number, name));
    }
    const SampleResult ahead = Play(sampler, level, options.Samples, PlayType::DontBuy, usualFactor, true);
    const double entry = *tuning->cost.levelEntry;
    const double won = ShareOfWins(plain, entry), wonAhead = ShareOfWins(ahead, entry);
    if (options.OnlyWins) {
      fmt::print("{:>5}  {:<22} {:>5.0f} {:>5.0f}\n", number, name, won, wonAhead);
      continue;
    }
    const Measured measured = Measure(sampler, level, options.Samples);
    all[name] = measured;
    Random stockSize(static_cast<std::uint64_t>(level.Index));
    fmt::print("{:>5}  {:<22} {:>5} {:>5} {:>5.0f} {:>5.0f} {:>5.1f} {:>6.2f} {:>5.0f} {:>5.0f}{}\n", number,
               name, level.Definition.Board->Cards.size(), GetStockCardCount(level.Definition, stockSize),
               won, wonAhead, static_cast<double>(plain.plays) / plain.count, measured.TargetData,
               plain.GoldResults.Average(), *measured.DoubleDict.Find(75.0),
               measured.CanWin ? "" : "  can get stuck for good");
    std::fflush(stdout);
  }
  if (options.Output.empty()) return {};
  return Files::Write(options.Output, ToJson(all).Write(1) + "\n");
}

}  // namespace

int main(int argc, char** argv) {
  const auto options = ReadOptions({argv + 1, argv + argc});
  const auto done = options ? Run(*options) : std::unexpected(options.error());
  if (done) return 0;
  fmt::print(stderr, "{}\n", done.error());
  return 1;
}
