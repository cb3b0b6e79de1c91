#pragma once

#include "core/DateTime.h"
#include "framework/settings/Setting.h"

namespace Quorvel {

// A number that can move to another one over a span of time, also while the game is closed.
class LerpableSetting : public Setting<> {
 public:
  LerpableSetting(Setting<>* owner, Sync sync, std::string_view name, double value)
      : Setting(owner, sync, name), currV_(this, Sync::Yes, "currV", value) {}

  bool IsLerping() const { return fromT_.Value() != 0 && toT_.Value() != 0; }
  double CurrentT() const;         // 0 to 1; 0 at rest
  double CurrentV();               // stores where the movement has come to
  void SetCurrentV(double value);  // refused while it moves
  void StartLerp(double target, TimeSpan duration);
  void ResetLerpSettings();  // stays where it is

 private:
  bool FinishWhenDue();  // true when it rests afterwards

  Setting<double> currV_;
  Setting<double> fromV_{this, Sync::Yes, "fromV"}, toV_{this, Sync::Yes, "toV"};
  Setting<std::int64_t> fromT_{this, Sync::Yes, "fromT"}, toT_{this, Sync::Yes, "toT"};  // UTC milliseconds
};

}  // namespace Quorvel
