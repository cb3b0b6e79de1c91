#include "backend/local/AlbumFunctions.h"

#include "backend/local/LocalWorld.h"
#include "base/Clock.h"

namespace Quorvel {

void ServeAlbum(Json& gameConfiguration) {
  constexpr std::int64_t duration = 4 * LocalWorld::Week;
  if (!gameConfiguration.Find("collectables")) return;
  Json album = std::as_const(gameConfiguration)["collectables"];
  // A device that has lost the time gets none yet: dates in 1970 would read like seconds.
  constexpr std::int64_t first = 10;
  const std::int64_t number = std::max(Clock::UtcNow() / duration, first);
  album.Set("id", number);
  album.Set("startDate", number * duration);
  album.Set("endDate", (number + 1) * duration);
  gameConfiguration.Set("collectables", std::move(album));
}

}  // namespace Quorvel
