#include "backend/BackendLog.h"

#include "base/Log.h"
#include "base/Records.h"
#include "core/services/LambdaAnalytics.h"

namespace Quorvel {

RECORD(BackendLog, log, logLevel, captureTrace)

namespace {

std::optional<LogChannel> ChannelOf(std::string_view level) {
  constexpr std::pair<std::string_view, LogChannel> levels[] = {
      {"verbose", LogChannel::Message}, {"warning", LogChannel::Warning}, {"error", LogChannel::Error}};
  std::string name(level);
  std::ranges::transform(name, name.begin(),
                         [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
  for (std::size_t i = 0; i < std::size(levels); ++i)
    if (name == levels[i].first || name == std::to_string(i)) return levels[i].second;
  return {};
}

}  // namespace

void BackendLog::Log(std::string_view arn, std::string_view guid) const {
  const auto channel = ChannelOf(logLevel);
  if (!channel) return;
  const std::string text = log.Write();
  Log::Write(*channel, fmt::format("[LambdaLog] {}(Request {}) - {}", arn, guid, text));
  if (auto* analytics = Service<ILambdaAnalytics>::Get())
    analytics->FireLambdaLog({logLevel, captureTrace, text, std::string(arn), std::string(guid)});
}

}  // namespace Quorvel
