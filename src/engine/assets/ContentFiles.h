#pragma once

#include <filesystem>
#include <future>
#include <map>
#include <set>
#include <vector>

#include "base/Handle.h"
#include "base/Web.h"

namespace Quorvel {

// A file on its way. All who want it share it.
struct ContentFetch {
  std::string Name;
  std::size_t Size = 0;  // of a page; the most that other files may have
  std::shared_ptr<std::atomic<std::size_t>> Received = std::make_shared<std::atomic<std::size_t>>();
  bool IsDone = false;
  std::string Error;  // why it didn't come
  std::string Body;   // of a file that isn't kept
};
using ContentFetchRef = std::shared_ptr<const ContentFetch>;

// Files that a server has for the game. Their names are the sums of their bytes, so that one which is here
// never changes. It counts once it is whole and written; until then nothing of it is to be seen. No frame
// waits for the disk.
class ContentFiles : public Tracked {
 public:
  static constexpr std::size_t MostAtOnce = 4, MostBytes = 512 << 20;

  ContentFiles(IWeb& web, std::string address, std::filesystem::path folder);

  // "0123456789abcdef0123456789abcdef.z": nothing else leads out of the folder, or to another server.
  static bool IsName(std::string_view name, std::string_view ending);
  const std::filesystem::path& Folder() const { return folder_; }
  std::string AddressOf(const ContentFetch& file) const { return address_ + '/' + file.Name; }

  using Sizes = std::map<std::string, std::size_t>;
  // The files of a folder, without damaged ones, which go. Those that aren't named go, too, when all take too
  // much room, and if any are named, when they are a week old. Safe on any thread.
  static Sizes List(const std::filesystem::path& folder, const std::set<std::string>& named);
  void SetList(Sizes files) { here_ = std::move(files); }
  bool Has(const std::string& name) const { return here_.contains(name); }
  bool Has(const std::string& name, std::size_t size) const;  // not one that a crash has cut short
  void Remove(const std::string& name);

  // Goes on when nobody waits for it any more. What was wanted last comes first.
  ContentFetchRef Fetch(const std::string& name, std::size_t size);
  // The one file that changes: read, not kept.
  ContentFetchRef Ask(const std::string& name, std::size_t longest);
  void Step();

 private:
  struct Transfer {
    std::shared_ptr<ContentFetch> File;
    bool IsKept = true, IsSent = false;
    std::future<std::string> Written;  // the error, or ""
  };
  ContentFetchRef Begin(const std::string& name, std::size_t size, bool isKept);
  void Send(const std::shared_ptr<Transfer>& transfer);
  void Take(Transfer& transfer, WebAnswer answer);

  IWeb& web_;
  const std::string address_;
  const std::filesystem::path folder_;
  Sizes here_;
  std::vector<std::shared_ptr<Transfer>> transfers_;
};

}  // namespace Quorvel
