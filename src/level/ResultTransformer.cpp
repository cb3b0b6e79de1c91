#include "level/ResultTransformer.h"

#include "commands/Commands.h"
#include "core/Assert.h"

namespace Quorvel {

ResultTransformer::ResultTransformer(PlaybackHandlerFunc playbackHandler)
    : playbackHandler_(std::move(playbackHandler)) {
  Assert::IsNotNull(playbackHandler_, "playbackHandler != null");
}

CommandDelegate ResultTransformer::Play(const ResultPointer& result) const {
  return Commands::Coroutine([handler = playbackHandler_, result] { return handler(result); });
}

CommandDelegate ResultTransformer::Transform(const std::vector<ResultPointer>& results,
                                             const PlaybackOrders& orders) const {
  Assert::IsFalse(results.empty(), "results.Any()");
  struct Group {
    float Delay = 0;
    CommandList Commands;
  };
  std::map<int, Group> groups;
  int last = 0;
  for (const auto& [kind, order] : orders) last = std::max(last, order.order + 1);
  for (const ResultPointer& result : results) {
    const auto found = orders.find(result->Kind);
    const PlaybackOrder order = found == orders.end() ? PlaybackOrder{last, 0} : found->second;
    Group& group = groups.try_emplace(order.order, Group{order.delay, {}}).first->second;
    if (group.Delay > 0 && !group.Commands.empty()) {
      group.Commands.push_back(Commands::WaitForSecondsSafe(group.Delay));
    }
    group.Commands.push_back(Play(result));
  }
  CommandList sequence;
  for (auto& [order, group] : groups) {
    sequence.push_back(group.Delay > 0 ? Commands::Sequence(std::move(group.Commands))
                                       : Commands::Parallel(std::move(group.Commands)));
  }
  return Commands::Sequence(std::move(sequence));
}

}  // namespace Quorvel
