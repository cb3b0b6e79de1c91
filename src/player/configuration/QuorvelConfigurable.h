#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/types/Placements.h"

namespace Quorvel {

// Times are UTC milliseconds, schedules are those of CronExpression.
struct StartData {
  std::optional<std::int64_t> startTimestamp;
  std::string startCron;
};
struct EndData {
  std::optional<std::int64_t> endTimestamp;
  std::string endCron;
  std::optional<std::int64_t> durationInMs;  // counted from when the player got it
};
struct CooldownData {
  std::optional<bool> onlyOnce;
  std::optional<bool> onlyOncePerSubId;  // the popup shows once in each run of the item
  std::vector<int> seconds;              // between its popups; the last one repeats
  std::optional<int> startCooldownSeconds;
};

// What the configuration offers for a time: an event, an offer, a micro event, a popup of its own accord.
class ConfigurableItem {
 public:
  std::string id;
  int numericId = 0;  // shared by the variants of an item
  std::string subId;
  std::optional<StartData> start;
  std::optional<EndData> end;
  bool useLocalTime = false;  // fixed times are those of the player's own clock
  std::optional<CooldownData> cooldown;
  std::optional<PlacementData> placement;
  std::string segmentationId;
  int reminderCooldown = 0;     // minutes
  bool clampByEndDate = false;  // a duration never leads beyond the fixed end

  virtual ~ConfigurableItem() = default;

  struct Window {
    std::int64_t Start = 0, End = 0;
  };
  // For a player who got it at that moment, or in general. A schedule that can't be read leaves an item
  // without a time in which it runs.
  Window GetTimestamps(std::optional<std::int64_t> startedTimestamp = {}) const;
  virtual std::int64_t GetStartTimestamp() const { return GetTimestamps().Start; }
  virtual std::int64_t GetEndTimestamp() const { return GetTimestamps().End; }
  virtual bool IsInsideDateRange() const;
  // Names the current run: each occurrence of a schedule has its own.
  virtual std::string GetSubId() const;
  virtual std::string GetConfigurableType() const { return id; }
  virtual bool IsValidPlacement(Placements at, bool isLevelWon = false) const;
  virtual bool IsValid() const { return true; }
  virtual bool HasValidBundles(double /*goldFactor*/) const { return true; }
  virtual bool HasValidLevel() const { return true; }
  virtual std::optional<int> ReachedLevelNumber() const { return {}; }  // from its conditions

  // Whether the player belongs to the item's group. The given answer when it names none.
  bool FitsSegmentation(bool resultWhenUnset) const;
  bool FitsInVersionSegmentation(bool resultWhenUnset) const;

  static const std::string& GetKey(int numericId, int variantId);  // "12-3"
};

// Whether people may have meant its times: its schedules are some, it ends behind its start, and a duration
// below an hour is in whole minutes. Else it would end for everybody who has it.
[[nodiscard]] bool HasSoundTimes(const ConfigurableItem& item);
// The same of two fixed times. Seconds in place of milliseconds lie in the spring of 1970.
[[nodiscard]] bool IsPeriod(std::int64_t start, std::int64_t end);

// With the conditions under which it starts. They tell `reachedLevelNumber`.
template <class Condition>
class QuorvelConfigurable : public ConfigurableItem {
 public:
  std::optional<Condition> triggers;
  std::optional<int> ReachedLevelNumber() const override {
    return triggers ? triggers->reachedLevelNumber : std::nullopt;
  }
};

}  // namespace Quorvel
