/*
 * Plays the sample gallery with taps and frames stepped by hand. The fixture builds the engine, a
 * camera and the gallery, and each test lets a moment pass, taps, steps on and then looks at what
 * has changed. Time is the game's own, so seconds of animation cost only as long as their frames
 * take to compute.
 */
#include <gtest/gtest.h>

#include "app/gallery/Gallery.h"
#include "app/Program.h"
#include "engine/template/Template.h"
#include "tests/kit/Pointer.h"

using namespace Quorvel;

namespace {

// The gallery on the silent back end.
class GalleryTest : public testing::Test {
 protected:
  void Wait(double seconds) {
    for (double time = 0; time < seconds; time += 1.0 / 60) engine_.Step(1.0 / 60);
  }
  void ShowPage(const std::string& tab) {
    Tap(*gallery_.Find("safe/tabs/" + tab));
    Wait(0.2);
  }

  Engine engine_{AssetFolders()};
  // Has to stay below engine_, since members are built in the order of their declaration and the
  // camera is made in that engine.
  SceneObject& gallery_ = [this]() -> SceneObject& {
    MakeCamera(engine_);
    return *Instantiate("gallery/Gallery");
  }();
};

}  // namespace

TEST_F(GalleryTest, ShowsEveryPageWithoutAComplaint) {
  Wait(0.2);
  for (const char* tab : {"controls", "pictures", "motion", "clips", "effects", "time", "texts"}) {
    ShowPage(tab);
    EXPECT_TRUE(gallery_.Find(fmt::format("safe/pages/{}Page", tab))->IsActive()) << tab;
    Wait(3);
  }
}

TEST_F(GalleryTest, APopupComesAndGoesByItsClips) {
  Wait(0.2);
  ShowPage("controls");
  Tap(*gallery_.Find("safe/pages/controlsPage/buttons/blue"));
  Handle<GalleryPopup> popup = engine_.FindFirst<GalleryPopup>();
  ASSERT_TRUE(popup);
  EXPECT_TRUE(popup->IsOpen());
  Wait(0.5);
  Tap(*popup->Object().Find("panel/closeButton"));
  EXPECT_FALSE(popup->IsOpen());
  // Closing has two stages: the popup counts as closed at once, while its object stays active
  // until the clip is over.
  EXPECT_TRUE(popup->Object().IsActive());
  Wait(0.5);
  EXPECT_FALSE(popup->Object().IsActive());
}

TEST_F(GalleryTest, CardsFlyIntoTheCounterWhereTheyAreTapped) {
  Wait(0.2);
  ShowPage("motion");
  Wait(3.5);
  const SceneObject& table = *engine_.FindFirst<SampleCard>()->Object().Parent();
  const auto count = [&] {
    return gallery_.Find("safe/pages/motionPage/counter/amount")->Get<Label>()->Text();
  };
  // Handles, because the card that is played goes away and the last check asks whether its handle
  // has become empty.
  const Handle<SceneObject> dimmed = table.Child(0), lifted = table.Child(4);
  TapAnyway(*dimmed);
  Wait(1);
  EXPECT_EQ(count(), "0");  // the shade lies above it
  Tap(*lifted);
  Wait(1);
  EXPECT_EQ(count(), "1");
  EXPECT_FALSE(lifted);
}
