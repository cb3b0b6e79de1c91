#include <cmath>
#include <ranges>

#include "debug/sampling/DebugSamplingCommands.h"

namespace Quorvel {

std::vector<std::string> DrawsReport(std::vector<Sampling::SampleResult> results) {
  constexpr std::size_t linesInMessage = 100;
  // A level that nobody could win has no figures, and stands at the end.
  const auto order = [](const Sampling::SampleResult& result) {
    const auto rank = [](double figure) { return std::isnan(figure) ? -1 : figure; };
    return std::pair(rank(result.DrawsResults.Max()), rank(result.DrawsResults.Average()));
  };
  std::ranges::stable_sort(results, std::ranges::greater(), order);
  std::vector<std::string> messages;
  for (std::size_t i = 0; i < results.size(); ++i) {
    const Sampling::ResultList& draws = results[i].DrawsResults;
    if (i % linesInMessage == 0) {
      messages.emplace_back();
    } else {
      messages.back() += '\n';
    }
    messages.back() +=
        fmt::format("{} {} {} {}", results[i].LevelParameter.Name, draws.Max(), draws.Average(), draws.Min());
  }
  return messages;
}

}  // namespace Quorvel
