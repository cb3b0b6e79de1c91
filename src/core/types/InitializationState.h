#pragma once

namespace Quorvel {

// The stages that the long-lived parts of the game go through. The numbers are sent.
enum class InitializationState {
  Instantiating,
  Instantiated,
  Awakening,
  Awakened,
  Starting,
  Started,
  Initializing,
  InitializationAborted,
  Initialized,
  Prewarming,
  Prewarmed
};

}  // namespace Quorvel
