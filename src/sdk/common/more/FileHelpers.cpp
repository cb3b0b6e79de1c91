#include "sdk/common/more/FileHelpers.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Gzip.h"
#include "base/Utf8.h"

namespace Kelvora {

namespace fs = std::filesystem;

fs::path PathBelow(const fs::path& root, const std::vector<std::string>& parts) {
  fs::path path = root;
  for (const fs::path part : parts) {
    if (part.is_absolute() || std::ranges::find(part, fs::path("..")) != part.end())
      throw Quorvel::ArgumentError(part.string() + " leads out of the folder", "parts");
    path /= part;
  }
  return path;
}

fs::path ToCanonicalPath(const fs::path& path) {
  const fs::path normal = fs::absolute(path).lexically_normal();
  return normal.has_filename() || !normal.has_relative_path() ? normal : normal.parent_path();  // "a/" is "a"
}

bool EqualsPath(const fs::path& a, const fs::path& b) {
  return Quorvel::Utf8::AreSameInAnyCase(ToCanonicalPath(a).string(), ToCanonicalPath(b).string());
}

bool TouchFile(const fs::path& file) {
  std::error_code error;
  if (!fs::exists(file, error)) return !error && Quorvel::Files::Write(file, "").has_value();
  fs::last_write_time(file, fs::file_time_type::clock::now(), error);
  return !error;
}

bool IsEmptyDirectory(const fs::path& folder) {
  return std::ranges::all_of(fs::recursive_directory_iterator(folder),
                             [](const fs::directory_entry& entry) { return entry.is_directory(); });
}

void CopyDirectory(const fs::path& folder, const fs::path& to) {
  fs::create_directories(to);
  fs::copy(folder, to, fs::copy_options::recursive);
}

void CompressToFile(std::string_view bytes, const fs::path& file) {
  const auto written = Quorvel::Files::Write(file, Quorvel::Gzip::Compress(bytes));
  if (!written) throw std::runtime_error(written.error());
}

std::optional<std::string> DecompressFromFile(const fs::path& file, std::size_t longest) {
  const auto packed = Quorvel::Files::Read(file);
  return packed ? Quorvel::Gzip::Decompress(*packed, longest) : std::nullopt;
}

}  // namespace Kelvora
