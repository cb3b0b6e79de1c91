/*
 * Fetches files from a server and keeps them in a folder, each named after the MD5 of its content.
 * Fetch and Ask only put a transfer into transfers_; Step sends it, Take receives the answer, and
 * a later Step finishes what had to be written. So nothing moves unless Step is called again and
 * again. Keep runs on a thread of its own and touches no members; here_ learns of a new file only
 * after it was written.
 */
#include "engine/assets/ContentFiles.h"

#include "base/Crypto.h"
#include "base/Files.h"
#include "base/IsReady.h"

namespace Quorvel {
namespace {

bool IsSound(const std::filesystem::path& path, const std::string& bytes) {
  return Crypto::Hex(Crypto::Md5(bytes)) == path.stem();
}

bool IsDamaged(const std::filesystem::path& path) {
  const std::string name = path.filename();
  // Files with other names carry no hash to compare with, so they never count as damaged; nor does
  // one that can't be read.
  if (!ContentFiles::IsName(name, ".z") && !ContentFiles::IsName(name, ".json")) return false;
  const auto bytes = Files::Read(path);
  return bytes && !IsSound(path, *bytes);
}

std::string Keep(const std::filesystem::path& path, const std::string& bytes) {
  if (!IsSound(path, bytes)) return fmt::format("{} is damaged", path.filename().string());
  constexpr std::size_t forSaves = 32 << 20;
  std::error_code ignored;
  // A page of 16 MiB needs 48 MiB free. When the free space can't be found out, available is the
  // largest number there is, and the write is tried anyway.
  if (std::filesystem::space(path.parent_path(), ignored).available < bytes.size() + forSaves)
    return fmt::format("{}: {}", path.filename().string(), Files::DiskFull);
  const auto written = Files::Write(path, bytes);  // flushed: a power cut mustn't leave other bytes
  return written ? "" : written.error();
}

}  // namespace

// Strokes at the end are cut off. For an address of nothing but strokes npos + 1 is 0, which
// leaves an empty text.
ContentFiles::ContentFiles(IWeb& web, std::string address, std::filesystem::path folder)
    : web_(web), address_(address.substr(0, address.find_last_not_of('/') + 1)), folder_(std::move(folder)) {}

bool ContentFiles::IsName(std::string_view name, std::string_view ending) {
  constexpr std::size_t digits = 32;
  // The first character that is no hex digit must be the one at place 32, where the ending starts.
  // This works because the endings begin with a dot, and it rules out strokes and capitals in the
  // name.
  return name.size() == digits + ending.size() && name.ends_with(ending) &&
         name.find_first_not_of("0123456789abcdef") == digits;
}

ContentFiles::Sizes ContentFiles::List(const std::filesystem::path& folder,
                                       const std::set<std::string>& named) {
  Sizes files;
  std::size_t all = 0;
  std::error_code ignored;
  for (const auto& file : std::filesystem::directory_iterator(folder, ignored))
    all += files[file.path().filename()] = static_cast<std::size_t>(file.file_size(ignored));
  const auto old = std::filesystem::file_time_type::clock::now() - std::chrono::days(7);
  std::erase_if(files, [&](const auto& entry) {
    const std::filesystem::path file = folder / entry.first;
    // Without any names nobody can tell which files are still wanted, so age alone removes nothing
    // then.
    const bool isOld = !named.empty() && std::filesystem::last_write_time(file, ignored) < old;
    // The sum isn't lowered as files go: above MostBytes all that are not named have to go, not
    // just enough of them. Otherwise an unnamed file stays for seven days after it was written.
    const bool mustGo = !named.contains(entry.first) && (all > MostBytes || isOld);
    // IsDamaged reads and hashes the whole file, so it comes second and is spared for those that
    // go anyway. It applies to named files as well.
    return (mustGo || IsDamaged(file)) && std::filesystem::remove(file, ignored);
  });
  return files;
}

bool ContentFiles::Has(const std::string& name, std::size_t size) const {
  const auto found = here_.find(name);
  return found != here_.end() && found->second == size;
}

void ContentFiles::Remove(const std::string& name) {
  std::error_code ignored;
  if (here_.erase(name) > 0) std::filesystem::remove(folder_ / name, ignored);
}

ContentFetchRef ContentFiles::Fetch(const std::string& name, std::size_t size) {
  return Begin(name, size, true);
}
ContentFetchRef ContentFiles::Ask(const std::string& name, std::size_t longest) {
  return Begin(name, longest, false);
}

ContentFetchRef ContentFiles::Begin(const std::string& name, std::size_t size, bool isKept) {
  // Whoever asks for a file that is under way shares its transfer, with the size and isKept of the
  // first request. One that is done isn't reused, so asking again after an error makes a new
  // attempt.
  auto known = std::ranges::find_if(transfers_, [&](const auto& transfer) {
    return transfer->File->Name == name && !transfer->File->IsDone;
  });
  if (known == transfers_.end()) {
    auto file = std::make_shared<ContentFetch>(ContentFetch{.Name = name, .Size = size});
    known = transfers_.insert(known, std::make_shared<Transfer>(Transfer{std::move(file), isKept}));
  }
  return (*known)->File;
}

void ContentFiles::Step() {
  for (const auto& transfer : transfers_) {
    // get() would block until the write ends, hence the question first. It also leaves Written
    // invalid, so each result is taken once.
    if (!transfer->Written.valid() || !IsReady(transfer->Written)) continue;
    ContentFetch& file = *transfer->File;
    file.Error = transfer->Written.get();
    file.IsDone = true;
    if (file.Error.empty()) here_[file.Name] = *file.Received;
  }
  // Comes before the count, so that places that have just become free are filled in this same
  // step.
  std::erase_if(transfers_, [](const auto& transfer) { return transfer->File->IsDone; });
  auto running = static_cast<std::size_t>(
      std::ranges::count_if(transfers_, [](const auto& transfer) { return transfer->IsSent; }));
  // Goes from the back, so the latest request is sent first. A file that is still being written
  // counts as running, because IsSent stays set until its transfer is erased.
  for (std::size_t i = transfers_.size(); i-- > 0 && running < MostAtOnce;) {
    if (transfers_[i]->IsSent) continue;
    Send(transfers_[i]);
    ++running;
  }
}

void ContentFiles::Send(const std::shared_ptr<Transfer>& transfer) {
  constexpr std::size_t slowest = 1 << 10;  // bytes a second: slow phones share them among several files
  const ContentFetch& file = *transfer->File;
  transfer->IsSent = true;
  web_.Send({.Address = AddressOf(file),
             .TimeoutSeconds = 60 + static_cast<int>(file.Size / slowest),
             .LongestBody = file.Size,
             .Received = file.Received},
            WhileAlive(*this, [this, transfer](WebAnswer answer) { Take(*transfer, std::move(answer)); }));
}

void ContentFiles::Take(Transfer& transfer, WebAnswer answer) {
  ContentFetch& file = *transfer.File;
  if (answer.Status == 0) {  // nor will the server answer for those that wait behind it
    for (const auto& other : transfers_) {
      // Those already sent wait for their own answers. The others end here without a request, with
      // an error that names the address that failed.
      if (other->IsSent && other.get() != &transfer) continue;
      other->File->Error = fmt::format("{}: {}", AddressOf(file), answer.Error);
      other->File->IsDone = true;
    }
  } else if (answer.Status != 200) {
    file.Error = fmt::format("{}: status {}", AddressOf(file), answer.Status);
    file.IsDone = true;
  } else if (file.Name.ends_with(".z") && answer.Body.size() != file.Size) {
    // The size of a page is exact. For other files it is only the upper limit given to the
    // request, so a shorter body is fine.
    file.Error = fmt::format("{}: {} bytes instead of {}", file.Name, answer.Body.size(), file.Size);
    file.IsDone = true;
  } else if (transfer.IsKept) {
    *file.Received = answer.Body.size();
    // IsDone stays false until Step has seen the result. Erasing the transfer earlier could block,
    // since the last future from std::async waits for its thread when it is destroyed.
    transfer.Written = std::async(
        std::launch::async,
        [path = folder_ / file.Name, bytes = std::move(answer.Body)] { return Keep(path, bytes); });
  } else {
    // Lives in memory only and never enters here_. The next Step drops the transfer, but the
    // caller's reference keeps the body.
    file.Body = std::move(answer.Body);
    file.IsDone = true;
  }
}

}  // namespace Quorvel
