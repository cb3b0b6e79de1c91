#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What the standard library has no single call for. Where nothing else is said, failures of the file system
// are thrown as std::filesystem::filesystem_error.
namespace Kelvora {

// Below the root. Throws ArgumentError for a part that would lead out of it, as "/etc" or "..".
std::filesystem::path PathBelow(const std::filesystem::path& root, const std::vector<std::string>& parts);
std::filesystem::path ToCanonicalPath(const std::filesystem::path& path);  // absolute, without "." and ".."
bool EqualsPath(const std::filesystem::path& a, const std::filesystem::path& b);  // in any letter case

// Makes an empty file, or sets the time of one that is there. Whether that worked.
bool TouchFile(const std::filesystem::path& file);
bool IsEmptyDirectory(const std::filesystem::path& folder);  // no file at any depth
// With everything in it. Nothing is overwritten: the first file that is there already ends it.
void CopyDirectory(const std::filesystem::path& folder, const std::filesystem::path& to);

// The whole content of the file, as gzip. Throws std::runtime_error when it can't be written.
void CompressToFile(std::string_view bytes, const std::filesystem::path& file);
// None for what can't be read, is no gzip, or unfolds to more than `longest` bytes.
std::optional<std::string> DecompressFromFile(const std::filesystem::path& file,
                                              std::size_t longest = 256 << 20);

}  // namespace Kelvora
