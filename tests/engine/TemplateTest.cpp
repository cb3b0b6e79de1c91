/*
 * Builds scene objects from JSON templates and checks the resulting tree, the fields bound in it
 * and the complaints about faulty documents. The components registered here with their fields are
 * the targets: "set" fills in values, and handles are bound to objects that bear the field's name.
 * A test stores documents with Write(), builds them with Instantiate(), and reads from heard_ what
 * was complained about.
 */
#include <gtest/gtest.h>

#include "base/Files.h"
#include "engine/template/Template.h"
#include "tests/kit/Complaints.h"

using namespace Quorvel;

namespace {

class Word : public Component {
  COMPONENT_BODY(Word)
 public:
  std::string Text;
};

class Panel : public Component {
  COMPONENT_BODY(Panel)
 public:
  Handle<Word> header_;
  Handle<SceneObject> closeButton;
  std::vector<Handle<Word>> rows;
  // No template here has an object of this name. MayBeUnbound in the field list keeps that from
  // becoming a complaint.
  Handle<Word> hint;
  glm::vec2 Size{1, 1};
  float width_ = 0;
};

class ShopPanel : public Panel {
  COMPONENT_BODY(ShopPanel)
 public:
  Handle<Word> price;
  std::string seenOnWake;

 protected:
  // Reads through a bound handle, so binding and the setting of values both have to be done before
  // a component wakes.
  void OnWake() override { seenOnWake = price->Text; }
};

// Writes templates into a folder of its own.
class TemplateTest : public testing::Test {
 protected:
  ~TemplateTest() override { std::filesystem::remove_all(folder_); }
  void Write(const std::string& path, std::string_view json) {
    ASSERT_TRUE(Files::Write(folder_ / "templates" / (path + ".json"), json));
  }

  // Has to stand before engine_, which is built from it. The engine exists before a test writes
  // its documents, so they have to be found when Instantiate() asks for them.
  std::filesystem::path folder_ = testing::TempDir() + "templates-of-test";
  Complaints heard_;
  Engine engine_{{.Assets = folder_}};
};

}  // namespace

COMPONENT(Word, Component, FIELDS(Text))
COMPONENT(Panel, Component, FIELDS(header_, closeButton, rows, (hint, MayBeUnbound), Size, width_))
COMPONENT(ShopPanel, Panel, FIELDS(price))

TEST_F(TemplateTest, BuildsOnAFrameAndBindsByName) {
  Write("frame", R"({"class": "Panel", "pos": [0, 2], "children": [
      {"name": "closeButton"},
      {"name": "box", "children": [{"name": "header", "class": "Word", "set": {"Text": "frame"}}, {"name": "content"}]}]})");
  Write("tag",
        R"({"class": "Word", "set": {"Text": "tag"}, "children": [{"name": "price", "class": "Word"}]})");
  // A child whose name the frame already has changes that object, even deeper down: header stays
  // in box and only gets a new text. The new names, rows and deep, go into the frame's content.
  Write("shop", R"({"use": "frame", "class": "ShopPanel", "set": {"Size": [3, 4], "width": 5}, "children": [
      {"name": "header", "set": {"Text": "Shop"}},
      {"name": "rows", "children": [{"name": "a", "use": "tag"}, {"name": "b"}, {"name": "c", "use": "tag"}]},
      {"name": "deep", "children": [{"name": "price", "use": "tag", "set": {"Text": "5"}}]}]})");
  SceneObject* made = Instantiate("shop");
  ASSERT_TRUE(made);
  const ShopPanel& shop = *made->Get<ShopPanel>();
  EXPECT_EQ(made->Get<Panel>(), &shop);  // the frame's class was refined, not doubled
  EXPECT_EQ(made->LocalPosition(), glm::vec3(0, 2, 0));
  EXPECT_EQ(shop.header_->Text, "Shop");
  EXPECT_EQ(shop.header_->Object().Path(), "shop/box/header");
  // a and c are Words by way of "tag"; b has no Word and is left out of the list.
  EXPECT_EQ(shop.rows.size(), 2u);
  EXPECT_EQ(shop.price->Object().Path(), "shop/box/content/deep/price");  // not the one hidden inside "tag"
  EXPECT_EQ(shop.seenOnWake, "5");
  EXPECT_EQ(shop.Size, glm::vec2(3, 4));
  EXPECT_EQ(shop.width_, 5);  // documents leave out the underscore

  const ShopPanel& copy = *Clone(*made).Get<ShopPanel>();
  // The handles of a copy lead into the copy, not back to the original.
  EXPECT_EQ(copy.price->Object().Path(), "shop(Clone)/box/content/deep/price");
  EXPECT_EQ(copy.rows.size(), 2u);
  EXPECT_EQ(copy.seenOnWake, "5");

  // Counted beforehand, as the copy below becomes a child of the very object it is made from.
  const std::size_t children = made->ChildCount();
  EXPECT_EQ(Clone(*made, made).ChildCount(), children);  // not the copy itself once more
}

TEST_F(TemplateTest, TellsFileAndPlaceOfEveryMistake) {
  Write("circle", R"({"use": "circle2"})");
  Write("circle2", R"({"use": "circle"})");
  Write("broken", "{");
  Write("bad",
        R"({"class": "Panel", "set": {"Height": 1, "closeButton": "nowhere"}, "colour": 1, "click": "Open",
                   "children": [{"class": "Nothing"}, {"name": "rows"}, {"name": "header", "class": "Word",
                                 "set": {"Text": 7}}]})");
  EXPECT_EQ(Instantiate("broken"), nullptr);
  EXPECT_EQ(Instantiate("../secret"), nullptr);
  EXPECT_TRUE(Instantiate("circle"));
  // Taking the complaints also empties the list, so the comparison below sees those about "bad"
  // alone.
  EXPECT_EQ(heard_.TakeAll().size(), 4u);
  EXPECT_TRUE(Instantiate("bad"));
  // Mistakes within the nodes come first, node by node. Names to be bound come last, since they
  // may belong to an object that is built later. A node is told by its index from 0, with its name
  // if it has one.
  EXPECT_EQ(heard_.TakeAll(),
            (std::vector<std::string>{
                "template bad: a node has no \"colour\"",
                "template bad: no component of \"bad\" has a field \"Height\"",
                "template bad: children[0]: there is no component class \"Nothing\", or more than one",
                "template bad: children[2] header: Word.Text: expected a text",
                "template bad: Panel.closeButton: there is no fitting \"nowhere\"",
                "template bad: no ancestor has a method \"Open\""}));
}
