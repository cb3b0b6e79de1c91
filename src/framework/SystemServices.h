#pragma once

#include <memory>

#include "engine/scene/Component.h"

namespace Quorvel {

class BuiltInTexts;
class DevicePreferences;

// What all other services read and keep things with: the packed texts and their keys, and the device's
// preferences. The first node of the template, as it has to wake before them. Leaves alone what a test
// provides.
class SystemServices : public Component {
  COMPONENT_BODY(SystemServices)
 public:
  SystemServices();
  ~SystemServices() override;

 protected:
  void OnWake() override;
  void OnPause(bool isPaused) override;
  void OnQuit() override;

 private:
  std::unique_ptr<BuiltInTexts> texts_;
  std::unique_ptr<DevicePreferences> preferences_;
};

}  // namespace Quorvel
