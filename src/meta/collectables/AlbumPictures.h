#pragma once

#include <optional>

#include "base/CommandDelegate.h"
#include "core/services/Service.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// Knows whether the pictures of the configured album are on the device, and fetches them for a player who
// has reached the album. The answer takes some frames, so it asks as soon as a configuration names them.
class AlbumPictures : public Component {
  COMPONENT_BODY(AlbumPictures)
 public:
  static bool HasCachedAddressables();
  static void Check();  // asks anew, and tries a download that failed again
  // For the first answer about an album that has just been named, not for a download.
  static CommandDelegate WaitForAnswer();

 protected:
  void OnFrame() override;

 private:
  Routine Fetch(int motives);

  std::optional<int> asked_, answered_, cached_;  // sets of art
  RoutineHandle fetch_;
  Service<AlbumPictures> service_{*this};
};

}  // namespace Quorvel
