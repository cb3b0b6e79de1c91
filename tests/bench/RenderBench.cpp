#include <benchmark/benchmark.h>

#include "engine/render/DrawSystem.h"
#include "engine/render/SpriteRenderer.h"

using namespace Quorvel;

namespace {

// As many corners as a text of ten letters with outlines.
class Letters : public Drawable {
  COMPONENT_BODY(Letters)
 public:
  TextureRef Sheet;
  void Draw(DrawList& list) override {
    const glm::vec3 place = Object().Position();
    const std::uint32_t outline = GlyphEffect(0.3f), fill = GlyphEffect();
    for (int i = 0; i < 20; ++i) {
      const float x = place.x + static_cast<float>(i % 10) * 0.1f;
      const std::uint32_t effect = i < 10 ? outline : fill;
      list.Quad(Sheet, {DrawVertex{{x, place.y, 0}, {0, 1}, 0xff000000, effect},
                        DrawVertex{{x, place.y + 0.1f, 0}, {0, 0}, 0xff000000, effect},
                        DrawVertex{{x + 0.1f, place.y + 0.1f, 0}, {1, 0}, 0xff000000, effect},
                        DrawVertex{{x + 0.1f, place.y, 0}, {1, 1}, 0xff000000, effect}});
    }
  }
};

struct Scene {
  Engine World;
  std::vector<SceneObject*> Sprites;

  explicit Scene(bool differentDepths) {
    World.CreateObject("camera").Add<Camera>();
    const SpriteRef sprites[] = {MakeSprite("a", Picture(8, 8)), MakeSprite("b", Picture(8, 8))};
    const auto sheet = std::make_shared<Texture>("letters", Texture::Format::Distance, 64, 64);
    for (int i = 0; i < 2000; ++i) {
      SceneObject& object = World.CreateObject("sprite");
      object.SetLocalPosition({0, 0, differentDepths ? static_cast<float>(i * 7919 % 2000) : 0});
      object.Add<SpriteRenderer>().SetSprite(sprites[i % 2]);
      Sprites.push_back(&object);
    }
    for (int i = 0; i < 200; ++i) World.CreateObject("text").Add<Letters>().Sheet = sheet;
    World.System<DrawSystem>();
    World.Step(0);
  }
  void Move() {
    static float time = 0;
    time += 0.01f;
    for (SceneObject* object : Sprites) object->SetLocalPosition({time, time, object->LocalPosition().z});
  }
};

void MoveAndDraw2000SpritesAnd200Texts(benchmark::State& state) {
  Scene scene(state.range(0) != 0);
  for (auto _ : state) {
    scene.Move();
    scene.World.Step(1.0 / 60);
  }
  state.counters["calls"] = static_cast<double>(scene.World.System<DrawSystem>().List().Calls().size());
}
BENCHMARK(MoveAndDraw2000SpritesAnd200Texts)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void OneOfThemComesAndGoes(benchmark::State& state) {
  Scene scene(false);
  for (auto _ : state) {
    scene.Sprites.front()->SetActive(!scene.Sprites.front()->ActiveSelf());
    scene.World.Step(1.0 / 60);
  }
}
BENCHMARK(OneOfThemComesAndGoes)->Unit(benchmark::kMicrosecond);

void StepWithoutChange(benchmark::State& state) {
  Scene scene(false);
  for (auto _ : state) scene.World.Step(1.0 / 60);
}
BENCHMARK(StepWithoutChange)->Unit(benchmark::kMicrosecond);

}  // namespace

COMPONENT(Letters, Drawable)
