#include <gtest/gtest.h>

#include "tests/kit/PopupScene.h"

using namespace Quorvel;

// Every popup that has a template, without data: it must come, go and be ready for the next time. Missing
// data is the one thing that it may complain about.
TEST(AllPopups, ComeAndGoByTheirClips) {
  PopupScene scene;
  TemplateSystem& templates = scene.World.System<TemplateSystem>();
  PopupManager& popups = PopupManager::Instance();
  int seen = 0;
  for (const ClassInfo* type : Types::ClassesBelow(typeid(PopupBase))) {
    if (!type->Create || templates.PathOf(type->Name).empty()) continue;
    SCOPED_TRACE(type->Name);
    for (int time = 0; time < 2; ++time) {
      Answer<PopupEnd> end;
      const Handle<PopupBase> popup = popups.ShowPopup(*type, {}, false, end);
      ASSERT_TRUE(popup);
      scene.Wait(0.7);
      if (const PopupBase* current = popups.GetCurrentPopup(); current && current == popup.Get())
        scene.Close();
      scene.Wait(3);
      if (popup && popup->IsOpen()) popups.Hide(popup.Get());  // it waits for an answer
      scene.Wait(1);
      EXPECT_TRUE(end.HasCome());
      EXPECT_FALSE(popup && popup->Object().IsActive());
      for (int opened = 0; popups.GetCurrentPopup() && opened < 3; ++opened) scene.Close();  // by itself
    }
    std::erase_if(scene.Heard.Lines,
                  [](const std::string& line) { return line.find("Value was Null") != line.npos; });
    ++seen;
  }
  EXPECT_GT(seen, 5);
}
