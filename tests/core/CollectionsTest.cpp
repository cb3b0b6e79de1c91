/*
 * Pins down the collection helpers of Extension: shuffling, random taking, nearest search, moving,
 * adding, removing, and reading enumerations. The random cases pass in a predictable generator or
 * fixed seeds, so that the exact draws can be checked. Several tests reuse one list from step to
 * step, so each expectation depends on the calls before it.
 */
#include <gtest/gtest.h>

#include "base/Log.h"
#include "base/OrderedMap.h"
#include "core/Logger.h"
#include "core/more/ListChanges.h"
#include "core/types/Sounds.h"
#include "tests/kit/Complaints.h"

namespace Quorvel {
namespace {

using List = std::vector<int>;

// Answers with the highest number allowed and remembers what it was asked.
struct RecordingGenerator {
  // Keeps one entry per draw, so its size is also the number of draws.
  List UpperBounds;
  int Next(int, int high) {
    UpperBounds.push_back(high);
    return high - 1;
  }
};

TEST(Collections, ShufflingDrawsFromTheEndAndRepeatsWithTheSameSeed) {
  List list{1, 2, 3, 4, 5};
  RecordingGenerator random;
  EXPECT_EQ(&Extension::Shuffle(list, random), &list);
  // Each draw covers the items not yet placed, and the last one left needs no draw: five items
  // take four draws, a single item none.
  EXPECT_EQ(random.UpperBounds, (List{5, 4, 3, 2}));
  List single{1};
  Extension::Shuffle(single, random);
  EXPECT_EQ(random.UpperBounds.size(), 4u);

  List a(50), b(50);
  std::iota(a.begin(), a.end(), 0);
  b = a;
  EXPECT_EQ(Extension::Shuffle(a, 7), Extension::Shuffle(b, 7));
  EXPECT_NE(a, Extension::Shuffle(b, 8));
}

TEST(Collections, ShuffledCopiesLeaveTheSharedGeneratorAlone) {
  Extension::Rand() = Random(3);
  // Has the same seed as the shared generator. If the copy had drawn from that one, its next
  // number would no longer match the twin's.
  Random twin(3);
  const List source{1, 2, 3, 4};
  List copy = Extension::ToShuffledList(source);
  std::ranges::sort(copy);
  EXPECT_EQ(copy, source);
  EXPECT_EQ(Extension::Rand()(), twin());
}

TEST(Collections, TakingAtRandomRemovesTheFirstEqualItem) {
  List list{8, 9, 8};
  RecordingGenerator last;
  // The draw picks index 2, whose value is 8, but the removal goes by value and takes the 8 at
  // index 0, which leaves 9, 8.
  EXPECT_EQ(Extension::TakeRandom(list, last), 8);
  EXPECT_EQ(list, (List{9, 8}));

  Logger::Start();
  Complaints heard;
  List empty;
  EXPECT_THROW(Extension::TakeRandom(empty), std::out_of_range);
  EXPECT_EQ(heard.TakeAll(),
            (std::vector<std::string>{"list.IsNullOrEmpty()", "list.IsNullOrEmpty_NewImplementation()"}));
}

TEST(Collections, FindsTheNearestValueWithAnOptionalSide) {
  const auto nearest = [](const List& values, int target, std::optional<bool> side = {}) {
    return Extension::NearestIndexTo(values, [](int value) { return value; }, target, side);
  };
  // 9 and 11 are both 1 away from 10, and the earlier index wins. A side of true asks for a value
  // above and false for one below; with nothing on that side, as for {5} and true, the nearest
  // value is still given.
  EXPECT_EQ(nearest({5, 9, 11}, 10), 1);
  EXPECT_EQ(nearest({5, 9, 11}, 10, true), 2);
  EXPECT_EQ(nearest({5, 9, 11}, 10, false), 1);
  EXPECT_EQ(nearest({5}, 10, true), 0);
  EXPECT_EQ(nearest({10, 12}, 10, false), 0);
  EXPECT_EQ(nearest({3, 7, 3}, 2), 0);
  EXPECT_EQ(nearest({}, 2), -1);
  constexpr int low = std::numeric_limits<int>::min();
  // The distance to low is 4,147,483,648. Wrapped into an int it would become -147,483,648, whose
  // size looks nearer than the 1,999,999,995 to 5, and index 0 would win.
  EXPECT_EQ(nearest({low, 5}, 2'000'000'000), 1);  // the distance needs more than 32 bits
}

TEST(Collections, MovesItemsAroundTheEnds) {
  List list{1, 2, 3};
  EXPECT_EQ(Extension::Shift(list, true), (List{3, 1, 2}));
  EXPECT_EQ(Extension::Shift(list, false), (List{1, 2, 3}));
  // Moving past an end swaps with the item at the other end, where Shift would rotate the whole
  // list: 1, 2, 3 becomes 3, 2, 1.
  Extension::MoveElementUp(list, 0);
  EXPECT_EQ(list, (List{3, 2, 1}));
  Extension::MoveElementDown(list, 2);
  EXPECT_EQ(list, (List{1, 2, 3}));
  EXPECT_THROW(Extension::MoveElementDown(list, 3), std::out_of_range);
  EXPECT_THROW(Extension::TakeAndRemove(list, -1), std::out_of_range);
  List empty;
  EXPECT_THROW(Extension::Shift(empty, true), std::out_of_range);
  EXPECT_THROW(Extension::MoveElementUp(empty, 0), std::out_of_range);
}

TEST(Collections, AddsRemovesAndSums) {
  List list{4, 4, 4};
  // Each entry removes one equal item, so two of the three 4s go, and the 7 that is not there is
  // ignored.
  Extension::BatchRemove(list, List{4, 4, 7});
  EXPECT_EQ(list, List{4});
  EXPECT_FALSE(Extension::AddIfNotExists(list, 4));
  // The list is its own source here, so growing it must not spoil the items still to be copied.
  Extension::AddMultiple(list, list);
  EXPECT_EQ(list, (List{4, 4}));
  // The oldest items make room: 4, 4, 5, 6 is one over the limit of 3 and loses its first 4.
  Extension::LimitedFifoPush(list, 3, List{5, 6});
  EXPECT_EQ(list, (List{4, 5, 6}));
  Extension::LimitedFifoPush(list, 3, 7);
  EXPECT_EQ(list, (List{5, 6, 7}));

  OrderedMap<std::string, int> counts{{"a", 1}};
  EXPECT_EQ(Extension::AddItems(counts, {{"a", 2}, {"b", 3}}),
            (OrderedMap<std::string, int>{{"a", 3}, {"b", 3}}));
  std::map<std::string, List> lists;
  EXPECT_EQ(Extension::SumItems(lists, "x", 1).at("x"), List{1});
  // Divides by the count, not by the count less one: the mean is 2, the squares sum to 2, and 2 /
  // 2 gives 1.
  EXPECT_DOUBLE_EQ(Extension::StdDev(std::vector<double>{1, 3}), 1);
  EXPECT_DOUBLE_EQ(Extension::StdDev(std::vector<double>{7}), 0);
}

TEST(Collections, WalksListsAndEnumerations) {
  List seen;
  const List source{5, 6};
  EXPECT_EQ(&Extension::Foreach(source, [&](int item, int index) { seen.push_back(item * 10 + index); }),
            &source);
  Extension::For(source, [&](int index) { seen.push_back(index); });
  EXPECT_EQ(seen, (List{50, 61, 0, 1}));
  const std::vector<SoundEffectType> sounds = Extension::GetValues<SoundEffectType>();
  EXPECT_EQ(sounds.front(), SoundEffectType::UIButton);
  EXPECT_EQ(sounds.back(), SoundEffectType::None);  // -1 counts as the highest
  EXPECT_TRUE(Extension::IsNullOrEmpty(std::optional<List>()));
  EXPECT_FALSE(Extension::IsNullOrEmpty(source));
}

TEST(Collections, ParsesEnumerationsExactly) {
  EXPECT_EQ(Extension::ParseEnum<MusicType>("InGame"), MusicType::InGame);
  EXPECT_EQ(Extension::ParseEnum<MusicType>("5"), MusicType::Win);
  EXPECT_EQ(Extension::ParseEnum<MusicType>("Menu, InGame"), MusicType::InGame);  // 2 | 3
  // Case matters, and an empty text, a trailing comma or a missing comma is refused.
  for (const char* text : {"ingame", "", "Menu,", "Menu InGame"})
    EXPECT_THROW(Extension::ParseEnum<MusicType>(text), std::invalid_argument) << text;
}

}  // namespace
}  // namespace Quorvel
