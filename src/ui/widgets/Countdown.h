#pragma once

#include "core/DateTime.h"
#include "engine/text/Label.h"

namespace Quorvel {

// Counts down to a moment in the label beside it: below an hour once a second, before only when the text
// changes.
class Countdown : public Component {
  COMPONENT_BODY(Countdown)
 public:
  // None stops it. `format` may hold words around the time: "{0} left".
  void SetEnd(std::optional<DateTime> end, std::string format = "{0}");
  Event<> Ended;  // once for each end, at once when it has passed already

 protected:
  void OnEnabled() override { shown_ = -1; }
  void OnFrame() override;

 private:
  std::optional<DateTime> end_;
  std::string format_;
  bool justDays_ = false;  // whole days without their hours
  int shown_ = -1;
};

}  // namespace Quorvel
