#pragma once

#include "engine/Engine.h"
#include "presentation/levels/RuntimeLevelsFile.h"

namespace Quorvel {

class UserDataBehaviour;

// Keeps the player's levels files in line with the content service and opens the one to play from. Two files
// are configured: the current one, and one to fall back to. A copy of both ships with the game.
class DynamicContentManager : public Component {
  COMPONENT_BODY(DynamicContentManager)
 public:
  static constexpr std::string_view DCSPrefix = "DCS_Legacy";
  static constexpr int DefaultDCSVersionNumber = 6;
  static constexpr int RequestTimeout = 60;  // seconds
  using DownloadDelegate = std::function<void(bool success)>;

  // Opened at the first use and kept. Throws std::runtime_error when neither file can be opened; the next
  // call tries again.
  RuntimeLevelsFile& Levels();

  // Compares the files with those of the content service and fetches what is missing or differs. The callback
  // comes once, with whether all files are good; while a pass runs, a further call waits for that one.
  void DownloadFiles(DownloadDelegate callback = {});
  bool DownloadFinishedOnce() const { return downloadFinishedOnce_; }  // a whole pass was good

  int DCSVersionNumber() const;  // of the content; each has files of its own
  std::string DCSVersion() const { return fmt::format("v{}", DCSVersionNumber()); }
  std::filesystem::path BasePath() const;            // of the copies that ship with the game
  std::filesystem::path BaseExtractionPath() const;  // of what was downloaded
  std::filesystem::path ExtractionPath() const { return BaseExtractionPath() / DCSVersion(); }

  // None where there is no copy.
  std::optional<std::filesystem::path> GetExistingFilePath(const std::string& file) const;
  std::string GetExistingFileMd5(const std::string& file) const;

 private:
  std::string LevelsFileName() const;
  std::string DefaultLevelsFileName() const;
  void Trace(std::string_view text) const;

  Handle<UserDataBehaviour> userData_;
  bool showDebug_ = false;

  bool downloadFinishedOnce_ = false;
  std::unique_ptr<RuntimeLevelsFile> levels_;
};

}  // namespace Quorvel
