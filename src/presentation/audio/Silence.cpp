#include "presentation/audio/Silence.h"

#include "presentation/audio/AudioController.h"

namespace Quorvel {

Busy HoldSilence() {
  static int holders = 0;
  if (holders++ == 0) AudioController::Instance().MuteMusic(true);
  return Busy([] {
    if (--holders == 0 && AudioController::IsNotNull()) AudioController::Instance().MuteMusic(false);
  });
}

}  // namespace Quorvel
