#pragma once

#include <gtest/gtest.h>

#include "base/Contains.h"
#include "engine/text/Label.h"

namespace Quorvel {

// Whether one of the texts that are seen in it is this one; else the failure lists them.
//
//   EXPECT_TRUE(Says(*popup, Translate("shop_purchase")));
inline testing::AssertionResult Says(const SceneObject& object, std::string_view text) {
  std::vector<std::string> texts;
  for (const Label* label : object.AllBelow<Label>()) {
    if (label->IsActiveAndEnabled()) texts.push_back(label->Text());
  }
  if (Contains(texts, text)) return testing::AssertionSuccess();
  return testing::AssertionFailure() << text << " isn't among " << testing::PrintToString(texts);
}
inline testing::AssertionResult Says(const Component& part, std::string_view text) {
  return Says(part.Object(), text);
}

}  // namespace Quorvel
