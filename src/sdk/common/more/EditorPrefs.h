#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What the tools around the service libraries keep, and how an editor lays out the common settings. A running
// game reads none of it.
namespace Kelvora {

struct PackageManagerPrefs {
  static constexpr float MinDividerPosition = 425;
  float DividerPosition = MinDividerPosition;
};
struct CommonSettingsDialogPrefs {
  static constexpr float SliderMargin = 150;
  float DividerPosition = SliderMargin;
};
struct PackageCatalogRepo {
  std::string Name;
  bool Legacy = false;
};
struct PackageCatalogPrefs {
  static constexpr std::int32_t DefaultHttpTimeout = 300'000;  // milliseconds
  std::string RepositoryApiUri = "https://packages.local/api";
  std::optional<std::int32_t> HttpTimeout;  // one that is no time at all becomes the default
  std::vector<PackageCatalogRepo> Repos{{.Name = "release"}};
  bool IncludePrereleaseVersions = false;

  void SetDefaults() {
    if (HttpTimeout && *HttpTimeout <= 0) HttpTimeout = DefaultHttpTimeout;
  }
};
struct EnginePackage {
  std::string Name, Version;
};
struct UltToolPrefs {
  std::vector<EnginePackage> ExcludedList, MatchList;
  bool UseExcludeList = false;
};
// The part of CommonSdkPrefs that an editor keeps in its project: no document "kl-settings/" holds it.
struct CommonEditorPrefs {
  PackageManagerPrefs PackageManager;
  CommonSettingsDialogPrefs SettingsDialog;
  PackageCatalogPrefs PackageCatalog;
  UltToolPrefs UltTool;
  std::optional<std::string> Version;
};

enum class TimeSpanUnits { Milliseconds, Seconds, Minutes, Hours };

struct ObjectEditorGroup {
  std::string_view Name, Label, Info;
  int Order = 0;
  bool IsDefault = false;
};
struct ObjectEditorProperty {
  std::string_view Property, Group, Label;
  std::string_view Tooltip;
  int Order = 0;
  bool Hide = false, ReadOnly = false, CustomRenderer = false, Delayed = false;
  int FieldWidth = 0;  // 0: as wide as the others
  double MinValue = std::numeric_limits<double>::lowest(), MaxValue = std::numeric_limits<double>::max();
  TimeSpanUnits Lower = TimeSpanUnits::Milliseconds, Upper = TimeSpanUnits::Hours;  // of durations
};

inline constexpr std::array CommonSdkGroups{
    ObjectEditorGroup{
        "", "", "These values hold for all games. Ask the game-services team before you change them.", 0},
    ObjectEditorGroup{"loggerControl", "", "", 1},
    ObjectEditorGroup{"http", "Http", "", 1},
    ObjectEditorGroup{"networkState", "Network State", "", 2},
    ObjectEditorGroup{"logService", "Logging Service", "", 2},
    ObjectEditorGroup{"logger", "", "", 4},
};

inline constexpr std::array CommonSdkProperties = [] {
  using enum TimeSpanUnits;
  using P = ObjectEditorProperty;
  return std::array{
      P{.Property = "LogCategories",
        .Group = "logger",
        .Tooltip = "Levels of single loggers.",
        .Order = 2,
        .CustomRenderer = true},
      P{.Property = "DefaultLogLevel",
        .Group = "logger",
        .Tooltip = "The level of all other loggers.",
        .Order = 1},
      P{.Property = "DisablePrefsLogConfig",
        .Group = "loggerControl",
        .Label = "Disable Configuration",
        .Tooltip = "Leaves the loggers as the game sets them."},
      P{.Property = "PackageManager", .Hide = true},
      P{.Property = "SettingsDialog", .Hide = true},
      P{.Property = "PackageCatalog", .Hide = true},
      P{.Property = "UltTool", .Hide = true},
      P{.Property = "Version", .Hide = true},
      P{.Property = "HasResources", .Hide = true},
      P{.Property = "NetworkStateMaxFailures",
        .Group = "networkState",
        .Label = "Max Network Failures",
        .Tooltip = "So many failures within the window count as offline.",
        .FieldWidth = 50,
        .MinValue = 1},
      P{.Property = "NetworkStateFailureWindow",
        .Group = "networkState",
        .Label = "Failure Window",
        .Tooltip = "How long a failure counts.",
        .Lower = Seconds,
        .Upper = Minutes},
      P{.Property = "NetworkStateRecheckDelay",
        .Group = "networkState",
        .Label = "Recheck Delay",
        .Tooltip = "How long nothing is sent once offline.",
        .Lower = Seconds,
        .Upper = Minutes},
      P{.Property = "HttpServiceTimeout",
        .Group = "http",
        .Label = "Default Request Timeout",
        .Tooltip = "For requests without a time-out of their own."},
      P{.Property = "HttpCacheMaxAge",
        .Group = "http",
        .Label = "Cache Max Age",
        .Tooltip = "Unused answers are dropped after this time.",
        .Lower = Minutes,
        .Upper = Hours},
      P{.Property = "HttpCacheMaxSize",
        .Group = "http",
        .Label = "Cache Max Size",
        .Tooltip = "The number of answers that are kept.",
        .FieldWidth = 100,
        .MinValue = 0},
      P{.Property = "HttpCacheMaxMemoryBytes", .Group = "http", .Label = "Cache Max Memory", .Hide = true},
      P{.Property = "HttpCacheMaxStorageBytes",
        .Group = "http",
        .Label = "Cache Max Storage",
        .Tooltip = "The room on the disk for answers.",
        .MinValue = 0},
      P{.Property = "HttpCachePruneFrequency",
        .Group = "http",
        .Label = "Cache Prune Frequency",
        .Tooltip = "How often the limits are looked after.",
        .Lower = Minutes,
        .Upper = Hours},
      P{.Property = "LogServiceCacheSize",
        .Group = "logService",
        .Label = "Cache Size",
        .Tooltip = "The number of lines that wait to be sent.",
        .FieldWidth = 75,
        .MinValue = 0,
        .MaxValue = 1000},
      P{.Property = "LogServiceMinLatency",
        .Group = "logService",
        .Label = "Minimum Latency",
        .Tooltip = "Lines go out so long after the last one.",
        .Lower = Milliseconds,
        .Upper = Seconds},
      P{.Property = "LogServiceMaxLatency",
        .Group = "logService",
        .Label = "Maximum Latency",
        .Tooltip = "Lines go out at the latest so long after the first one.",
        .Lower = Milliseconds,
        .Upper = Seconds},
      P{.Property = "LogServiceHttpTimeout",
        .Group = "logService",
        .Label = "HTTP Timeout",
        .Tooltip = "How long an answer may take.",
        .Lower = Milliseconds,
        .Upper = Seconds},
      P{.Property = "LogServiceRetryBackoff",
        .Group = "logService",
        .Label = "Retry Backoff",
        .Tooltip = "How long to wait after a failure.",
        .Lower = Milliseconds,
        .Upper = Seconds},
      P{.Property = "LogServiceMinLogLevel",
        .Group = "logService",
        .Label = "Minimum Log Level",
        .Tooltip = "Lines below it are never sent.",
        .FieldWidth = 75},
      P{.Property = "LogServiceEngineLogs",
        .Group = "logService",
        .Label = "Send Engine Logs",
        .Tooltip = "Sends the program's own log, too.",
        .FieldWidth = 75},
      P{.Property = "LogServiceLocalPersistence",
        .Group = "logService",
        .Label = "Local Persistence",
        .Tooltip = "Keeps unsent lines on the disk."},
      P{.Property = "LogServiceSamplePercentage",
        .Group = "logService",
        .Label = "Log Sample Percentage",
        .Hide = true,
        .FieldWidth = 75},
  };
}();

}  // namespace Kelvora
