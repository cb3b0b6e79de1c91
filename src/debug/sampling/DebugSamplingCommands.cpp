#include "debug/sampling/DebugSamplingCommands.h"

#include "base/IsReady.h"
#include "base/Text.h"
#include "debug/commands/DebugProgressCommands.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "framework/MainThreadDispatcher.h"
#include "model/sampling/GameSampler.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/flow/Busy.h"
#include "presentation/levels/DynamicContentManager.h"
#include "tutorial/StartGold.h"

namespace Quorvel {

COMPONENT(DebugSamplingCommands, Component,
          FIELDS(sampleInitSpent_, sampleClearansStartCount_, sampleLvlStart_, sampleLvlEnd_),
          METHODS(SampleForDraws, SampleAllLevelsForDraws))

namespace {

using Sampling::GameSampler;

BusyFlag samples;  // one run at a time: each takes all cores

GameSampler SamplerForThisLevel() {
  const auto configuration = Lookups::Configuration();
  return {.CurrentCost = configuration->GetCurrentCost(),
          .CurrentLevelTuning = configuration->GetCurrentLevelTuning(),
          .ActionCountToFlameMove = configuration->ActionCountToFlameMove()};
}

void Collect(GameSampler::Task& task, std::vector<Sampling::SampleResult>& results) {
  try {
    results.push_back(task.get());
  } catch (const std::exception& error) {
    Log::Error("A level can't be sampled: {}", error.what());
  }
}

// The menu may close meanwhile, so the game's own services run this. It waits on the main thread for plays
// that go on beside it.
Routine SampleOne(GameSampler sampler, std::shared_ptr<const GameDefinition> level,
                  Sampling::SampleParameter parameter) {
  const Busy running = samples.Hold(), spinner = ShowSpinner();
  GameSampler::Task task = sampler.SampleLevel(std::move(level), parameter);
  while (!IsReady(task)) co_yield nullptr;
  std::vector<Sampling::SampleResult> results;
  Collect(task, results);
}

// Each level is played with its own prices and tuning, which follow from where the player stands. Few at a
// time: when the program ends it waits for those that have begun.
Routine SampleRange(int first, int end, Sampling::SampleParameter parameter) {
  constexpr std::size_t most = 4;
  const Busy running = samples.Hold(), spinner = ShowSpinner();
  RuntimeLevelsFile& levels = DataFramework::Instance()->DynamicContentManager().Levels();
  std::vector<GameSampler::Task> tasks;
  std::vector<Sampling::SampleResult> results;
  const auto collectDone = [&] {
    std::erase_if(tasks, [&](GameSampler::Task& task) {
      if (!IsReady(task)) return false;
      Collect(task, results);
      return true;
    });
  };
  StartGold::Credit();  // before a new player is moved on
  StartGold::Release();
  for (int index = first; index < end && index < levels.Count(); ++index) {
    while (tasks.size() >= most || (levels.IsConverting() && !levels.PeekLvl(index))) {
      co_yield nullptr;
      collectDone();
    }
    const std::shared_ptr<const GameDefinition> level = levels.GetLevel(index);
    if (!level) continue;
    UserProgress& progress = Lookups::Progress();
    progress.SetProgress(index, index);
    progress.LastRewardedStep.SetValue(index);  // the map has nothing to pay for
    tasks.push_back(SamplerForThisLevel().SampleLevel(level, parameter));
  }
  while (!tasks.empty()) {
    co_yield nullptr;
    collectDone();
  }
  DebugProgressCommands::MoveTo(Lookups::Progress().CurrentLevelNumber(), Lookups::Progress().Stars.Value());
  for (const std::string& message : DrawsReport(std::move(results))) Log::Message("{}", message);
}

}  // namespace

std::optional<Sampling::SampleParameter> DebugSamplingCommands::ReadParameter() const {
  const auto spent = ToNumber<double>(sampleInitSpent_->Text()),
             clearance = ToNumber<double>(sampleClearansStartCount_->Text());
  if (!spent || !clearance) {
    Log::Error("Spent and clearance are numbers, as 0 and 0.8");
    return std::nullopt;
  }
  return Sampling::SampleParameter{.SampleType = Sampling::SampleType::RequiredDrawsClearance,
                                   .PlayType = Sampling::PlayType::BuyDrawCardsUntilWon,
                                   .StartDrawCountsClearance = *clearance,
                                   .StartSpend = *spent};
}

void DebugSamplingCommands::SampleForDraws() {
  if (!CurrentLevel) return Log::Warning("No level to sample");
  const auto parameter = ReadParameter();
  if (!parameter || samples.IsHeld()) return;
  GameSampler sampler = SamplerForThisLevel();
  sampler.IsVerbosing = true;
  const Cost& cost = sampler.CurrentCost;
  if (cost.levelEntry.value_or(0) < 1 && std::ranges::none_of(cost.cardDraw, [](int c) { return c > 0; }))
    Log::Warning("Costs are 0, you are on level {}, switch to different level if not intended",
                 Lookups::Progress().LevelIndex());
  RunBeyondScreen(SampleOne(std::move(sampler), CurrentLevel, *parameter), RoutineTime::Unscaled);
}

void DebugSamplingCommands::SampleAllLevelsForDraws() {
  const auto parameter = ReadParameter();
  const auto start = ToNumber<int>(sampleLvlStart_->Text()), end = ToNumber<int>(sampleLvlEnd_->Text());
  if (!start || !end) return Log::Error("The levels to sample are numbers, as 1 and 20");
  if (!parameter || samples.IsHeld()) return;
  const auto [low, high] = std::minmax(*start, *end);
  RunBeyondScreen(SampleRange(std::max(low, 1) - 1, std::max(high, 1) - 1, *parameter),
                  RoutineTime::Unscaled);
}

}  // namespace Quorvel
