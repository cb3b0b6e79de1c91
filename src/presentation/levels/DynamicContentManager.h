#pragma once

#include "engine/Engine.h"
#include "presentation/levels/RuntimeLevelsFile.h"

namespace Quorvel {

class CloudFrontRequest;

// Keeps the player's levels files in line with the content service and opens the one to play from. Two files
// are configured: the current one, and one to fall back to. A copy of both ships with the game.
class DynamicContentManager : public Component {
  COMPONENT_BODY(DynamicContentManager)
 public:
  static constexpr std::string_view DCSPrefix = "DCS_Legacy";
  static constexpr int DefaultDCSVersionNumber = 6;
  static constexpr int RequestTimeout = 60;  // seconds
  using DownloadDelegate = std::function<void(bool success)>;

  // Opened at the first use and kept; what is downloaded later is taken up at the end of its pass. Throws
  // std::runtime_error when neither file can be opened; the next call tries again.
  RuntimeLevelsFile& Levels();

  // Compares the files with those of the content service and fetches what is missing or differs. The callback
  // comes once, with whether all files are good; while a pass runs, a further call waits for that one. When
  // the configuration wants other files meanwhile, the pass goes on with those.
  void DownloadFiles(DownloadDelegate callback = {});
  bool IsDownloading() const { return isDownloading_; }
  bool DownloadFinishedOnce() const { return downloadFinishedOnce_; }  // a whole pass was good

  // Changes to the one that the configuration offers, if the player has come far enough for it.
  void UpdateContentVersion();
  int DCSVersionNumber() const;  // of the content; each has files of its own
  std::string DCSVersion() const { return fmt::format("v{}", DCSVersionNumber()); }
  std::filesystem::path BasePath() const;            // of the copies that ship with the game
  std::filesystem::path BaseExtractionPath() const;  // of what was downloaded
  std::filesystem::path ExtractionPath() const { return BaseExtractionPath() / DCSVersion(); }

  // The best copy: of this version, else what was downloaded for another one, else the one that ships with
  // the game. One that lacks levels of the map comes after one that has them: a new program may bring a world
  // of which an old download knows nothing. None where there is no copy.
  std::optional<std::filesystem::path> GetExistingFilePath(const std::string& file) const;
  // Of the copy that stays when other versions are deleted.
  std::string GetExistingFileMd5(const std::string& file) const;

 protected:
  void OnStart() override;
  // The thread of the levels file writes to the log, which needs services that end after this call.
  void OnDestroyed() override { levels_.reset(); }

 private:
  using Error = std::optional<std::string>;
  struct Content {
    std::string Version;
    std::set<std::string> Files;
    bool operator==(const Content&) const = default;
  };
  struct Copy {
    std::filesystem::path Path;
    bool HasLevels = true;  // that this program can read
  };
  std::optional<Copy> BestCopy(const std::string& file) const;  // as GetExistingFilePath
  void OnServerConfigurationsLoaded();
  Content WantedContent() const { return {DCSVersion(), {LevelsFileName(), DefaultLevelsFileName()}}; }
  std::vector<std::filesystem::path> OtherVersions() const;  // newest first
  void DeleteOldVersions();
  void StartPass();
  void TakeUpNewLevels();
  void FetchFileMd5(const std::string& file,
                    std::function<void(const Error&, const std::string& md5)> callback);
  void DownloadFile(const std::string& file, const std::string& md5,
                    std::function<void(const Error&)> callback);
  void FinishFile(const Error& error);
  std::shared_ptr<CloudFrontRequest> Request(const std::string& file, bool headOnly);
  std::string RemotePath(const std::string& file) const;  // of the pass
  std::string LevelsFileName() const;
  std::string DefaultLevelsFileName() const;
  void Trace(std::string_view text) const;

  bool showDebug_ = false;

  std::vector<DownloadDelegate> downloadHandler_;
  Content pass_;  // what the running pass looks after
  bool isDownloading_ = false;
  bool downloadFinishedOnce_ = false;
  bool hasNewFiles_ = false;
  int missingCheckedFiles_ = 0, missingDownloadedFiles_ = 0;
  std::unique_ptr<RuntimeLevelsFile> levels_;
  Subscription configurationLoaded_;
};

}  // namespace Quorvel
