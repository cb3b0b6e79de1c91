#include "backend/local/AlbumFunctions.h"

#include "backend/local/LocalWorld.h"
#include "base/Clock.h"

namespace Quorvel {

void ServeAlbum(Json& gameConfiguration) {
  constexpr std::int64_t duration = 4 * LocalWorld::Week;
  if (!gameConfiguration.Find("collectables")) return;
  Json album = std::as_const(gameConfiguration)["collectables"];
  const std::int64_t number = Clock::UtcNow() / duration;
  album.Set("id", number);
  album.Set("startDate", number * duration);
  album.Set("endDate", (number + 1) * duration);
  gameConfiguration.Set("collectables", std::move(album));
}

}  // namespace Quorvel
