#include "sdk/services/AuthStorage.h"

#include "base/Files.h"
#include "sdk/common/Log.h"
#include "sdk/common/UUID.h"

namespace Kelvora {
namespace {

namespace fs = std::filesystem;
namespace Files = Quorvel::Files;

const Logger& StorageLog() {
  static const Logger log("Kelvora.AuthSdk.JwtPayloadPersister");
  return log;
}

fs::path GuestFile(const fs::path& folder) { return folder / "guest-id"; }

}  // namespace

void JwtPayloadPersister::Save(const JwtPayload& payload) {
  if (const auto written = Files::Write(file_, payload.Token(), Files::Readers::Owner, Files::Flush::Later)) {
    cached_ = payload;
  } else {
    StorageLog().Warn("Could not write token file {}: {}", file_.string(), written.error());
  }
}

std::optional<JwtPayload> JwtPayloadPersister::Load() {
  std::error_code error;
  if (cached_ || !fs::exists(file_, error)) return cached_;
  const auto text = Files::Read(file_);
  if (!text) {  // perhaps the next run can
    StorageLog().Warn("Could not read token file {}: {}", file_.string(), text.error());
    return std::nullopt;
  }
  try {
    cached_.emplace(*text);
  } catch (const std::invalid_argument& damaged) {
    StorageLog().Warn("Error occurred decoding the JWT payload: {}", damaged.what());
    fs::remove(file_, error);
  }
  return cached_;
}

void JwtPayloadPersister::Clear() {
  std::error_code error;
  fs::remove(file_, error);
  if (error) {
    StorageLog().Warn("Could not delete token file {}: {}", file_.string(), error.message());
  } else {
    cached_.reset();
  }
}

std::string GuestId(const fs::path& folder) {
  static const Logger log("Kelvora.AuthSdk.Guest");
  const fs::path file = GuestFile(folder);
  std::error_code error;
  if (fs::exists(file, error)) {
    const auto stored = Files::Read(file);
    if (stored && !stored->empty()) return *stored;
    if (!stored) {  // there may be one, which must not be replaced
      log.Error("Failed to read/write the guest id file '{}', using random id: {}", file.string(),
                stored.error());
      return UUID::Create().ToGuid();
    }
  }
  const std::string id = UUID::Create().ToGuid();
  if (const auto written = Files::Write(file, id, Files::Readers::Owner); !written)
    log.Error("Failed to read/write the guest id file '{}', using random id: {}", file.string(),
              written.error());
  return id;
}

void DeleteGuestId(const fs::path& folder) {
  std::error_code ignored;
  fs::remove(GuestFile(folder), ignored);
}

}  // namespace Kelvora
