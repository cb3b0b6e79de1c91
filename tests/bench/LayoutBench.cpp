/*
 * Times the UI on a long scrolling list: a frame at rest, one with a changed row, one while
 * scrolling, a search for what lies under a point, and building the list. All but the last build a
 * List before the timed loop, so its setup and first three frames do not count there.
 */
#include <benchmark/benchmark.h>

#include "engine/input/InputSystem.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollArea.h"
#include "engine/ui/UiControl.h"
#include "engine/ui/UiMask.h"
#include "tests/kit/UiScene.h"

using namespace Quorvel;

namespace {

// A scroll area with 200 rows; each has a picture, a bar and a button beside each other.
struct List {
  List() {
    SceneObject& window = Scene.Box("window", {0, 0}, {1000, 1800});
    window.Add<UiRectMask>();
    SceneObject& content = Scene.World.CreateObject("content", &window);
    UiRect& rect = content.Add<UiRect>();
    // The content hangs from the top edge of the window at full width, and with the pivot at its
    // top it grows downwards.
    rect.SetAnchors({{0, 1}, {1, 1}});
    rect.SetPivot({0.5f, 1});
    content.Add<ColumnLayout>().SetExpands(true, false);
    content.Add<LayoutFitter>().SetHeight(FitMode::Preferred);
    for (int i = 0; i < 200; ++i) {
      SceneObject& row = Scene.Box("row", {0, 0}, {900, 120}, &content);
      row.Add<RowLayout>().SetSpacing(10);
      row.Add<LayoutElement>().SetPreferred({-1, 120});
      Rows.push_back(row.Get<LayoutElement>());
      for (int part = 0; part < 3; ++part) Scene.Box("part", {0, 0}, {200, 100}, &row);
      row.Child(2).Add<UiButton>();
    }
    Area = &window.Add<ScrollArea>();
    Area->SetContent(&rect);
    Scene.StepFrames(3);
  }
  UiScene Scene;
  // These and Area point at parts that live in Scene.
  std::vector<LayoutElement*> Rows;
  ScrollArea* Area;
};

void IdleList(benchmark::State& state) {
  List list;
  for (auto _ : state) list.Scene.StepFrames(1);
}
void OneRowGrows(benchmark::State& state) {
  List list;
  float height = 120;
  for (auto _ : state) {
    // Runs from 120 to 201 and starts again, so every frame brings a new height and the layout has
    // work to do.
    height = height > 200 ? 120 : height + 1;
    list.Rows[100]->SetPreferred({-1, height});
    list.Scene.StepFrames(1);
  }
}
void ScrollingList(benchmark::State& state) {
  List list;
  for (auto _ : state) {
    // Goes back to the top near the end, and is pushed again each frame, so the list does not come
    // to rest.
    if (list.Area->Fraction().y <= 0.01f) list.Area->SetFraction({0, 1});
    list.Area->SetVelocity({0, 3000});
    list.Scene.StepFrames(1);
  }
}
void TapOnList(benchmark::State& state) {
  List list;
  for (auto _ : state) {
    benchmark::DoNotOptimize(list.Scene.World.System<InputSystem>().FindHit({621, 1500}).What);
  }
}
void BuildList(benchmark::State& state) {
  // Includes taking the list down again, as it ends with each round.
  for (auto _ : state) List list;
}

}  // namespace

BENCHMARK(IdleList)->Unit(benchmark::kMicrosecond);
BENCHMARK(OneRowGrows)->Unit(benchmark::kMicrosecond);
BENCHMARK(ScrollingList)->Unit(benchmark::kMicrosecond);
BENCHMARK(TapOnList)->Unit(benchmark::kMicrosecond);
BENCHMARK(BuildList)->Unit(benchmark::kMicrosecond);
