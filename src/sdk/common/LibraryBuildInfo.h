#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>

#include "base/OrderedMap.h"

namespace Kelvora {

struct BuildInfo {
  using Versions = std::map<std::string, std::string>;
  std::string Name, Version;
  std::optional<std::int64_t> BuildTime;  // UTC milliseconds
  std::optional<std::string> Organization;
  std::optional<Versions> Dependencies, OptionalDependencies;
};

// Which version of each service library the program holds. The table is kept in a file, and made again for
// another version of the program.
class LibraryBuildInfo {
 public:
  using Table = Quorvel::OrderedMap<std::string, BuildInfo>;

  // Without a folder nothing is kept.
  LibraryBuildInfo(std::string appVersion, std::filesystem::path storePath)
      : appVersion_(std::move(appVersion)), storePath_(std::move(storePath)) {}
  const Table& Get();
  // Throws std::out_of_range for a library that isn't there.
  const BuildInfo& ForAssembly(const std::string& name);

 private:
  std::string appVersion_;
  std::filesystem::path storePath_;
  std::optional<Table> list_;
};

}  // namespace Kelvora
