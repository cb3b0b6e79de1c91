#pragma once

#include <atomic>
#include <mutex>
#include <set>
#include <thread>

#include "base/Random.h"
#include "model/definitions/GameDefinition.h"

namespace Quorvel {

// The levels that the game plays from. A levels file (Base64 of gzip of a JSON list of level documents) is
// split into one file on the device for each level, so that only the one in play takes memory; an index of
// them spares the work at the next start.
//
// Opening returns at once and the split goes on in the background: ask PeekLvl whether a position can be read
// yet. When IsConverting has become false without it, it never will be. Reading is safe from any thread.
// What the device has no room for stays in memory.
class RuntimeLevelsFile {
 public:
  static constexpr std::string_view CachedLevelsFolder = "Levels";
  static constexpr int FeaturesStart = 2, FeaturesEnd = 300;  // positions whose card features are recorded
  static constexpr int CountWhileConverting = 100000;         // any position may still come
  static constexpr std::size_t LongestContent = 64 << 20;     // bytes, unpacked: ten thousand levels

  // Throws std::runtime_error when there is no such file or it is damaged.
  explicit RuntimeLevelsFile(std::filesystem::path mainPath);
  ~RuntimeLevelsFile();  // waits for a level that is being written
  RuntimeLevelsFile(const RuntimeLevelsFile&) = delete;

  int Count() const { return count_; }
  bool Loaded() const { return loaded_; }
  bool IsConverting() const { return isConverting_; }
  bool PeekLvl(int index) const;
  // None when it can't be read (yet). A lost or damaged copy on the device is withdrawn: Reload makes it
  // anew.
  std::shared_ptr<GameDefinition> GetLevel(int index);
  // Reads the file again, or another one in its place, in the background. During a conversion another one
  // follows it.
  void Reload(std::optional<std::filesystem::path> other = {});
  std::filesystem::path MainPath() const;
  void NukeCache();  // forgets the index, so that the next conversion looks at every level

  // A level whose special cards have all been taught before the level of the next tutorial. `levelsToSelect`
  // gets all that qualify; without one the first level is chosen.
  int RandomByFeatures(std::optional<int> nextFtue, std::vector<int>& levelsToSelect, Random& random) const;

  static std::filesystem::path PathForLvl(std::string_view name);
  static int CountIn(std::string_view file);  // levels; 0 when it is damaged, or none can be read

 private:
  struct Index {
    std::string md5;
    std::map<int, std::string> lvlNames;
    std::map<int, std::set<CardFeatures>> lvlFeatures;
  };
  std::string ReadText(const std::string& name) const;
  std::filesystem::path DocumentFile() const;  // temporary: the unpacked list of levels
  void Unzip();                                // into the temporary document
  void Start();
  void Run();
  void ProcessConversion();
  int ConvertLevels(int& unreadable);
  void ConvertLevel(const std::string& text, int position, std::map<std::string, int>& converted);
  void Keep(const std::string& name, std::string packed);
  bool LoadIndex(const std::string& md5);
  void StoreIndex(const std::string& md5);
  void ForgetOtherIndexes() const;

  std::filesystem::path mainPath_;
  const std::filesystem::path cachedDataFile_;
  mutable std::mutex lock_;  // for the path, the index and the kept levels
  Index index_;
  std::map<std::string, std::string> keptLevels_;  // packed, by name
  std::string document_;                           // in place of the temporary file
  std::atomic<int> count_ = CountWhileConverting;
  std::atomic<bool> loaded_ = false, isConverting_ = false, wantsReload_ = false, isEnding_ = false,
                    isIndexWrong_ = false;
  std::thread worker_;
};

}  // namespace Quorvel
