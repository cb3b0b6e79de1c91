#include <benchmark/benchmark.h>

#include "engine/render/Camera.h"
#include "engine/render/DrawSystem.h"
#include "engine/text/Label.h"
#include "tests/kit/PackedFolder.h"

using namespace Quorvel;

namespace {

struct Texts {
  Engine World;
  std::vector<Label*> Labels;

  Texts() {
    World.CreateObject("camera").Add<Camera>();
    World.System<FontBook>().SetGlyphsPerFrame(1000);
    World.System<DrawSystem>();
    for (int i = 0; i < 200; ++i) {
      Labels.push_back(&World.CreateObject("label").Add<Label>());
      Labels.back()->SetStyle("counter");  // shadow, outline and face
      Labels.back()->SetText(fmt::format("Gold {}", 1000 + i));
    }
    World.Step(0);
  }
};

void Move200Texts(benchmark::State& state) {
  Texts texts;
  float x = 0;
  for (auto _ : state) {
    x += 0.01f;
    for (Label* label : texts.Labels) label->Object().SetLocalPosition({x, 0, 0});
    texts.World.Step(1.0 / 60);
  }
  state.counters["calls"] = static_cast<double>(texts.World.System<DrawSystem>().List().Calls().size());
}
BENCHMARK(Move200Texts)->Unit(benchmark::kMicrosecond);

void Change200Texts(benchmark::State& state) {
  Texts texts;
  int number = 0;
  for (auto _ : state) {
    ++number;
    for (Label* label : texts.Labels) label->SetText(fmt::format("Gold {}", 1000 + number % 9000));
    texts.World.Step(1.0 / 60);
  }
}
BENCHMARK(Change200Texts)->Unit(benchmark::kMicrosecond);

void MeasureAGlyph(benchmark::State& state) {
  Engine engine;
  FontBook& fonts = engine.System<FontBook>();
  const Font* font = fonts.FontFor(state.range(0) != 0 ? U'灯' : U'g', fonts.Main());
  const std::uint32_t glyph = font->Face().GlyphOf(state.range(0) != 0 ? U'灯' : U'g');
  for (auto _ : state) benchmark::DoNotOptimize(MakeGlyphField(font->Face().Outline(glyph), 64));
}
BENCHMARK(MeasureAGlyph)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void OpenAllFonts(benchmark::State& state) {
  Engine engine({.Packed = ShippedFolder});
  for (auto _ : state) FontBook fonts(engine);
}
BENCHMARK(OpenAllFonts)->Unit(benchmark::kMicrosecond);

}  // namespace
