// encrypt_resource keys <settings.json>                      makes new random keys
// encrypt_resource pack <settings.json> <plain> <resource>   encrypts a JSON file with them
// encrypt_resource unpack <settings.json> <resource> <plain> makes it readable again
#include <cstdio>

#include "base/Files.h"
#include "base/Records.h"
#include "core/AESUtility.h"
#include "core/Encryption.h"

using namespace Quorvel;

namespace {

using Done = std::expected<void, std::string>;

// Never replaces keys: what was written with the old ones could not be read any more.
Done MakeKeys(const std::filesystem::path& settings) {
  if (std::filesystem::exists(settings)) return std::unexpected(settings.string() + " exists already");
  const EncryptionKeys keys = EncryptionKeys::Create();
  return Files::Write(settings, ToJson(keys).Write(2) + "\n");
}

Done UseKeys(const std::filesystem::path& settings) {
  const auto keys = EncryptionKeys::Load(settings);
  if (!keys) return std::unexpected(keys.error());
  return AESUtility::SetKeys(*keys);
}

Done Pack(const std::filesystem::path& from, const std::filesystem::path& to) {
  const auto text = Files::Read(from);
  if (!text) return std::unexpected(text.error());
  const auto json = Json::Parse(*text, Json::Comments::Allow);
  if (!json) return std::unexpected(fmt::format("{}: {}", from.string(), json.error().ToText()));
  const auto resource = Encryption::Pack(*json);
  if (!resource) return std::unexpected(resource.error());
  return Files::Write(to, *resource);
}

Done Unpack(const std::filesystem::path& from, const std::filesystem::path& to) {
  const auto text = Files::Read(from);
  if (!text) return std::unexpected(text.error());
  const auto json = Encryption::GetDecryptedJson(*text);
  if (!json) return std::unexpected(fmt::format("{}: {}", from.string(), json.error()));
  return Files::Write(to, json->Write(2) + "\n");
}

}  // namespace

int main(int count, char** arguments) {
  const std::vector<std::string_view> words(arguments + 1, arguments + count);
  Done done = std::unexpected(
      "encrypt_resource keys <settings.json>\n"
      "encrypt_resource pack <settings.json> <plain> <resource>\n"
      "encrypt_resource unpack <settings.json> <resource> <plain>");
  if (words.size() == 2 && words[0] == "keys") done = MakeKeys(words[1]);
  if (words.size() == 4 && (words[0] == "pack" || words[0] == "unpack")) {
    done = UseKeys(words[1]);
    if (done) done = (words[0] == "pack" ? Pack : Unpack)(words[2], words[3]);
  }
  if (!done) fmt::print(stderr, "{}\n", done.error());
  return done ? 0 : 1;
}
