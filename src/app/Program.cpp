#include "app/Program.h"

#include "base/Files.h"
#include "core/Logger.h"
#include "engine/audio/SoundSystem.h"
#include "engine/input/InputSystem.h"
#include "engine/platform/Device.h"
#include "engine/platform/Memory.h"
#include "engine/render/DrawSystem.h"
#include "engine/render/GlBackEnd.h"
#include "engine/template/Template.h"
#include "engine/ui/Canvas.h"
#include "presentation/audio/AudioController.h"

namespace Quorvel {
namespace {

constexpr double frame = 1.0 / 60;

std::filesystem::path Folder(const char* variable, const char* usual) {
  const char* value = std::getenv(variable);
  return value ? value : usual;
}

}  // namespace

EngineOptions AssetFolders() {
  return {.Assets = Folder("GAME_ASSETS", GAME_ASSETS_FOLDER),
          .Packed = Folder("GAME_PACKED", GAME_PACKED_FOLDER)};
}

void MakeCamera(Engine& engine) {
  SceneObject& eye = engine.CreateObject("Camera");
  eye.SetLocalPosition({0, 0, -100});
  Camera& camera = eye.Add<Camera>();
  camera.SetBackground(Color::From("dusk"));
  camera.SetLayers({"Default", "Mirrored"});  // others have cameras of their own
  eye.Add<CanvasCamera>();
}

Program::Program() : engine_(AssetFolders()) {}
Program::~Program() = default;

std::expected<std::unique_ptr<Program>, std::string> Program::Start(const ProgramOptions& options) {
  ReturnLargeBlocksAtOnce();
  std::unique_ptr<Program> program(new Program());
  auto window = Window::Open("Dusk Garden Solitaire", options.Size);
  if (!window) return std::unexpected(window.error());
  program->window_ = std::move(*window);
  Engine& engine = program->engine_;
  ConnectToSystem(engine.System<Device>(), "dusk-garden");
  Files::SetPersistentFolder(engine.System<Device>().DataFolder());
  Logger::Start();
  DrawSystem& drawing = engine.System<DrawSystem>();
  std::function<void()> show;
  if (program->window_->HasDisplay()) show = [view = program->window_.get()] { view->Show(); };
  drawing.SetBackEnd(std::make_unique<GlBackEnd>(std::move(show)));
  drawing.SetViewSize(program->window_->PixelSize());
  program->hasSound_ = options.HasSound;
  if (!options.HasSound) AudioController::Instance();
  MakeCamera(engine);
  return program;
}

SceneObject* Program::OpenScene(const std::string& name) {
  if (screen_) screen_->Destroy();
  SceneObject& scene = engine_.LoadScene(name);
  engine_.SetActiveScene(name);
  return Instantiate("scenes/" + name, &scene);
}

SceneObject* Program::Open(const std::string& screenTemplate) {
  if (screen_) screen_->Destroy();
  screen_ = Instantiate(screenTemplate);
  // Popups and pieces of screens need a canvas, and something behind them.
  if (screen_ && UiRect::Of(*screen_) && !screen_->Get<Canvas>()) {
    const Handle<SceneObject> piece = screen_;
    screen_ = Instantiate("frames/backdrop");
    if (screen_) piece->SetParent(screen_.Get(), false);
  }
  return screen_.Get();
}

void Program::Run() {
  engine_.Step(0);  // the first picture doesn't wait for the speakers
  if (hasSound_) {
    engine_.System<SoundSystem>().OpenSpeakers();
    AudioController::Instance();
  }
  GameLoop loop(engine_, *window_);
  loop.OnResized = [this](glm::ivec2 size) { engine_.System<DrawSystem>().SetViewSize(size); };
  loop.OnInput = [this](const InputEvent& event) { engine_.System<InputSystem>().Push(event); };
  loop.Run();
}

void Program::Advance(double seconds) {
  for (double time = 0; time < seconds && !engine_.IsQuitting(); time += frame) engine_.Step(frame);
}

void Program::Resize(glm::ivec2 size) { engine_.System<DrawSystem>().SetViewSize(size); }

std::expected<void, std::string> Program::SavePicture(const std::filesystem::path& file) {
  const auto picture = engine_.System<DrawSystem>().TakePicture();
  if (!picture) return std::unexpected(picture.error());
  return picture->WritePng(file);
}

}  // namespace Quorvel
