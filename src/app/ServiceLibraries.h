#pragma once

#include <filesystem>
#include <memory>

#include "base/Event.h"
#include "engine/scene/Component.h"

namespace Kelvora {
class AppBehavior;
class CommonServices;
}  // namespace Kelvora

namespace Quorvel {

// The game's side of the service libraries: tells them of the device, hands them the way to the servers, and
// runs them once in each frame.
class ServiceLibraries : public Component {
  COMPONENT_BODY(ServiceLibraries)
 public:
  ServiceLibraries();
  ~ServiceLibraries() override;
  Kelvora::CommonServices& Common() { return *common_; }

 protected:
  void OnWake() override;
  void OnFrame() override;
  void OnPhysicsStep() override;
  void OnPause(bool isPaused) override;
  void OnQuit() override;

 private:
  std::filesystem::path temporaryFolder_;
  std::unique_ptr<Kelvora::CommonServices> common_;
  Kelvora::AppBehavior* behavior_ = nullptr;  // one of their services
};

}  // namespace Quorvel
