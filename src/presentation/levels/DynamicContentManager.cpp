#include "presentation/levels/DynamicContentManager.h"

#include "base/Files.h"
#include "core/Assert.h"
#include "core/extension/StringExtensions.h"
#include "core/Logger.h"
#include "core/MD5Utility.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"

namespace Quorvel {

COMPONENT(DynamicContentManager, Component, FIELDS((userData_, MayBeUnbound), showDebug_))

// --- files ---

std::filesystem::path DynamicContentManager::BasePath() const {
  return GetEngine().Options().Packed / "levels";
}
std::filesystem::path DynamicContentManager::BaseExtractionPath() const {
  return Files::PersistentFolder() / DCSPrefix;
}

int DynamicContentManager::DCSVersionNumber() const {
  const int stored = userData_ ? userData_->Progress().ContentVersion.Value() : 0;
  return stored != 0 ? stored : DefaultDCSVersionNumber;
}

// Names come from the configuration, which a server sends: they stay in their folder.
std::string DynamicContentManager::LevelsFileName() const { return Extension::ToValidFileName("levels.txt"); }
std::string DynamicContentManager::DefaultLevelsFileName() const {
  return Extension::ToValidFileName("levels.txt");
}

std::optional<std::filesystem::path> DynamicContentManager::GetExistingFilePath(
    const std::string& file) const {
  for (const std::filesystem::path& path : {ExtractionPath() / file, BasePath() / file}) {
    std::error_code ignored;
    if (std::filesystem::is_regular_file(path, ignored)) return path;
  }
  return std::nullopt;
}

std::string DynamicContentManager::GetExistingFileMd5(const std::string& file) const {
  const auto path = GetExistingFilePath(file);
  return path ? MD5Utility::GetMD5HashOfFile(*path) : "";
}

RuntimeLevelsFile& DynamicContentManager::Levels() {
  if (levels_) return *levels_;
  const auto open = [&](const std::string& file) {
    Trace(fmt::format("Loading {}", file));
    const auto path = GetExistingFilePath(file);
    if (!path) throw std::runtime_error(fmt::format("Failed to find {}", file));
    levels_ = std::make_unique<RuntimeLevelsFile>(*path);
  };
  try {
    open(LevelsFileName());
  } catch (const std::exception& error) {
    Logger::Log(LogCode::LevelsFileInvalid, fmt::format("Failed to load {}", LevelsFileName()), error.what());
    open(DefaultLevelsFileName());
  }
  return *levels_;
}

// --- passes ---

void DynamicContentManager::DownloadFiles(DownloadDelegate callback) {
  const bool hasAll = GetExistingFilePath(LevelsFileName()) && GetExistingFilePath(DefaultLevelsFileName());
  downloadFinishedOnce_ |= hasAll;
  if (callback) callback(hasAll);
}

void DynamicContentManager::Trace(std::string_view text) const {
  if (showDebug_) Log::Message("DCM:: {}", text);
}

}  // namespace Quorvel
