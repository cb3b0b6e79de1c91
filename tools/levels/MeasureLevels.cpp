// Plays levels many times and says how they play (README.md tells what the figures should be).
//
//   measure_levels                       all levels, as a table
//   measure_levels --levels 5-12,20      some of them
//   measure_levels --samples 1000        plays of each kind of player (400)
//   measure_levels --config FOLDER       with the values of a changed copy of assets/config
//   measure_levels --write FILE          also what their documents get, by name (measure.py)
#include <cstdio>
#include <cstring>
#include <thread>
#include <unordered_set>

#include "base/Files.h"
#include "base/Random.h"
#include "base/Types.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "model/definitions/ValidationLevelsFile.h"
#include "model/sampling/GameSampler.h"
#include "model/sampling/Person.h"

using namespace Quorvel;
using namespace Quorvel::Sampling;

namespace {

struct Options {
  std::vector<std::pair<int, int>> Levels;  // from and to; none are all
  int Samples = 400;
  std::string Output, Config = GAME_ASSETS_FOLDER "/config";
};

// A level of the game: its index decides how it is tuned and how many cards the stock gets, as for players.
struct Level {
  std::shared_ptr<const GameDefinition> Definition;
  int Index;
};

// --- How it plays

constexpr int dry = 5;        // draws in a row that bring nothing
constexpr int nearly = 3;     // cards left of a level that was nearly won
constexpr int hopeless = 10;  // the same where nobody would buy help

struct Figures {
  double Plays = 0, Wins = 0, Near = 0, Hopeless = 0, Dry = 0, Draws = 0, Fitting = 0, Choices = 0, Gold = 0;

  void Add(const Attempt& attempt) {
    ++Plays;
    Wins += attempt.IsWon;
    Near += !attempt.IsWon && attempt.CardsLeft <= nearly;
    Hopeless += attempt.CardsLeft >= hopeless;
    Dry += attempt.LongestBlank >= dry;
    Draws += attempt.Draws;
    Fitting += attempt.FittingDraws;
    Choices += attempt.Choices;
    if (attempt.IsWon) Gold += attempt.Gold;
  }
  void Add(const Figures& other) {
    for (const auto member :
         {&Figures::Plays, &Figures::Wins, &Figures::Near, &Figures::Hopeless, &Figures::Dry, &Figures::Draws,
          &Figures::Fitting, &Figures::Choices, &Figures::Gold})
      this->*member += other.*member;
  }
};

// --- Special cards that do nothing

constexpr std::array idle{"bombs clear nothing",  "arrows clear nothing",         "wands clear nothing",
                          "hammers wait for ice", "wandering cards never wander", "fires never move on"};
enum SpecialKind { Bombs, Arrows, Wands, Hammers, Wanderers, Fires };
constexpr double tooIdle = 0.25;

struct Deeds {
  std::array<double, idle.size()> All{}, Idle{};

  // All that happened in one try.
  void Add(const std::vector<ResultPointer>& records) {
    std::map<std::pair<SpecialKind, int>, bool> acted;  // by card
    for (const ResultPointer& record : records) {
      if (const auto* board = Cast<Result::InitBoard>(record.get())) {
        for (const Card* card : board->Cards)
          if (card->IsMovingCard) acted[{Wanderers, card->Id}];
      } else if (const auto* move = Cast<Result::MoveCard>(record.get())) {
        acted[{Wanderers, move->CardId}] = true;
      } else if (const auto* bomb = Cast<Result::Bomb>(record.get())) {
        acted[{Bombs, bomb->SpecialCard->Id}] = !bomb->RemovedCardsWithRewards.empty();
      } else if (const auto* step = Cast<Result::ClearCards>(record.get())) {
        if (step->Location == SpecialLocation::Waste) continue;  // luck put it into the stock
        const auto kind = step->Type == ClearCardsType::MagicWand ? Wands : Arrows;
        acted[{kind, step->SpecialCard->Id}] |= !step->RemovedCardsWithRewards.empty();
      } else if (const auto* blow = Cast<Result::Defreeze>(record.get())) {
        acted.try_emplace({Hammers, blow->DefreezeCard->Id}, !blow->WasOpenBefore);
      } else if (const auto* fire = Cast<Result::UpdateFlameCards>(record.get())) {
        if (fire->BurningCard) acted[{Fires, 0}] |= fire->LastBurningCard != nullptr;
      }
    }
    for (const auto& [card, hasActed] : acted) {
      ++All[card.first];
      Idle[card.first] += !hasActed;
    }
  }
};

struct Row {
  Figures Anyhow, Average, Plans;
  Deeds Cards;  // while the average player looks on
  void Add(const Row& other) {
    for (const auto player : {&Row::Anyhow, &Row::Average, &Row::Plans}) (this->*player).Add(other.*player);
  }
};

Row Play(const LevelValues& values, const Level& level, int samples) {
  Row row;
  const auto records = std::make_shared<ResultQueue>();
  for (int seed = 1; seed <= samples; ++seed) {
    row.Anyhow.Add(TryLevel(*level.Definition, level.Index, values, playsAnyhow, seed));
    row.Average.Add(TryLevel(*level.Definition, level.Index, values, isAverage, seed, records));
    row.Cards.Add(records->DequeueAll());
    row.Plans.Add(TryLevel(*level.Definition, level.Index, values, plansAhead, seed));
  }
  return row;
}

void PrintHead() {
  fmt::print("{:>6} {:<16} {:>5} {:>5} {:>6} {:>5} {:>5}  {:>4} {:>4} {:>7}  {:>4} {:>8} {:>5}\n", "level",
             "name", "cards", "stock", "anyhow", "won", "plans", "fits", "dry", "choices", "near", "hopeless",
             "gold");
}

void Print(std::string_view label, std::string_view name, std::string_view size, const Row& row) {
  const auto share = [](double part, double whole) { return whole > 0 ? 100 * part / whole : 0; };
  const Figures& of = row.Average;
  const double losses = of.Plays - of.Wins;
  fmt::print(
      "{:>6} {:<16} {:>11} {:>6.0f} {:>5.0f} {:>5.0f}  {:>4.0f} {:>4.0f} {:>7.1f}  {:>4.0f} {:>8.0f} "
      "{:>5.0f}\n",
      label, name, size, share(row.Anyhow.Wins, row.Anyhow.Plays), share(of.Wins, of.Plays),
      share(row.Plans.Wins, row.Plans.Plays), share(of.Fitting, of.Draws), share(of.Dry, of.Plays),
      of.Choices / of.Plays, share(of.Near, losses), share(of.Hopeless, losses),
      of.Gold / std::max(of.Wins, 1.0));
}

// --- What the level's document gets

// The keys of DataDict are target factors: how many entry costs a player may spend before the draw luck helps
// fully. Its figures count what was spent in entry costs, too.
struct Measured {
  bool CanWin = false;
  double TargetData = 0, TargetDouble = 0;
  OrderedMap<double, GameDefinition::Data> DataDict;
  OrderedMap<double, double> DoubleDict;
};
RECORD(Measured, CanWin, TargetData, TargetDouble, DataDict, DoubleDict)

constexpr std::array factors{1.0, UsualTargetFactor, 2.5, 4.0, 6.0};
constexpr double threeStars = 25;  // the best quarter of the wins gets them

double Rounded(double value) { return std::nearbyint(value * 100) / 100; }

Measured Measure(const LevelValues& values, const Level& level, int samples) {
  const GameSampler sampler{.CurrentCost = values.Tuning.cost,
                            .CurrentLevelTuning = values.Tuning.For(level.Index),
                            .CurrentArtTuning = values.Luck,
                            .ActionCountToFlameMove = values.ActionCountToFlameMove,
                            .Seed = 1};
  const double entry = *values.Tuning.cost.levelEntry;
  SampleParameter parameter{.SampleAmount = samples,
                            .ThreadCount = 1,
                            .PlayType = PlayType::BuyWildcardsUntilWon,
                            .StockCardCountSeed = level.Index};
  const LevelParameter name{.Name = level.Definition->Name};
  Measured measured{
      .CanWin = sampler.SampleLevelForCompletion(parameter, name, *level.Definition).exceptions.empty(),
      .TargetDouble = threeStars};
  parameter.SampleType = SampleType::EconomyVerification;
  parameter.PlayType = PlayType::OnlyBuyDrawCardsOnceWhenClose;
  double least = 0;
  for (const double factor : factors) {
    parameter.LevelFactor = factor;
    SampleResult result = sampler.SampleGame(parameter, name, *level.Definition);
    const ResultList& spent = result.CustomResults;
    // Whoever is helped later never spends less; where samples say so it is chance.
    least = std::max(least, spent.Average() / entry);
    measured.DataDict[factor] = {Rounded(spent.Min() / entry), Rounded(spent.Max() / entry), Rounded(least),
                                 Rounded(spent.StdDev() / entry)};
    if (factor != UsualTargetFactor) continue;
    measured.TargetData = measured.DataDict[factor].Average;
    for (const double percentile : {0.0, 10.0, 25.0, 50.0, 75.0, 90.0, 100.0}) {
      measured.DoubleDict[percentile] = std::nearbyint(result.ScoreResults.Percentile(percentile / 100));
    }
  }
  return measured;
}

// --- The program

std::expected<Options, std::string> ReadOptions(const std::vector<std::string>& arguments) {
  Options options;
  for (std::size_t i = 0; i + 1 < arguments.size(); i += 2) {
    const std::string& name = arguments[i];
    const char* value = arguments[i + 1].c_str();
    bool isGood = true;
    if (name == "--write") {
      options.Output = value;
    } else if (name == "--config") {
      options.Config = value;
    } else if (name == "--samples") {
      isGood = std::sscanf(value, "%d", &options.Samples) == 1 && options.Samples > 0;
    } else if (name == "--levels") {
      for (const char* rest = value; isGood && rest; rest = std::strchr(rest, ',')) {
        if (*rest == ',') ++rest;
        auto& [first, last] = options.Levels.emplace_back();
        const int found = std::sscanf(rest, "%d-%d", &first, &last);
        if (found == 1) last = first;
        isGood = found >= 1;
      }
    } else {
      isGood = false;
    }
    if (!isGood) return std::unexpected(fmt::format("cannot use {} {}", name, value));
  }
  if (arguments.size() % 2 != 0) return std::unexpected("a value is missing after " + arguments.back());
  return options;
}

std::expected<std::unordered_set<int>, std::string> ReadHardLevels() {
  const auto map = Files::ReadJson(GAME_ASSETS_FOLDER "/config/gameConfiguration/map.json");
  if (!map) return std::unexpected(map.error());
  std::unordered_set<int> hard;
  for (const Json& path : (*map)["progressMap"]["paths"].Items())
    for (const Json& index : path["hardLevels"].Items()) hard.insert(static_cast<int>(index.Int()));
  return hard;
}

std::expected<void, std::string> Run(const Options& options) {
  const auto values = LevelValues::Read(options.Config);
  if (!values) return std::unexpected(values.error());
  if (!values->Tuning.cost.levelEntry) return std::unexpected("levelTuning.json gives no price for a level");
  values->Tuning.UseBoardCombos();
  const auto text = Files::Read(GAME_PACKED_FOLDER "/levels/levels.txt");
  if (!text) return std::unexpected(text.error());
  const auto file = ValidationLevelsFile::Open(*text);
  if (!file) return std::unexpected(file.error());
  const auto hard = ReadHardLevels();
  if (!hard) return std::unexpected(hard.error());

  std::vector<Level> levels;
  for (int index = 0; index < file->Count(); ++index) {
    const auto has = [&](const auto& range) { return range.first <= index + 1 && index < range.second; };
    if (!options.Levels.empty() && std::ranges::none_of(options.Levels, has)) continue;
    const auto definition = file->GetLevel(index);
    if (!definition) return std::unexpected(fmt::format("level {}: {}", index + 1, definition.error()));
    levels.push_back({*definition, index});
  }
  std::vector<Row> rows(levels.size());
  std::vector<Measured> measured(levels.size());
  std::atomic<std::size_t> next = 0;
  {
    std::vector<std::jthread> workers;
    for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 1U); ++i)
      workers.emplace_back([&] {
        for (std::size_t level = next++; level < levels.size(); level = next++) {
          rows[level] = Play(*values, levels[level], options.Samples);
          if (!options.Output.empty()) measured[level] = Measure(*values, levels[level], options.Samples);
        }
      });
  }

  PrintHead();
  Row all, hardOnes;
  OrderedMap<std::string, Measured> documents;
  for (std::size_t i = 0; i < levels.size(); ++i) {
    const auto& [definition, index] = levels[i];
    const bool isHard = hard->contains(index);
    all.Add(rows[i]);
    if (isHard) hardOnes.Add(rows[i]);
    Random stockSize(static_cast<std::uint64_t>(index));
    const auto stock = Game::GetStockDefinition(definition.get(), values->Luck, stockSize);
    Print(fmt::format("{}{}", isHard ? "hard " : "", index + 1), definition->Name,
          fmt::format("{:>5} {:>5}", definition->Board->Cards.size(), stock ? stock->CardCount : 0), rows[i]);
    for (std::size_t kind = 0; kind < idle.size(); ++kind) {
      const double share = rows[i].Cards.Idle[kind] / std::max(rows[i].Cards.All[kind], 1.0);
      if (share > tooIdle) fmt::print("       {:.0f} of 100 {}\n", 100 * share, idle[kind]);
    }
    if (options.Output.empty()) continue;
    documents[definition->Name] = measured[i];
    if (!measured[i].CanWin) fmt::print("       {} can get stuck for good\n", definition->Name);
  }
  if (levels.size() > 1) {
    Print("", "all", "", all);
    Print("", "hard", "", hardOnes);
  }
  if (options.Output.empty()) return {};
  return Files::Write(options.Output, ToJson(documents).Write(1) + "\n");
}

}  // namespace

int main(int argc, char** argv) {
  const auto options = ReadOptions({argv + 1, argv + argc});
  const auto done = options ? Run(*options) : std::unexpected(options.error());
  if (done) return 0;
  fmt::print(stderr, "{}\n", done.error());
  return 1;
}
