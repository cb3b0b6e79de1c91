#include "model/sampling/GameSampler.h"

#include <atomic>
#include <map>
#include <thread>

#include "base/Files.h"
#include "base/Log.h"
#include "core/Assert.h"
#include "model/sampling/GameExtension.h"

namespace Quorvel::Sampling {
namespace {

struct Settings {
  bool IsVerbosing = GameSampler::IsVerbosing;
  Cost Prices = GameSampler::CurrentCost;
  LevelTuning Tuning = GameSampler::CurrentLevelTuning;
};

// Runs `work` for 0 to count - 1.
void InParallel(int count, int threadCount, const std::function<void()>& work) {
  std::atomic<int> next = 0;
  const auto loop = [&] {
    while (next++ < count) work();
  };
  std::vector<std::jthread> threads;
  for (int i = 1; i < std::min(threadCount, count); ++i) threads.emplace_back(loop);
  loop();
}

// One sample after the other, each with levels of its own.
class Run {
 public:
  Run(const SampleParameter& parameter, const GameDefinition& level, const Settings& settings,
      SampleResult& result)
      : parameter_(parameter), level_(level), settings_(settings), result_(result) {}

  void Sample() const {
    try {
      double spent = 0;
      const Spending spending{[&] { return spent; }, [&](double gold) { spent = gold; }};
      if (parameter_.SampleType == SampleType::TargetClearanceVerification) {
        const PlayResult play = Play(spending, {[] { return 0.0; }, [](double) {}});
        result_.AddResult(play.clearance, play.score, play.gold, play.countedDraws);
        return;
      }
      PlayResult play;
      while (!play.won) play = Play(spending, spending);
      result_.AddResult(spent, play.score, play.gold, play.countedDraws);
    } catch (const std::exception& error) {
      LogException("a sampled level");
      result_.AddException(error.what());
    }
  }

 private:
  PlayResult Play(const Spending& spending, const Spending& used) const {
    Random stockCardCountRandom(static_cast<std::uint64_t>(parameter_.StockCardCountSeed));
    GameParameters parameters;
    parameters.artParameter = DrawLuck(spending);
    parameters.stockCardCountRandom = &stockCardCountRandom;
    parameters.gameDefinition = &level_;
    parameters.levelTuning = settings_.Tuning;
    parameters.stockCut = parameters.minStockLeft = 0;
    Game game(std::move(parameters));
    return PlayWithParameters(game, parameter_, settings_.Prices, used);
  }

  ArtParameter DrawLuck(const Spending& spending) const {
    ArtParameter art;
    art.GetCurrentScoreDelegate = spending.Get;
    art.IsLowerBoundActive = art.IsUpperBoundActive = true;
    if (parameter_.SampleType == SampleType::TargetClearanceVerification) {
      art.TargetScore = 1;
      art.TargetValue = parameter_.TargetClearance;
    } else {
      const double factor = parameter_.IsCrownRunLevel ? parameter_.CrownRunFactor : 1;
      art.TargetScore = settings_.Prices.levelEntry.value_or(0) * parameter_.LevelFactor * factor;
      const auto cards = static_cast<double>(level_.Board ? level_.Board->Cards.size() : 0);
      const double most = (cards - settings_.Tuning.remainingCardsCount.value_or(0)) / cards;
      art.TargetValue = ArtSystem::GetTargetValue(spending.Get() / art.TargetScore, most);
    }
    art.UpperBoundDeactivationScore = art.TargetScore;
    return art;
  }

  const SampleParameter& parameter_;
  const GameDefinition& level_;
  const Settings& settings_;
  SampleResult& result_;
};

std::shared_ptr<SampleResult> Sample(const SampleParameter& sampleParameter,
                                     const LevelParameter& levelParameter,
                                     const GameDefinition& gameDefinition, const Settings& settings) {
  auto result = std::make_shared<SampleResult>(sampleParameter, levelParameter);
  const Run run(sampleParameter, gameDefinition, settings, *result);
  InParallel(sampleParameter.SampleAmount, sampleParameter.ThreadCount, [&run] { run.Sample(); });
  if (settings.IsVerbosing) Log::Message("{}", result->ToString());
  return result;
}

std::shared_ptr<SampleResult> SampleForCompletion(const SampleParameter& sampleParameter,
                                                  const LevelParameter& levelParameter,
                                                  const GameDefinition& gameDefinition, bool isVerbosing) {
  const Settings free{isVerbosing,
                      {.levelEntry = 0, .wildcard = 0, .undo = {0}, .cardDraw = {0}},
                      {.remainingCardsCount = 0}};
  const auto result = Sample(sampleParameter, levelParameter, gameDefinition, free);
  const bool hasFailed = result->ExceptionRate() > 0;
  if (gameDefinition.CanWin && *gameDefinition.CanWin == hasFailed) result->SetCanWinChangeFlag(!hasFailed);
  return result;
}

LevelParameter Describe(std::string name, const GameDefinition& level, int seed) {
  return {std::move(name), GetStockCardCount(level, Random(static_cast<std::uint64_t>(seed)))};
}

// One lock for each file, for as long as the program runs.
std::mutex& GetLock(const std::filesystem::path& path) {
  static std::mutex locksObject;
  static std::map<std::string, std::mutex> locks;
  const std::scoped_lock lock(locksObject);
  return locks[path.string()];
}

}  // namespace

std::shared_ptr<SampleResult> GameSampler::SampleGame(const SampleParameter& sampleParameter,
                                                      const LevelParameter& levelParameter,
                                                      const GameDefinition& gameDefinition) {
  return Sample(sampleParameter, levelParameter, gameDefinition, {});
}

std::shared_ptr<SampleResult> GameSampler::SampleLevelForCompletion(const SampleParameter& sampleParameter,
                                                                    const LevelParameter& levelParameter,
                                                                    const GameDefinition& gameDefinition) {
  return SampleForCompletion(sampleParameter, levelParameter, gameDefinition, IsVerbosing);
}

GameSampler::Task GameSampler::SampleLevel(std::shared_ptr<const GameDefinition> gameDefinition,
                                           SampleParameter sampleParameter) {
  return std::async(
      std::launch::async, [level = std::move(gameDefinition), sampleParameter, settings = Settings()] {
        return Sample(sampleParameter, Describe(level->Name, *level, sampleParameter.StockCardCountSeed),
                      *level, settings);
      });
}

GameSampler::Task GameSampler::SampleLevel(std::filesystem::path path, SampleParameter sampleParameter,
                                           bool canWin) {
  return std::async(std::launch::async, [path = std::move(path), sampleParameter, canWin,
                                         settings = Settings()] {
    Assert::IsTrue(!path.empty(), "path");
    Assert::IsTrue(std::filesystem::exists(path), [&] { return fmt::format("{} exists", path.string()); });
    const std::scoped_lock lock(GetLock(path));
    const auto text = Files::Read(path);
    const auto level = text ? ReadLevel(*text) : std::unexpected(text.error());
    if (!level) throw std::runtime_error(level.error());
    const LevelParameter levelParameter =
        Describe(path.stem().string(), **level, sampleParameter.StockCardCountSeed);
    if (!canWin) return Sample(sampleParameter, levelParameter, **level, settings);
    const SampleParameter completion{.PlayType = PlayType::BuyWildcardsUntilWon};
    return SampleForCompletion(completion, levelParameter, **level, settings.IsVerbosing);
  });
}

}  // namespace Quorvel::Sampling
