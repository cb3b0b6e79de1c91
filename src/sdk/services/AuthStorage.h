#pragma once

#include <filesystem>
#include <functional>
#include <optional>

#include "sdk/services/AuthTypes.h"

namespace Kelvora {

// The last access token, so that the player is known before he is logged in again.
class IJwtPayloadPersister {
 public:
  virtual ~IJwtPayloadPersister() = default;
  virtual void Save(const JwtPayload& payload) = 0;
  virtual std::optional<JwtPayload> Load() = 0;
  virtual void Clear() = 0;
};

class NullJwtPayloadPersister : public IJwtPayloadPersister {
 public:
  void Save(const JwtPayload&) override {}
  std::optional<JwtPayload> Load() override { return std::nullopt; }
  void Clear() override {}
};

// In a file that only the device's owner can read. What can't be written or read is logged.
class JwtPayloadPersister : public IJwtPayloadPersister {
 public:
  explicit JwtPayloadPersister(const std::filesystem::path& folder) : file_(folder / "token") {}
  void Save(const JwtPayload& payload) override;
  std::optional<JwtPayload> Load() override;
  void Clear() override;

 private:
  std::filesystem::path file_;
  std::optional<JwtPayload> cached_;
};

// Names this installation as a guest; made at the first question. One that can't be kept is another one each
// time.
std::string GuestId(const std::filesystem::path& folder);
void DeleteGuestId(const std::filesystem::path& folder);

// For an application that knows by itself who its guest is.
inline std::function<std::string()> QzGuest(std::string id) {
  return [id = std::move(id)] { return id; };
}

}  // namespace Kelvora
