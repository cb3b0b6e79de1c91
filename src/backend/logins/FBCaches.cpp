#include "backend/logins/FBCaches.h"

#include <charconv>

#include "base/Clock.h"
#include "base/Files.h"
#include "base/IsReady.h"
#include "base/Log.h"
#include "core/DateTime.h"
#include "core/services/PreferenceStore.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"

namespace Quorvel {
namespace {

constexpr auto expiration = std::chrono::days(FBCaches::DaysUntilExpiration);

bool IsId(const std::string& fbId) {
  return !fbId.empty() && fbId.find_first_not_of("0123456789") == std::string::npos;
}
std::string DateKey(const std::string& fbId) { return fbId + "_creationDateTicks"; }
std::string NameKey(const std::string& fbId) { return fbId + "_firstName"; }

// The texture's pixels, which are premultiplied, as a picture.
Picture PictureOf(const Texture& texture) {
  Picture picture(texture.Width(), texture.Height());
  texture.Read([&](const std::uint8_t* pixels) {
    std::copy_n(pixels, picture.Pixels.size(), picture.Pixels.begin());
  });
  for (std::size_t i = 0; i < picture.Pixels.size(); i += 4) {
    const int alpha = picture.Pixels[i + 3];
    for (std::size_t c = i; alpha > 0 && alpha < 255 && c < i + 3; ++c)
      picture.Pixels[c] = static_cast<std::uint8_t>(std::min(255, picture.Pixels[c] * 255 / alpha));
  }
  return picture;
}

}  // namespace

std::filesystem::path FBCaches::PictureFolder() { return Files::PersistentFolder() / "cachedPictures"; }
std::filesystem::path FBCaches::PictureFile(const std::string& fbId) {
  return PictureFolder() / (fbId + ".png");
}

SpriteRef FBCaches::FindPicture(const std::string& fbId) {
  if (const auto known = pictures_.find(fbId); known != pictures_.end()) return known->second;
  if (!IsId(fbId)) return nullptr;
  const std::filesystem::path file = PictureFile(fbId);
  std::error_code problem;
  // The time of writing: a rename renews the time of creation.
  const auto written = std::filesystem::last_write_time(file, problem);
  if (problem) return nullptr;
  const bool isFresh = written + expiration >= std::filesystem::file_time_type::clock::now();
  const auto picture = isFresh ? Picture::Read(file) : std::unexpected("");
  if (!picture) {
    std::filesystem::remove(file, problem);
    return nullptr;
  }
  return pictures_[fbId] = MakeSprite(fbId, *picture);
}

void FBCaches::KeepPicture(const std::string& fbId, SpriteRef picture) {
  if (isClosed_) return;
  pictures_[fbId] = picture;
  if (!IsId(fbId) || !picture || !picture->Source) return;
  std::erase_if(writes_, IsReady<void>);
  writes_.push_back(std::async(std::launch::async, [file = PictureFile(fbId), picture] {
    const auto written = Files::Write(file, PictureOf(*picture->Source).EncodePng(), Files::Readers::Owner);
    if (!written) Log::Error("A friend's picture is not kept");  // the reason would name the friend
  }));
}

std::string FBCaches::FindFirstName(const std::string& fbId) {
  if (const auto known = firstNames_.find(fbId); known != firstNames_.end()) return known->second;
  IPreferenceStore* store = Service<IPreferenceStore>::Get();
  if (!IsId(fbId) || !store) return "";
  const std::string name = store->GetString(NameKey(fbId)).value_or("");
  const std::string date = store->GetString(DateKey(fbId)).value_or("0");
  std::int64_t ticks = 0;
  std::from_chars(date.data(), date.data() + date.size(), ticks);
  const bool isFresh = ticks > 0 && ticks <= MaxTicks && FromTicks(ticks) + expiration >= UtcNow();
  if (isFresh && !name.empty()) return firstNames_[fbId] = name;
  store->DeleteKey(DateKey(fbId));
  store->DeleteKey(NameKey(fbId));
  return "";
}

void FBCaches::KeepFirstName(const std::string& fbId, const std::string& firstName) {
  if (isClosed_) return;
  firstNames_[fbId] = firstName;
  IPreferenceStore* store = Service<IPreferenceStore>::Get();
  if (!IsId(fbId) || !store) return;
  store->SetString(DateKey(fbId), std::to_string(ToTicks(UtcNow())));
  store->SetString(NameKey(fbId), firstName);
}

void FBCaches::Close() {
  isClosed_ = true;
  pictures_.clear();
  firstNames_.clear();
  writes_.clear();  // waits for them
  std::error_code ignored;
  std::filesystem::remove_all(PictureFolder(), ignored);
}

}  // namespace Quorvel
