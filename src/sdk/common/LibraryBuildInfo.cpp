#include "sdk/common/LibraryBuildInfo.h"

#include "base/Files.h"
#include "base/Records.h"
#include "sdk/common/Log.h"

namespace Kelvora {
namespace {

struct LibraryVersions {
  std::string AppVersion;
  LibraryBuildInfo::Table Libraries;
};

const Logger& BuildLog() {
  static const Logger log("Kelvora.CommonSdk.Utils.LibraryBuildInfo");
  return log;
}

LibraryBuildInfo::Table BuiltIn() {
  struct Library {
    const char *Name, *Version;
    std::int64_t BuildTime;
  };
  constexpr Library libraries[]{{"Kelvora.CommonSdk", "1.63.0", 1721066063270},
                                {"Kelvora.Avro.Core", "1.8.38", 1650575576673},
                                {"Kelvora.AppleAdNetworkSdk", "3.8.1", 1729185195170},
                                {"Kelvora.AnalyticsSdk", "5.1.0", 1727896536191},
                                {"Kelvora.AuthSdk", "4.7.1", 1729009182055},
                                {"Kelvora.ComplianceSdk", "2.0.3", 1723741847157},
                                {"Kelvora.ProfanityFilterSdk", "1.3.0", 1725641561163},
                                {"Kelvora.CcpaSdk", "4.4.0", 1632354146597},
                                {"Kelvora.RuvexSdk", "2.17.0", 1717095589481},
                                {"JsonWebToken", "3.0.0", 1666280345597}};
  LibraryBuildInfo::Table table;
  for (const Library& library : libraries)
    table[library.Name] = {.Name = library.Name, .Version = library.Version, .BuildTime = library.BuildTime};
  return table;
}

std::optional<LibraryVersions> Read(const std::filesystem::path& path) {
  std::error_code ignored;
  if (!std::filesystem::exists(path, ignored)) return std::nullopt;
  std::string problem;
  if (const auto json = Quorvel::Files::ReadJson(path)) {
    LibraryVersions versions;
    Quorvel::Reading reading;
    if (Quorvel::FromJson(*json, versions, reading) && reading.Problems.empty()) return versions;
    problem = reading.Problems.empty() ? "another kind" : reading.Problems[0];
  } else {
    problem = json.error();
  }
  BuildLog().Warn("An error occurred parsing file {}: {}", path.string(), problem);
  return std::nullopt;
}

}  // namespace

const LibraryBuildInfo::Table& LibraryBuildInfo::Get() {
  if (list_) return *list_;
  if (storePath_.empty()) return list_.emplace(BuiltIn());
  const std::filesystem::path path = storePath_ / ".library-versions.json";
  const LibraryVersions versions{appVersion_, BuiltIn()};
  const auto isWhole = [&](const Table& table) {  // a damaged file may lack some
    return std::ranges::all_of(versions.Libraries,
                               [&](const auto& one) { return table.Contains(one.first); });
  };
  if (auto known = Read(path); known && known->AppVersion == appVersion_ && isWhole(known->Libraries))
    return list_.emplace(std::move(known->Libraries));
  const auto written = Quorvel::Files::Write(path, Quorvel::ToJson(versions).Write(2),
                                             Quorvel::Files::Readers::Everyone, Quorvel::Files::Flush::Later);
  if (!written) BuildLog().Error("An error occurred saving file {}: {}", path.string(), written.error());
  return list_.emplace(versions.Libraries);
}

const BuildInfo& LibraryBuildInfo::ForAssembly(const std::string& name) {
  if (const BuildInfo* info = Get().Find(name)) return *info;
  throw std::out_of_range("No library has the name " + name);
}

}  // namespace Kelvora

RECORD(Kelvora::BuildInfo, Name, Version, BuildTime, Organization, Dependencies, OptionalDependencies)
RECORD(Kelvora::LibraryVersions, AppVersion, Libraries)
