#include "model/sampling/GameSampler.h"

#include "base/Files.h"
#include "base/Log.h"
#include "core/Assert.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "model/Game.h"
#include "model/sampling/GameExtension.h"

namespace Quorvel::Sampling {
namespace {

// A policy that buys too little may never win. So many lost plays say that it can't.
constexpr int MaxPlays = 1000;

LevelParameter Describe(std::string name, const GameDefinition& definition,
                        const SampleParameter& parameter) {
  Random random(static_cast<std::uint64_t>(parameter.StockCardCountSeed));
  return {.Name = std::move(name), .StockCardCount = GetStockCardCount(definition, random)};
}

struct Figures {
  double custom = 0;
  int plays = 0;
  PlayResult last;
};

// One sample: one play, or plays until one is won.
class Sample {
 public:
  Sample(const GameSampler& sampler, const SampleParameter& parameter, const GameDefinition& definition)
      : sampler_(sampler),
        parameter_(parameter),
        definition_(definition),
        isOnePlay_(parameter.SampleType == SampleType::TargetClearanceVerification) {}

  std::expected<Figures, std::string> Run() {
    Figures figures;
    do {
      if (figures.plays == MaxPlays) return std::unexpected("Can Not Win");
      double ignored = 0;  // a single play looks at no spending
      Game game(Prepare());
      const auto played =
          PlayWithParameters(game, parameter_, sampler_.CurrentCost, isOnePlay_ ? ignored : spending_);
      if (!played) return std::unexpected(played.error());
      figures.last = *played;
      ++figures.plays;
    } while (!isOnePlay_ && !figures.last.won);
    figures.custom = isOnePlay_ ? figures.last.clearance : spending_;
    return figures;
  }

 private:
  GameParameters Prepare() {
    GameParameters game;
    stockSize_ = Random(static_cast<std::uint64_t>(parameter_.StockCardCountSeed));
    game.stockCardCountRandom = &stockSize_;
    game.gameDefinition = &definition_;
    game.levelTuning = sampler_.CurrentLevelTuning;
    game.stockCut = game.minStockLeft = 0;
    game.actionCountToFlameMove = sampler_.ActionCountToFlameMove.value_or(game.actionCountToFlameMove);

    const double targetSpend = isOnePlay_ ? 1 : TargetSpend();
    game.artParameter = ArtParameter::ForLevel(
        [this] { return spending_; }, targetSpend,
        isOnePlay_ ? parameter_.TargetClearance : TargetClearance(spending_ / targetSpend));
    game.artParameter.ArtTuning = sampler_.CurrentArtTuning;
    return game;
  }

  double TargetClearance(double spendShare) const {
    const std::size_t cards = definition_.Board ? definition_.Board->Cards.size() : 0;
    return ArtSystem::GetTargetValue(spendShare, sampler_.CurrentLevelTuning.HighestTarget(cards));
  }

  double TargetSpend() const {
    const double factor = parameter_.IsCrownRunLevel ? parameter_.CrownRunFactor : 1;
    return sampler_.CurrentCost.levelEntry.value_or(0) * parameter_.LevelFactor * factor;
  }

  const GameSampler& sampler_;
  const SampleParameter& parameter_;
  const GameDefinition& definition_;
  const bool isOnePlay_;
  Random stockSize_{0};
  double spending_ = 0;
};

}  // namespace

SampleResult GameSampler::SampleGame(const SampleParameter& parameter, const LevelParameter& level,
                                     const GameDefinition& definition) const {
  SampleResult result{.SampleParameter = parameter, .LevelParameter = level};
  result.CustomResults.definedTarget = level.Target;

  // Each sample has a place of its own, so that results don't depend on who was faster.
  std::vector<std::expected<Figures, std::string>> samples(
      static_cast<std::size_t>(std::max(0, parameter.SampleAmount)));
  std::atomic<std::size_t> next = 0;
  const auto work = [&] {
    for (std::size_t i = next++; i < samples.size(); i = next++) {
      if (Seed) Extension::SeedRandom(*Seed + i);
      try {
        samples[i] = Sample(*this, parameter, definition).Run();
      } catch (const std::exception& error) {
        samples[i] = std::unexpected(error.what());
      }
    }
  };
  {
    const auto threads = std::min<std::size_t>(std::max(1, parameter.ThreadCount), samples.size());
    std::vector<std::jthread> workers;
    for (std::size_t i = 0; i < threads; ++i) workers.emplace_back(work);
  }

  for (const auto& sample : samples) {
    if (!sample) {
      Log::Write(LogChannel::Exception, fmt::format("Sampling {}: {}", level.Name, sample.error()));
      result.AddException(sample.error());
    } else {
      const PlayResult& last = sample->last;
      result.AddResult(sample->custom, last.score, last.gold, last.countedDraws);
      result.plays += sample->plays;
    }
  }
  if (IsVerbosing) Log::Message("{}", result.ToString());
  return result;
}

SampleResult GameSampler::SampleLevelForCompletion(const SampleParameter& parameter,
                                                   const LevelParameter& level,
                                                   const GameDefinition& definition) const {
  GameSampler plain = *this;
  plain.CurrentCost = {.levelEntry = 0, .wildcard = 0, .undo = {0}, .cardDraw = {0}};
  plain.CurrentLevelTuning = {.remainingCardsCount = 0};
  SampleResult result = plain.SampleGame(parameter, level, definition);
  const bool canWin = !(result.ExceptionRate() > 0);
  if (result.Count() > 0 && definition.CanWin && *definition.CanWin != canWin)
    result.SetCanWinChangeFlag(canWin);
  return result;
}

GameSampler::Task GameSampler::SampleLevel(std::shared_ptr<const GameDefinition> definition,
                                           const SampleParameter& parameter) const {
  return std::async(std::launch::async, [sampler = *this, definition, parameter] {
    return sampler.SampleGame(parameter, Describe(definition->Name, *definition, parameter), *definition);
  });
}

GameSampler::Task GameSampler::SampleLevel(std::filesystem::path path, const SampleParameter& parameter,
                                           bool canWin) const {
  return std::async(std::launch::async, [sampler = *this, path, parameter, canWin] {
    Assert::IsFalse(path.empty(), "path.empty()");
    Assert::IsTrue(exists(path), [&] { return path.string() + " does not exist"; });
    const std::lock_guard guard(GetLock(path));
    const auto text = Files::Read(path);
    Assert::IsTrue(text && !text->empty(), [&] { return path.string() + " is empty"; });
    if (!text) throw std::runtime_error(text.error());
    const auto definition = ReadLevel(*text);
    if (!definition) throw std::runtime_error(path.string() + ": " + definition.error());
    const LevelParameter level = Describe(path.stem().string(), **definition, parameter);
    return canWin ? sampler.SampleLevelForCompletion({.PlayType = PlayType::BuyWildcardsUntilWon}, level,
                                                     **definition)
                  : sampler.SampleGame(parameter, level, **definition);
  });
}

std::mutex& GameSampler::GetLock(const std::filesystem::path& path) {
  static std::mutex locksObject;
  static std::map<std::filesystem::path, std::mutex> locks;  // its entries never move or go
  const std::lock_guard guard(locksObject);
  return locks[path];
}

}  // namespace Quorvel::Sampling
