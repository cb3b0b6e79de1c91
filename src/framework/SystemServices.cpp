#include "framework/SystemServices.h"

#include "engine/Engine.h"
#include "framework/config/BuiltInTexts.h"
#include "framework/config/DevicePreferences.h"

namespace Quorvel {

COMPONENT(SystemServices, Component)

SystemServices::SystemServices() = default;
SystemServices::~SystemServices() = default;

void SystemServices::OnWake() {
  if (!Service<ITextResources>::Get()) texts_ = std::make_unique<BuiltInTexts>(GetEngine().Options().Packed);
  if (!Service<IPreferenceStore>::Get())
    preferences_ = std::make_unique<DevicePreferences>(GetEngine().System<Device>());
}

// A paused game may never come back.
void SystemServices::OnPause(bool isPaused) {
  if (isPaused && preferences_) preferences_->Save();
}
void SystemServices::OnQuit() { OnPause(true); }

}  // namespace Quorvel
