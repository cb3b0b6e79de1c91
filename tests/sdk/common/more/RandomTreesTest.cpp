#include <gtest/gtest.h>

#include <random>

#include "sdk/common/more/Data.h"
#include "sdk/common/more/DataDelta.h"
#include "sdk/common/more/DataJson.h"
#include "sdk/common/more/DataOverlay.h"

using namespace Kelvora::Data;

namespace {

// Keys that the formats must escape, and few enough of them that two trees have much in common.
Value Grow(std::mt19937& random, int depth) {
  static const std::vector<std::string> keys = {
      "", "a", "b.c", "d[0]", "-", "=e", "+", "0", "long enough to save"};
  const auto count = random() % 5;
  switch (random() % (depth > 0 ? 4 : 2)) {
    case 0:
      return random() % 3;
    case 1:
      return random() % 2 ? "a text that is worth leaving out" : "1";
    case 2: {
      const ListRef list = Arr();
      for (std::size_t i = 0; i < count; ++i) list->push_back(Grow(random, depth - 1));
      return list;
    }
    default: {
      const DictionaryRef dictionary = Obj();
      for (std::size_t i = 0; i < count; ++i)
        (*dictionary)[keys[random() % keys.size()]] = Grow(random, depth - 1);
      return dictionary;
    }
  }
}

DictionaryRef GrowDictionary(std::mt19937& random) {
  for (;;) {
    if (const DictionaryRef tree = As(Grow(random, 4))) return tree;
  }
}

}  // namespace

TEST(RandomTrees, DeltasAndOverlaysLeadFromEachToTheNext) {
  std::mt19937 random(7);
  DictionaryRef from = GrowDictionary(random);
  for (int i = 0; i < 3000 && !HasFailure(); ++i) {
    const DictionaryRef to = GrowDictionary(random);
    const std::string expected = JSON::StringifyWithOrder(to);
    const std::string delta = JSON::Stringify(GetDelta(from, to));
    EXPECT_EQ(JSON::StringifyWithOrder(ApplyDelta(from, JSON::Parse<ListRef>(delta))), expected)
        << JSON::Stringify(from) << " by " << delta;
    const std::string overlay = JSON::Stringify(OverlayUtils::ConstructOverlay(from, to));
    EXPECT_EQ(JSON::StringifyWithOrder(OverlayUtils::Apply(from, JSON::Parse<DictionaryRef>(overlay), true)),
              expected)
        << JSON::Stringify(from) << " by " << overlay;
    from = to;
  }
}
