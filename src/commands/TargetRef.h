#pragma once

#include "base/Handle.h"
#include "base/Log.h"
#include "commands/Ref.h"

namespace Quorvel {

// A reference into an engine object. Once the object was destroyed it reads its last value and ignores
// writes, which is logged once: an animation that outlives its target does no harm. `get` and `set` are
// functions of the target or its members.
template <class T, class Target, class Get, class Set>
Ref<T> MakeTargetRef(Handle<Target> target, std::string_view parameter, Get get, Set set) {
  if (!target) throw ArgumentNullError(parameter);
  struct State {
    T Last{};
    bool HasTold = false;
  };
  auto state = std::make_shared<State>();
  const auto tell = [state, name = std::string(parameter)] {
    if (!std::exchange(state->HasTold, true)) Log::Message("an animation outlived its {}", name);
  };
  return Ref<T>(
      [=] {
        if (Target* alive = target.Get()) {
          state->Last = std::invoke(get, *alive);
        } else {
          tell();
        }
        return state->Last;
      },
      [=](const T& value) {
        if (Target* alive = target.Get()) {
          std::invoke(set, *alive, value);
        } else {
          tell();
        }
      });
}

// One component of a whole value. Writes read the whole value afresh and so keep the other components.
template <class Whole>
Ref<float> MakePartRef(Ref<Whole> whole, float Whole::* part) {
  return Ref<float>([=] { return whole.Value().*part; },
                    [=](const float& value) {
                      Whole changed = whole.Value();
                      changed.*part = value;
                      whole.SetValue(changed);
                    });
}

}  // namespace Quorvel
