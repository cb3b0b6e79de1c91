#pragma once

#include <filesystem>
#include <optional>

#include "sdk/services/AuthTypes.h"

namespace Kelvora {

// The last access token, so that the player is known before he is logged in again. Readable for the device's
// owner only. What can't be written or read is logged.
class JwtPayloadPersister {
 public:
  explicit JwtPayloadPersister(const std::filesystem::path& folder) : file_(folder / "token") {}
  void Save(const JwtPayload& payload);
  std::optional<JwtPayload> Load();
  void Clear();

 private:
  std::filesystem::path file_;
  std::optional<JwtPayload> cached_;
};

// Names this installation as a guest; made at the first question. One that can't be kept is another one each
// time.
std::string GuestId(const std::filesystem::path& folder);
void DeleteGuestId(const std::filesystem::path& folder);

}  // namespace Kelvora
