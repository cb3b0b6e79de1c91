#include "presentation/levels/RuntimeLevelsFile.h"

#include <fstream>
#include <spanstream>

#include "base/Base64.h"
#include "base/Files.h"
#include "base/Gzip.h"
#include "base/Log.h"
#include "core/Assert.h"
#include "core/Logger.h"
#include "core/MD5Utility.h"

namespace Quorvel {
namespace {

// Hands over each text of a JSON list of texts as the file is read, so that never more than one is in memory.
void ForEachText(std::istream& in, const std::function<bool(const std::string&)>& visit) {
  std::string text;
  bool isInside = false, isEscaped = false, isList = false, isClosed = false;
  std::vector<char> part(64 * 1024);
  while (in.read(part.data(), static_cast<std::streamsize>(part.size())), in.gcount() > 0) {
    for (const char letter : std::string_view(part.data(), static_cast<std::size_t>(in.gcount()))) {
      if (!isInside) {
        isList |= letter == '[';
        isClosed |= letter == ']';
        isInside = letter == '"';
        text.assign(isInside ? "\"" : "");
        continue;
      }
      text += letter;
      if (isEscaped || letter != '"') {
        isEscaped = !isEscaped && letter == '\\';
        continue;
      }
      isInside = false;
      const auto read = Json::Parse(text);
      if (!read) throw std::runtime_error(read.error().ToText());
      if (!visit(read->Text())) return;
    }
  }
  if (!isList || !isClosed || isInside) throw std::runtime_error("the levels file holds no list of levels");
}

// False when the levels file is damaged.
bool Unpack(std::istream& in, const std::function<void(std::string_view)>& write) {
  Gzip::Unpacker unpacker(write, RuntimeLevelsFile::LongestContent);
  std::string digits;
  std::vector<char> part(64 * 1024);
  while (in.read(part.data(), static_cast<std::streamsize>(part.size())), in.gcount() > 0) {
    for (const char letter : std::string_view(part.data(), static_cast<std::size_t>(in.gcount()))) {
      if (!std::isspace(static_cast<unsigned char>(letter))) digits += letter;
    }
    const std::size_t whole = digits.size() / 4 * 4;
    const auto bytes = Base64::Decode(std::string_view(digits).substr(0, whole));
    digits.erase(0, whole);
    if (!bytes || !unpacker.Add(*bytes)) return false;
  }
  return digits.empty() && unpacker.IsWhole();
}

std::string ReadPacked(const std::filesystem::path& file) {
  const auto packed = Files::Read(file);
  return packed ? Gzip::Decompress(*packed, RuntimeLevelsFile::LongestContent).value_or("") : "";
}

}  // namespace

RuntimeLevelsFile::RuntimeLevelsFile(std::filesystem::path mainPath)
    : mainPath_(std::move(mainPath)),
      cachedDataFile_(Files::PersistentFolder() / mainPath_.filename().replace_extension(".cached")) {
  Unzip();
  const std::lock_guard guard(lock_);
  Start();
}

RuntimeLevelsFile::~RuntimeLevelsFile() {
  isEnding_ = true;
  if (worker_.joinable()) worker_.join();
}

std::filesystem::path RuntimeLevelsFile::PathForLvl(std::string_view name) {
  // Names come from the file. Each keeps a file of its own, inside the folder.
  std::string safe;
  for (const char letter : name) {
    const bool isPlain =
        std::isalnum(static_cast<unsigned char>(letter)) || std::string_view("-_. ").contains(letter);
    safe += isPlain ? std::string(1, letter) : fmt::format("%{:02X}", static_cast<unsigned char>(letter));
  }
  if (safe.size() > 200) safe = MD5Utility::GetMD5Hash(name);
  return Files::PersistentFolder() / CachedLevelsFolder / (safe + ".lvl");
}

int RuntimeLevelsFile::CountIn(std::string_view file) {
  std::ispanstream in{std::span<const char>(file)};
  std::string document;
  int count = 0;
  bool hasKnown = false;  // else all are made for a newer program, and those from before are better
  const bool isSound =
      Unpack(in, [&](std::string_view bytes) { document += bytes; }) && Guarded("a levels file", [&] {
        std::ispanstream levels{std::span<const char>(document)};
        ForEachText(levels, [&](const std::string& level) {
          hasKnown = hasKnown || ReadLevel(level).has_value();
          return ++count > 0;
        });
      });
  return isSound && hasKnown ? count : 0;
}

// --- reading ---

bool RuntimeLevelsFile::PeekLvl(int index) const {
  const std::lock_guard guard(lock_);
  const auto found = index_.lvlNames.find(index);
  return found != index_.lvlNames.end() && !found->second.empty();
}

std::shared_ptr<GameDefinition> RuntimeLevelsFile::GetLevel(int index) {
  Assert::IsTrue(index >= 0 && index < Count(),
                 [&] { return fmt::format("level {} of {}", index, Count()); });
  std::string name;
  {
    const std::lock_guard guard(lock_);
    const auto found = index_.lvlNames.find(index);
    if (found == index_.lvlNames.end()) return nullptr;
    name = found->second;
  }
  auto level = ReadLevel(ReadText(name));
  if (level) return *level;
  Logger::Log(LogCode::LevelParsingFailed, fmt::format("Failed trying to load level {}", index),
              level.error());
  NukeCache();
  const std::lock_guard guard(lock_);
  std::erase_if(index_.lvlNames, [&](const auto& entry) { return entry.second == name; });
  return nullptr;
}

std::string RuntimeLevelsFile::ReadText(const std::string& name) const {
  {
    const std::lock_guard guard(lock_);
    const auto kept = keptLevels_.find(name);
    if (kept != keptLevels_.end()) return Gzip::Decompress(kept->second, LongestContent).value_or("");
  }
  return ReadPacked(PathForLvl(name));
}

int RuntimeLevelsFile::RandomByFeatures(std::optional<int> nextFtue, std::vector<int>& levelsToSelect,
                                        Random& random) const {
  const std::lock_guard guard(lock_);
  std::set<CardFeatures> taught;
  for (const auto& [position, features] : index_.lvlFeatures) {
    if (nextFtue && position < *nextFtue) taught.insert(features.begin(), features.end());
  }
  for (const auto& [position, features] : index_.lvlFeatures) {
    if (std::ranges::includes(taught, features)) levelsToSelect.push_back(position);
  }
  // Before the second lesson nothing is taught, and the first level comes.
  Assert::IsTrue(taught.empty() || !levelsToSelect.empty(), "no level without new cards");
  if (levelsToSelect.empty()) return 0;
  return levelsToSelect[static_cast<std::size_t>(random.Next(static_cast<int>(levelsToSelect.size())))];
}

// --- converting ---

std::filesystem::path RuntimeLevelsFile::DocumentFile() const {
  return std::filesystem::path(cachedDataFile_).replace_extension(".tmp");
}

std::filesystem::path RuntimeLevelsFile::MainPath() const {
  const std::lock_guard guard(lock_);
  return mainPath_;
}

void RuntimeLevelsFile::Unzip() {
  document_.clear();
  const std::filesystem::path path = MainPath();
  const auto unpack = [&](const std::function<void(std::string_view)>& write) {
    std::ifstream in(path, std::ios::binary);
    if (!in) throw std::runtime_error(fmt::format("there is no levels file {}", path.string()));
    return Unpack(in, write);
  };
  const std::filesystem::path file = DocumentFile();
  std::error_code ignored;
  std::filesystem::create_directories(file.parent_path(), ignored);
  std::ofstream out(file, std::ios::binary | std::ios::trunc);
  bool isSound = unpack([&](std::string_view bytes) { out << bytes; });
  out.close();
  if (isSound && out) return;
  std::filesystem::remove(file, ignored);
  if (isSound) isSound = unpack([&](std::string_view bytes) { document_ += bytes; });
  if (!isSound) throw std::runtime_error(fmt::format("the levels file {} is damaged", path.string()));
}

void RuntimeLevelsFile::Reload(std::optional<std::filesystem::path> other) {
  const std::lock_guard guard(lock_);
  if (other) mainPath_ = *std::move(other);
  wantsReload_ = true;
  if (!isConverting_) Start();
}

// With the lock.
void RuntimeLevelsFile::Start() {
  if (worker_.joinable()) worker_.join();  // it has ended, or is about to
  loaded_ = false;
  isConverting_ = true;
  count_ = CountWhileConverting;
  worker_ = std::thread([this] { Run(); });
}

// On the worker. One conversion at a time: they share the temporary document.
void RuntimeLevelsFile::Run() {
  while (true) {
    Guarded("the levels file", [&] {
      if (wantsReload_.exchange(false)) Unzip();
      ProcessConversion();
    });
    std::error_code ignored;
    std::filesystem::remove(DocumentFile(), ignored);
    document_ = {};
    const std::lock_guard guard(lock_);
    if (wantsReload_ && !isEnding_) {
      count_ = CountWhileConverting;
      continue;
    }
    isConverting_ = false;
    return;
  }
}

void RuntimeLevelsFile::ProcessConversion() {
  const std::string md5 =
      document_.empty() ? MD5Utility::GetMD5HashOfFile(DocumentFile()) : MD5Utility::GetMD5Hash(document_);
  if (!LoadIndex(md5)) {
    int unreadable = 0;
    const int count = ConvertLevels(unreadable);
    if (isEnding_) return;
    if (unreadable == 0 && keptLevels_.empty()) StoreIndex(md5);
    count_ = count;
  }
  loaded_ = true;
}

// One bad level costs one level, and each start reports it.
int RuntimeLevelsFile::ConvertLevels(int& unreadable) {
  int position = 0;
  std::map<std::string, int> converted;
  std::unique_ptr<std::istream> document;
  if (document_.empty()) {
    document = std::make_unique<std::ifstream>(DocumentFile(), std::ios::binary);
  } else {
    document = std::make_unique<std::ispanstream>(std::span<const char>(document_));
  }
  ForEachText(*document, [&](const std::string& text) {
    try {
      ConvertLevel(text, position, converted);
    } catch (const std::exception& error) {
      ++unreadable;
      Logger::Log(LogCode::LevelParsingFailed, fmt::format("Failed trying to load level {}", position),
                  fmt::format("{}: {}", error.what(), text.substr(0, 300)));
    }
    ++position;
    return !isEnding_;
  });
  return position;
}

void RuntimeLevelsFile::ConvertLevel(const std::string& text, int position,
                                     std::map<std::string, int>& converted) {
  const auto document = Json::Parse(text);
  if (!document) throw std::runtime_error(document.error().ToText());
  const std::string name = FromJson<GameDefinitionLite>(*document, SolitaireJsonSettings::Setting()).Name;
  if (name.empty()) throw std::runtime_error("it has no name");
  const auto [first, isNew] = converted.try_emplace(name, position);
  std::optional<std::set<CardFeatures>> features;
  if (isNew) {
    const std::filesystem::path file = PathForLvl(name);
    std::error_code ignored;
    const bool isKnown = std::filesystem::exists(file, ignored);
    if (!isKnown || ReadPacked(file) != text) {
      if (isKnown) ForgetOtherIndexes();  // their levels of this name are gone
      Keep(name, Gzip::Compress(text));
    }
    if (position >= FeaturesStart && position <= FeaturesEnd) {
      const auto level = ReadLevel(text);
      if (!level) throw std::runtime_error(level.error());
      features = (*level)->GetLevelFeatures();
    }
  }
  const std::lock_guard guard(lock_);
  if (!isNew) {
    const auto known = index_.lvlFeatures.find(first->second);
    if (known != index_.lvlFeatures.end()) features = known->second;
  }
  if (features) index_.lvlFeatures[position] = std::move(*features);
  index_.lvlNames[position] = name;  // from here on it can be read
}

// A full disk or one that can't be written costs some memory, not the game.
void RuntimeLevelsFile::Keep(const std::string& name, std::string packed) {
  const auto written = Files::Write(PathForLvl(name), packed);
  const std::lock_guard guard(lock_);
  if (written) {
    keptLevels_.erase(name);
    return;
  }
  if (keptLevels_.empty()) Log::Warning("levels stay in memory: {}", written.error());
  keptLevels_[name] = std::move(packed);
}

// --- the index ---

bool RuntimeLevelsFile::LoadIndex(const std::string& md5) {
  const std::string text = isIndexWrong_ ? "" : ReadPacked(cachedDataFile_);
  const auto json = Json::Parse(text);
  if (!text.empty() && !json) Log::Warning("{}: {}", cachedDataFile_.string(), json.error().ToText());
  Index read;
  if (json) read.md5 = (*json)["md5"].Text();
  if (read.md5 != md5) {
    const std::lock_guard guard(lock_);
    index_ = {};
    return false;
  }
  for (const JsonMember& member : (*json)["lvlNames"].Members()) {
    read.lvlNames[std::atoi(member.Key.c_str())] = member.Value.Text();
  }
  for (const JsonMember& member : (*json)["lvlFeatures"].Members()) {
    std::set<CardFeatures>& features = read.lvlFeatures[std::atoi(member.Key.c_str())];
    for (const Json& feature : member.Value.Items())
      features.insert(static_cast<CardFeatures>(feature.Int()));
  }
  const std::lock_guard guard(lock_);
  index_ = std::move(read);
  count_ = static_cast<int>(index_.lvlNames.size());
  return true;
}

void RuntimeLevelsFile::StoreIndex(const std::string& md5) {
  Json names = Json::MakeObject(), features = Json::MakeObject();
  {
    const std::lock_guard guard(lock_);
    for (const auto& [position, name] : index_.lvlNames)
      names.Members().push_back({std::to_string(position), name});
    for (const auto& [position, known] : index_.lvlFeatures) {
      Json list = Json::MakeList();
      for (const CardFeatures feature : known) list.Add(static_cast<int>(feature));
      features.Members().push_back({std::to_string(position), std::move(list)});
    }
  }
  const Json data(
      Json::Object{{"md5", md5}, {"lvlNames", std::move(names)}, {"lvlFeatures", std::move(features)}});
  if (const auto written = Files::Write(cachedDataFile_, Gzip::Compress(data.Write())); !written) {
    Log::Warning("{}", written.error());
  } else {
    isIndexWrong_ = false;
  }
}

void RuntimeLevelsFile::NukeCache() {
  isIndexWrong_ = true;  // also where no file can be deleted
  std::error_code ignored;
  std::filesystem::remove(cachedDataFile_, ignored);
}

void RuntimeLevelsFile::ForgetOtherIndexes() const {
  std::error_code ignored;
  for (const auto& file : std::filesystem::directory_iterator(cachedDataFile_.parent_path(), ignored)) {
    if (file.path().extension() == ".cached") std::filesystem::remove(file.path(), ignored);
  }
}

}  // namespace Quorvel
