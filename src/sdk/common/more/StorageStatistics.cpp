#include "sdk/common/more/StorageStatistics.h"

#include <sys/stat.h>

#include "base/Files.h"
#include "sdk/common/Log.h"
#include "sdk/common/UUID.h"

namespace Kelvora {
namespace {

namespace fs = std::filesystem;

const Logger& StatisticsLog() {
  static const Logger log("Kelvora.CommonSdk.Storage.Storage");
  return log;
}

// Of the device that holds the folder, or will once it is made.
std::int64_t Bytes(fs::path folder, std::uintmax_t fs::space_info::* kind) {
  std::error_code error;
  for (folder = fs::absolute(folder, error); folder.has_relative_path() && !fs::exists(folder, error);)
    folder = folder.parent_path();
  const fs::space_info space = fs::space(folder, error);
  if (!error) return static_cast<std::int64_t>(space.*kind);
  StatisticsLog().Error("Error fetching filesystem size");
  return 0;
}

std::pair<std::int64_t, std::int64_t> LastUseOf(const fs::path& file) {
  struct stat facts{};
  if (stat(file.c_str(), &facts) != 0) throw std::runtime_error("The test file is gone.");
  return {facts.st_atim.tv_sec, facts.st_atim.tv_nsec};
}

}  // namespace

std::int64_t StorageStatistics::Total() const { return Bytes(dataPath_, &fs::space_info::capacity); }
std::int64_t StorageStatistics::Free() const { return Bytes(dataPath_, &fs::space_info::free); }

Future<bool> StorageStatistics::AccessTimeSupport() {
  // One that failed is tried again.
  if (accessTimeSupport_ && !accessTimeSupport_->Exception()) return *accessTimeSupport_;
  const fs::path file = dataPath_ / (".access-" + UUID::Create().ToString());
  if (const auto written = Quorvel::Files::Write(file, "delete me"); !written) {
    StatisticsLog().Error("Error creating directory {}: {}", dataPath_.string(), written.error());
    accessTimeSupport_ = CompletedFuture(executor_, false);
    return *accessTimeSupport_;
  }
  accessTimeSupport_ = Execute(executor_, 1'500, [file, before = LastUseOf(file)] {
    const auto read = Quorvel::Files::Read(file);
    const bool isChanged = LastUseOf(file) != before;
    std::error_code ignored;
    fs::remove(file, ignored);
    return isChanged;
  });
  return *accessTimeSupport_;
}

}  // namespace Kelvora
