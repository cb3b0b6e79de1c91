#pragma once

namespace Quorvel {

// For a component beside a click handler. Their object hears nothing of a press that it refuses, neither Down
// nor Up nor Click, but a list can be dragged from there.
class PressGuard {
 public:
  virtual ~PressGuard() = default;
  virtual bool TakesPress() const = 0;
  virtual void OnPressRefused() = 0;
};

}  // namespace Quorvel
