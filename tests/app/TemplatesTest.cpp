#include <gtest/gtest.h>

#include "base/Files.h"
#include "base/Log.h"
#include "core/Logger.h"
#include "engine/template/Template.h"
#include "framework/config/BuiltInTexts.h"
#include "tests/kit/PackedFolder.h"

using namespace Quorvel;

// Whatever a template binds, a clip moves or a first frame does must work without a word in the log.
TEST(Templates, AllCanBeMadeAndWakeWithoutErrors) {
  Logger::Start();
  Files::SetPersistentFolder(std::filesystem::path(testing::TempDir()) /
                             fmt::format("templates-{}", ::getpid()));
  const BuiltInTexts texts(PackedFolder);
  Engine engine({.Assets = "assets", .Packed = PackedFolder});
  std::string place;
  const Subscription listener = Log::Listen([&](const LogLine& line) {
    if (line.Channel != LogChannel::Message) ADD_FAILURE() << place << ": " << line.Text;
  });
  auto& templates = engine.System<TemplateSystem>();
  for (const auto& file : std::filesystem::directory_iterator("assets/data")) {
    place = file.path().stem().string();
    EXPECT_TRUE(templates.LoadData(place)) << place;
  }
  const std::vector<std::string> paths = templates.AllPaths();
  EXPECT_GT(paths.size(), 30u);
  for (const std::string& path : paths) {
    if (path.starts_with("frames/")) continue;  // they need the methods of the popups that use them
    place = path;
    const TemplateRef made = templates.Load(path);
    if (!made) {
      ADD_FAILURE() << path << " cannot be loaded";
      continue;
    }
    SceneObject& object = made->Instantiate();
    object.Walk([](SceneObject& part) { part.SetActive(true); });  // what sleeps at first, too
    for (int frame = 0; frame < 3; ++frame) engine.Step(1.0 / 60);
    object.Destroy();
    engine.Step(1.0 / 60);
  }
}
