/*
 * Times how long reading a catalogue keeps the main thread busy. MakeCatalogue builds the text,
 * which is stored in a folder under a name made from its own hash, with newest.json pointing at
 * it. Each round starts a new Engine and calls Step until the reading is done; the argument
 * chooses whether the served catalogue is connected.
 */
#include <benchmark/benchmark.h>

#include "base/Clock.h"
#include "base/Crypto.h"
#include "base/Files.h"
#include "engine/assets/AddressSystem.h"

using namespace Quorvel;

namespace {

// Takes every request and never answers, so what is read of the served catalogue has to come from
// the folder.
class NoWeb : public IWeb {
 public:
  std::uint64_t Send(WebRequest, std::function<void(WebAnswer)>) override { return 1; }
  void Abort(std::uint64_t) override {}
  void Frame() override {}
};

// A server's catalogue of 1,000 pictures, 50 skins of 20, with 1,020 addresses.
std::string MakeCatalogue() {
  std::string assets, pages, pictures;
  for (int skin = 0; skin < 50; ++skin) {
    pages += fmt::format(R"({{"file":"{:032x}.z","width":2048,"height":2048,"size":900000}},)", skin);
    // 20 addresses for whole skins join the 50 x 20 pictures, which makes the 1,020.
    if (skin < 20)
      assets += fmt::format(
          R"({{"address":"skins/{0}/all","kind":"Atlas","source":"new/skins/{0}","labels":["skins/{0}"]}},)",
          skin);
    for (int i = 0; i < 20; ++i) {
      assets += fmt::format(
          R"({{"address":"skins/{0}/Picture{1}.png","kind":"Sprite","source":"new/skins/{0}/picture{1}","labels":["skins/{0}"]}},)",
          skin, i);
      pictures += fmt::format(
          R"({{"name":"new/skins/{0}/picture{1}","atlas":{0},"area":[{2},4,90,90],"size":[90,90],"pivot":[0.5,0.5],"border":[0,0,0,0],"pixelsPerUnit":100}},)",
          skin, i, i * 100);
    }
  }
  // Each list ends in a comma, which JSON does not allow before the closing bracket.
  for (std::string* list : {&assets, &pages, &pictures}) list->pop_back();
  return fmt::format(R"({{"assets":[{}],"atlases":[{}],"sprites":[{}]}})", assets, pages, pictures);
}

// What a start costs the main thread, and its longest frame.
void ReadCatalogues(benchmark::State& state) {
  const auto folder = std::filesystem::temp_directory_path() / fmt::format("content-{}", getpid());
  const std::string catalogue = MakeCatalogue(), name = Crypto::Hex(Crypto::Md5(catalogue)) + ".json";
  if (!Files::Write(folder / name, catalogue) ||
      !Files::Write(folder / "newest.json", fmt::format(R"({{"catalogue":"{}"}})", name)))
    return state.SkipWithError("no room");
  NoWeb web;
  double longest = 0;
  for (auto _ : state) {
    Engine engine;
    auto& system = engine.System<AddressSystem>();
    if (state.range(0)) system.Connect(web, "https://files.example", folder, {});
    const AssetOperation reading = system.Initialize();
    double all = 0;
    while (!reading.IsDone()) {
      const auto began = std::chrono::steady_clock::now();
      system.Step(0.01);
      const double frame = std::chrono::duration<double>(std::chrono::steady_clock::now() - began).count();
      // Adds up the steps alone; the sleep between them stays out of the result, which is why the
      // time is set by hand.
      all += frame;
      longest = std::max(longest, frame);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // Looks for the last picture of the list. It was written as Picture19, so the key has to be
    // found whatever its case.
    if (state.range(0) && !system.HasKey("skins/49/picture19.png")) return state.SkipWithError("not read");
    state.SetIterationTime(all);
  }
  state.counters["longest frame, ms"] = longest * 1000;
  std::filesystem::remove_all(folder);
}
BENCHMARK(ReadCatalogues)->ArgName("served")->Arg(0)->Arg(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
