#pragma once

#include <gtest/gtest.h>

#include "engine/text/Label.h"

namespace Quorvel {

// Whether a player reads just this somewhere on the object.
inline testing::AssertionResult Says(const SceneObject& object, std::string_view text) {
  testing::AssertionResult silence = testing::AssertionFailure() << object.Name() << " says";
  for (const Label* label : object.AllBelow<Label>()) {
    if (!label->IsActiveAndEnabled() || label->Text().empty()) continue;
    if (label->Text() == text) return testing::AssertionSuccess();
    silence << " \"" << label->Text() << '"';
  }
  return silence << ", and not \"" << text << '"';
}

}  // namespace Quorvel
