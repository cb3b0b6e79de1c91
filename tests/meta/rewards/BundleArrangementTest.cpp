/*
 * Checks how a bundle's contents become placed items: their order, their ray and plus marks, their
 * heights and whether they fit. The first three tests hand ArrangeBundle small layouts built in
 * place, so the results depend on the arranging rules alone. The last one uses the layouts loaded
 * from the game's own data and measures the icons for room.
 */
#include <gtest/gtest.h>

#include "meta/offers/OfferBundleLayoutProvider.h"
#include "tests/kit/PopupScene.h"

using namespace Quorvel;

namespace {

TEST(BundleArrangement, WhatAnOfferIsAboutStandsOut) {
  const auto places = std::make_shared<PositionProvider>();
  const std::vector<GenericBundleLayout> layouts = {
      {.layoutType = GenericBundleLayoutType::OnlyGold},
      {.layoutType = GenericBundleLayoutType::GoldAndGoods, .goldScale = 3, .goods = places},
      {.layoutType = GenericBundleLayoutType::GoldAndGoods,
       .goldScale = 3,
       .mediumPosition = glm::vec2(1, 0),
       .mediumScale = 2,
       .goods = places},
      {.layoutType = GenericBundleLayoutType::OnlyGoods, .goods = places}};
  // The amounts double as names in the expected strings: 4 is the plain good, 2 the main focus and
  // 1 the medium item.
  const Bundle goods{.goods = {{GoodTypes::Undo, 4}, {GoodTypes::Wildcard, 2}, {GoodTypes::CardDraw, 1}},
                     .mediumItem = "CardDraw",
                     .mainFocusItem = "Wildcard"};
  struct Case {
    SpecialOfferType type;
    int gold;
    std::string shown;  // amounts; * has a ray, + a plus
    OfferLayout layout = OfferLayout::None;
  };
  using enum SpecialOfferType;
  // Without a focus the goods keep their order, with gold ahead of them. Where the offer type has
  // one, the focus goes first: Cone gives "2 1*+ 500 4 ", that is main item, medium item with ray
  // and plus, gold, then the rest. Pack does this only in the double layout, so the same type
  // appears twice with different results.
  const Case cases[] = {{None, 0, "4 2 1 "},
                        {None, 500, "500 4 2 1 "},
                        {NewLadder, 500, "2 500 4 1 "},
                        {SpecialOfferType::Bundle, 0, "2* 1 4 "},
                        {Cone, 500, "2 1*+ 500 4 "},
                        {Pack, 500, "500 4 2 1 "},
                        {Pack, 500, "2 1*+ 500 4 ", OfferLayout::DoubleOfferLayout},
                        {Horizontal, 0, "2* 4 1 "}};
  for (const Case& one : cases) {
    // Each case works on its own copy, because the offer is overwritten in every form; the shared
    // list must keep its default offer for the check after the loop.
    auto forms = layouts;
    for (auto& form : forms) form.offer = one.layout;
    std::string shown;
    for (const ArrangedItem& item :
         ArrangeBundle({.bundle = goods, .gold = one.gold, .specialOfferType = one.type}, forms))
      shown += fmt::format("{}{}{} ", item.amount, item.hasRay ? "*" : "", item.hasPlus ? "+" : "");
    EXPECT_EQ(shown, one.shown);
  }
  // The using enum above brings in an enumerator called Bundle that hides the type of that name,
  // so the type needs its full qualification here.
  const ::Quorvel::Bundle plain{.goods = {{GoodTypes::Undo, 4}}};
  // This bundle names neither a main nor a medium item, so gold takes the first place even in a
  // Cone.
  const auto byDefault = ArrangeBundle({.bundle = plain, .gold = 500, .specialOfferType = Cone}, layouts);
  ASSERT_EQ(byDefault.size(), 2u);
  EXPECT_EQ(byDefault[0].amount, 500) << "gold by default";
}

// Where the items stand above each other: "0 30 60".
TEST(BundleArrangement, AHorizontalOfferRises) {
  const auto places = std::make_shared<PositionProvider>();
  const auto heights = [&](int goods, OfferLayout layout, bool activeBonus) {
    Bundle bundle;
    // Takes consecutive enum values after Gold as keys, so that the map really holds the wanted
    // number of different goods, one of each.
    for (int i = 0; i < goods; ++i)
      bundle.goods[static_cast<GoodTypes>(static_cast<int>(GoodTypes::Gold) + 1 + i)] = 1;
    const BundleView view{
        .bundle = bundle, .specialOfferType = SpecialOfferType::Horizontal, .activeBonus = activeBonus};
    const std::vector<GenericBundleLayout> layouts = {
        {.layoutType = GenericBundleLayoutType::OnlyGoods, .offer = layout, .goods = places}};
    std::string shown;
    // The plain positions for the same count are subtracted below, which leaves only the rise that
    // the offer adds.
    const auto level = places->PositionsFor(goods);
    const auto items = ArrangeBundle(view, layouts);
    for (int i = 0; i < goods; ++i)
      shown += fmt::format("{} ", items[static_cast<std::size_t>(i)].position.y - level.Item(i).y);
    return shown;
  };
  // Each step up is 30. In the double layout goods rise in pairs, and an odd one stands alone at
  // the bottom: 5 goods give 0, then 30 twice, then 60 twice, while 6 start with a pair at 0. An
  // active bonus keeps all of them level.
  EXPECT_EQ(heights(4, OfferLayout::None, false), "0 30 60 90 ");
  EXPECT_EQ(heights(4, OfferLayout::None, true), "0 0 0 0 ");
  EXPECT_EQ(heights(2, OfferLayout::DoubleOfferLayout, false), "0 30 ");
  EXPECT_EQ(heights(5, OfferLayout::DoubleOfferLayout, false), "0 30 30 60 60 ");
  EXPECT_EQ(heights(6, OfferLayout::DoubleOfferLayout, false), "0 0 30 30 60 60 ");
}

TEST(BundleArrangement, GoldStandsAmongTheGoodsOfAPathAndExtraItemsComeLast) {
  const std::vector<GenericBundleLayout> layouts = {{.layoutType = GenericBundleLayoutType::OnlyGoods,
                                                     .offer = OfferLayout::SnakeOfferLayout,
                                                     .goods = std::make_shared<PositionProvider>()}};
  // The focus is a good with amount 0, so it must not take a place: gold, Undo and one extra item
  // make the expected three.
  const Bundle bundle{.goods = {{GoodTypes::Undo, 4}, {GoodTypes::Wildcard, 0}}, .mainFocusItem = "Wildcard"};
  const auto items = ArrangeBundle({.bundle = bundle, .gold = 500, .extraGoods = 1}, layouts);
  ASSERT_EQ(items.size(), 3u) << "what there is none of isn't shown";
  EXPECT_EQ(items[0].amount, 500);
  // Extra goods are numbered from 0, and the only one stands behind the gold and the bundle's own
  // good.
  EXPECT_EQ(items[2].extraGood, 0);
}

TEST(BundleArrangement, AnOfferHasRoomForWhateverItHolds) {
  PopupScene scene;
  const auto look =
      scene.World.System<TemplateSystem>().LoadData<OfferBundleLayoutProvider>("OfferBundleLayoutProvider");
  struct Case {
    SpecialOfferType type;
    int gold, mostGoods;
  };
  // The first element names its type so that the list's type can be deduced; the bare braces after
  // it couldn't provide it.
  for (const Case& one : {Case{SpecialOfferType::None, 0, 8},
                          {SpecialOfferType::None, 5000, 6},
                          {SpecialOfferType::Cone, 5000, 6}}) {
    const bool hasFocus = one.type == SpecialOfferType::Cone;
    Bundle bundle;
    if (hasFocus) bundle = {.goods = {{GoodTypes::Undo, 3}}, .mediumItem = "Undo"};
    for (int goods = 1; goods <= one.mostGoods; ++goods) {
      SCOPED_TRACE(fmt::format("{} gold, {} goods, {}", one.gold, goods, hasFocus));
      const auto items = ArrangeBundle(
          {.bundle = bundle, .gold = one.gold, .specialOfferType = one.type, .extraGoods = goods},
          look->BasicLayouts());
      // Gold and the focus item each add one to the extras, so a Cone with 6 extras must fit 8
      // icons. A wrong count ends the test here, before any icon is measured.
      ASSERT_EQ(std::ssize(items), goods + (one.gold > 0 ? 1 : 0) + (hasFocus ? 1 : 0));
      std::vector<Rect> icons;
      for (const ArrangedItem& item : items) {
        // Every icon is taken as a box of 200 by 240 around its position, scaled with the item: a
        // scale of 0.5 would make it 100 by 120.
        icons.push_back(Rect::Around(item.position, glm::vec2(200, 240) * item.scale));
        EXPECT_TRUE(icons.back().X > -300 && icons.back().Right() < 320);
        // Compares the newest icon with those before it, so each pair is checked once and no icon
        // is compared with itself.
        for (std::size_t i = 0; i + 1 < icons.size(); ++i) EXPECT_FALSE(icons[i].Overlaps(icons.back()));
      }
    }
  }
}

}  // namespace
