// encrypt_resource keys <settings.json>                      makes new random keys
// encrypt_resource pack <settings.json> <plain> <resource>   encrypts a JSON file with them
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

Done Pack(const std::filesystem::path& settings, const std::filesystem::path& from,
          const std::filesystem::path& to) {
  const auto keys = EncryptionKeys::Load(settings);
  if (!keys) return std::unexpected(keys.error());
  if (auto set = AESUtility::SetKeys(*keys); !set) return set;
  const auto text = Files::Read(from);
  if (!text) return std::unexpected(text.error());
  const auto json = Json::Parse(*text, Json::Comments::Allow);
  if (!json) return std::unexpected(fmt::format("{}: {}", from.string(), json.error().ToText()));
  const auto resource = Encryption::Pack(*json);
  if (!resource) return std::unexpected(resource.error());
  return Files::Write(to, *resource);
}

}  // namespace

int main(int count, char** arguments) {
  const std::vector<std::string_view> words(arguments + 1, arguments + count);
  Done done = std::unexpected(
      "encrypt_resource keys <settings.json>\nencrypt_resource pack <settings.json> <plain> <resource>");
  if (words.size() == 2 && words[0] == "keys") done = MakeKeys(words[1]);
  if (words.size() == 4 && words[0] == "pack") done = Pack(words[1], words[2], words[3]);
  if (!done) fmt::print(stderr, "{}\n", done.error());
  return done ? 0 : 1;
}
