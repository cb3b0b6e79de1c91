#pragma once

#include <filesystem>
#include <future>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Quorvel {

struct Sprite;

// Names and pictures of the social network's users, kept for two days, so that lists of friends are there at
// once. Identifiers come from outside and become names of files: others than digits are never kept.
class FBCaches {
 public:
  static constexpr int DaysUntilExpiration = 2;

  std::shared_ptr<const Sprite> FindPicture(const std::string& fbId);
  void KeepPicture(const std::string& fbId, std::shared_ptr<const Sprite> picture);
  std::string FindFirstName(const std::string& fbId);  // "" for none
  void KeepFirstName(const std::string& fbId, const std::string& firstName);
  // Forgets all of them for good: nothing that is still on its way is kept any more.
  void Close();

 private:
  static std::filesystem::path PictureFolder();
  static std::filesystem::path PictureFile(const std::string& fbId);

  std::map<std::string, std::shared_ptr<const Sprite>> pictures_;
  std::map<std::string, std::string> firstNames_;
  std::vector<std::future<void>> writes_;
  bool isClosed_ = false;
};

}  // namespace Quorvel
