#include "player/configuration/QuorvelConfigurable.h"

#include <map>
#include <unordered_map>

#include "base/Clock.h"
#include "base/Text.h"
#include "core/extension/DateTimeExtension.h"
#include "core/Logger.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"

namespace Quorvel {

RECORD(StartData, startTimestamp, startCron)
RECORD(EndData, endTimestamp, endCron, durationInMs)
RECORD(CooldownData, onlyOnce, onlyOncePerSubId, seconds, startCooldownSeconds)
RECORD(ConfigurableItem, id, numericId, subId, start, end, useLocalTime, cooldown, placement, segmentationId,
       reminderCooldown, clampByEndDate)

namespace {

constexpr ConfigurableItem::Window never{Extension::MaxEpochMs, Extension::MinEpochMs};

// Read once: items are asked all the time. None, logged once, for a text that is no schedule.
const CronExpression* FindSchedule(const std::string& text) {
  static std::unordered_map<std::string, std::optional<CronExpression>> schedules;
  const auto [place, isNew] = schedules.try_emplace(text);
  if (isNew) {
    auto schedule = CronExpression::Parse(text);
    if (schedule) {
      place->second = *std::move(schedule);
    } else {
      Logger::Log(LogCode::ConfigurationLoadError, schedule.error(), text.substr(0, 100));
    }
  }
  return place->second ? &*place->second : nullptr;
}

std::int64_t AsConfigured(std::int64_t timestamp, bool isLocal) {
  const auto moment = isLocal ? Extension::ToValidDateTime(timestamp, true) : std::nullopt;
  return moment ? Extension::ToUnixMS(*moment) : timestamp;
}

// While an item runs, its start is the last one before the next end.
std::optional<DateTime> FindStart(const CronExpression& schedule, DateTime base,
                                  const std::optional<DateTime>& nextEnd) {
  const auto next = schedule.GetNextOccurrence(base);
  if (!nextEnd || (next && *next <= *nextEnd)) return next;
  return Extension::GetPreviousOccurrence(schedule, *nextEnd);
}

}  // namespace

ConfigurableItem::Window ConfigurableItem::GetTimestamps(std::optional<std::int64_t> startedTimestamp) const {
  const DateTime base =
      startedTimestamp ? Extension::ToValidDateTime(*startedTimestamp).value_or(UtcNow()) : UtcNow();
  const auto fixedEnd =
      end && end->endTimestamp ? std::optional(AsConfigured(*end->endTimestamp, useLocalTime)) : std::nullopt;
  std::optional<DateTime> cronEnd;
  if (end && !IsBlank(end->endCron)) {
    const CronExpression* schedule = FindSchedule(end->endCron);
    if (!schedule) return never;
    cronEnd = schedule->GetNextOccurrence(base);
  }

  Window window{0, cronEnd ? Extension::ToUnixMS(*cronEnd) : fixedEnd.value_or(Extension::MaxEpochMs)};
  if (startedTimestamp) {
    window.Start = *startedTimestamp;
    if (end && end->durationInMs) {
      const auto bounded = [](std::int64_t ms) {
        return std::clamp(ms, -Extension::MaxEpochMs, Extension::MaxEpochMs);
      };
      window.End = bounded(*startedTimestamp) + bounded(*end->durationInMs);
      if (clampByEndDate && fixedEnd) window.End = std::min(window.End, *fixedEnd);
    }
    return window;
  }
  if (!start) return window;
  if (start->startTimestamp) window.Start = AsConfigured(*start->startTimestamp, useLocalTime);
  if (IsBlank(start->startCron)) return window;
  const CronExpression* schedule = FindSchedule(start->startCron);
  if (!schedule) return never;
  if (const auto cronStart = FindStart(*schedule, base, cronEnd))
    window.Start = Extension::ToUnixMS(*cronStart);
  return window;
}

bool IsPeriod(std::int64_t start, std::int64_t end) {
  const auto isInSeconds = [](std::int64_t time) { return time > 1'000'000'000 && time < 10'000'000'000; };
  return start <= end && !isInSeconds(start) && !isInSeconds(end);
}

bool HasSoundTimes(const ConfigurableItem& item) {
  const StartData start = item.start.value_or(StartData());
  const EndData end = item.end.value_or(EndData());
  const auto isSchedule = [](const std::string& text) { return IsBlank(text) || FindSchedule(text); };
  if (!isSchedule(start.startCron) || !isSchedule(end.endCron)) return false;
  constexpr std::int64_t minute = 60'000, hour = 60 * minute;
  const std::int64_t duration = end.durationInMs.value_or(hour);
  // Days in seconds would be a few odd minutes.
  const bool isDuration = duration >= hour || (duration > 0 && duration % minute == 0);
  if (isDuration &&
      IsPeriod(start.startTimestamp.value_or(0), end.endTimestamp.value_or(Extension::MaxEpochMs)))
    return true;
  Logger::Log(LogCode::ConfigurationLoadError, "ends before it begins, or has times in seconds", item.id);
  return false;
}

bool ConfigurableItem::IsInsideDateRange() const {
  const std::int64_t now = Clock::UtcNow();
  return GetStartTimestamp() <= now && now <= GetEndTimestamp();
}

std::string ConfigurableItem::GetSubId() const {
  if (!subId.empty()) return subId;
  const DateTime time = Extension::ToValidDateTime(GetTimestamps().Start).value_or(Extension::ToDateTime(0));
  const auto day = std::chrono::floor<std::chrono::days>(time);
  const std::chrono::year_month_day date(day);
  return fmt::format("{}_{:04}{:02}{:02}{:02}", GetConfigurableType(), static_cast<int>(date.year()),
                     static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()),
                     std::chrono::floor<std::chrono::hours>(time - day).count());
}

bool ConfigurableItem::IsValidPlacement(Placements at, bool isLevelWon) const {
  if (!placement || !placement->popup || !placement->popup->reminder) return false;
  const PlacementData::Popup::Reminder& reminder = *placement->popup->reminder;
  const ShopTriggerData shop = reminder.shop.value_or(ShopTriggerData());
  switch (at) {
    case Placements::MenuOnetime:
      return reminder.onMenuOnce.value_or(false);
    case Placements::Foreground:
      return reminder.foreground.value_or(false);
    case Placements::OpenShop:
      return shop.open.value_or(false);
    case Placements::CloseShopNoBuy:
      return shop.closeShopNoBuy.value_or(false);
    case Placements::CloseShopBuy:
      return shop.closeShopBuy.value_or(false);
    case Placements::AfterLevel:
      return reminder.afterLevel.value_or(false) || (isLevelWon && reminder.levelWon.value_or(false));
    case Placements::OnNewWorld:
      return reminder.onNewWorld.value_or(false);
    default:
      return false;
  }
}

bool ConfigurableItem::FitsSegmentation(bool resultWhenUnset) const {
  return segmentationId.empty() ? resultWhenUnset : Lookups::Configuration()->IsInSegment(segmentationId);
}
bool ConfigurableItem::FitsInVersionSegmentation(bool resultWhenUnset) const {
  if (segmentationId.empty()) return resultWhenUnset;
  const SegmentationData* segment = Lookups::Configuration()->GetSegmentationDataById(segmentationId);
  return segment && Lookups::Configuration()->IsInVersionRange(*segment);
}

const std::string& ConfigurableItem::GetKey(int numericId, int variantId) {
  static std::map<std::pair<int, int>, std::string> keysCache;
  std::string& key = keysCache[{numericId, variantId}];
  if (key.empty()) key = fmt::format("{}-{}", numericId, variantId);
  return key;
}

}  // namespace Quorvel
