#include <gtest/gtest.h>

#include "meta/economy/bundles/BundleArrangement.h"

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
  const Bundle goods{.goods = {{GoodTypes::Undo, 4}, {GoodTypes::Wildcard, 2}, {GoodTypes::CardDraw, 1}},
                     .mediumItem = "CardDraw",
                     .mainFocusItem = "Wildcard"};
  struct Case {
    BundleFocus focus;
    int gold;
    std::string shown;  // amounts; * has a ray, + a plus
  };
  const Case cases[] = {{BundleFocus::None, 0, "4 2 1 "},
                        {BundleFocus::None, 500, "500 4 2 1 "},
                        {BundleFocus::Large, 500, "2 500 4 1 "},
                        {BundleFocus::LargeShines, 0, "2* 1 4 "},
                        {BundleFocus::MediumShines, 500, "2 1*+ 500 4 "},
                        {BundleFocus::Rising, 0, "2* 4 1 "}};
  for (const Case& one : cases) {
    std::string shown;
    for (const ArrangedItem& item : ArrangeBundle(goods, one.gold, one.focus, layouts))
      shown += fmt::format("{}{}{} ", item.amount, item.hasRay ? "*" : "", item.hasPlus ? "+" : "");
    EXPECT_EQ(shown, one.shown);
  }
  const Bundle plain{.goods = {{GoodTypes::Undo, 4}}};
  ASSERT_EQ(ArrangeBundle(plain, 500, BundleFocus::MediumShines, layouts).size(), 2u);
  EXPECT_EQ(ArrangeBundle(plain, 500, BundleFocus::MediumShines, layouts)[0].amount, 500)
      << "gold by default";
}

}  // namespace
