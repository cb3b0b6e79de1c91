#include "debug/tabs/DebugTriggerInfo.h"

#include "core/extension/DateTimeExtension.h"

namespace Quorvel {

std::string RunReport(const TriggerConfigurable& item, const TriggerItemSetting& setting) {
  const std::int64_t started = setting.StartedTimestamp.Value();
  const auto cooldown = setting.CooldownUntilDateTime();
  return fmt::format(
      "- startTimestamp: {}\n- endTimestamp: {}\n- startedTimestamp: {}\n- expectedEndTimestamp: {}\n"
      "- cooldownUntil: {}\n- onlyOnce?: {}, alreadyShown?: {}\n",
      DateText(item.GetStartTimestamp()), DateText(item.GetEndTimestamp()),
      started > 0 ? DateText(started) : "Not started", DateText(setting.GetEndTimestamp(item)),
      cooldown ? Extension::ToAnalyticsDateString(*cooldown) : "Not on cooldown",
      FlagText(item.cooldown && item.cooldown->onlyOnce == true), FlagText(setting.ActivatedBefore()));
}

void GiveDuration(const TriggerConfigurable& item) {
  auto& end = const_cast<TriggerConfigurable&>(item).end;
  if (end && end->durationInMs) return;
  constexpr std::int64_t fiveMinutes = 300'000;
  const auto window = item.GetTimestamps();
  if (!end) end.emplace();
  end->durationInMs = Extension::IsValidEpochMs(window.End) ? window.End - window.Start : fiveMinutes;
}

}  // namespace Quorvel
