#pragma once

#include <filesystem>
#include <string>

#include "base/Event.h"
#include "engine/scene/SceneObject.h"

namespace Quorvel {

// Where a system works within a frame. Start steps, component calls and routines stand between Physics and
// Animation.
enum class Phase { Input, Physics, Animation, Particles, Layout, Sound, Draw };

// A part of the engine that serves many components: the animators, the draw list, the sound. Made at first
// use by Engine::System<S>(); S has `static constexpr Phase RunsIn` and a constructor that takes the Engine.
class EngineSystem {
 public:
  virtual ~EngineSystem() = default;
  virtual void Step(double deltaTime) { static_cast<void>(deltaTime); }
};

struct EngineOptions {
  std::filesystem::path Assets = "assets";  // texts that people edit: templates, clips, styles
  std::filesystem::path Packed;             // what the build made of them: atlases, fonts, sounds
};

// One world of scene objects and the loop that moves it. Time comes in from outside: tests step it by hand.
//
// A step does, in this order: input, start steps, physics, component frames, routines, animators, particles,
// start steps of what was made in this step, destroyed objects, layout, sound.
class Engine {
 public:
  explicit Engine(EngineOptions options = {});
  ~Engine();
  Engine(const Engine&) = delete;

  // The engine that data fields (sprites, sounds, templates) are looked up in while documents are read: the
  // one made last of those that live. There is one outside of tests.
  static Engine& Current();
  static bool Exists();

  void Step(double deltaTime);
  // True when anything visible may have changed since the last call: otherwise the last picture still holds.
  bool TakeChanged() { return std::exchange(changed_, false); }
  bool HasChanged() const { return changed_; }
  void MarkChanged() { changed_ = true; }
  // Grows whenever an object or component comes, goes, is switched or takes another place in the hierarchy.
  std::uint32_t StructureVersion() const { return structureVersion_; }
  void MarkStructureChanged() {
    changed_ = true;
    ++structureVersion_;
  }

  static constexpr double PhysicsStep = 0.02;
  // Scaled time never jumps further than this in a frame: after a long load, fades are still seen. Unscaled
  // time does.
  double LongestStep = 1.0 / 3;
  double DeltaTime() const { return deltaTime_; }  // seconds of this frame, times TimeScale
  double UnscaledDeltaTime() const { return unscaledDeltaTime_; }
  double Time() const { return time_; }  // since the start, scaled
  double UnscaledTime() const { return unscaledTime_; }
  double TimeScale() const { return timeScale_; }
  void SetTimeScale(double scale) { timeScale_ = std::max(0.0, scale); }
  std::int64_t FrameCount() const { return frameCount_; }
  bool IsQuitting() const { return isQuitting_; }

  const EngineOptions& Options() const { return options_; }

  // The template that is being made right now, for messages about what it names: " (template x)" or "".
  std::string Making;

  template <class S>
  S& System() {
    std::unique_ptr<EngineSystem>& place = SystemPlace(typeid(S));
    if (!place) {
      auto made = std::make_unique<S>(*this);
      EngineSystem* system = made.get();
      SystemPlace(typeid(S)) = std::move(made);  // its constructor may have made others
      EnterSystem(*system, S::RunsIn);
    }
    return static_cast<S&>(*SystemPlace(typeid(S)));
  }

  // --- scenes: objects without a parent lie in the active one ---
  SceneObject& LoadScene(std::string name);  // empty, beside the others
  void SetActiveScene(std::string_view name);
  const std::string& ActiveScene() const { return activeScene_->Name(); }
  void UnloadScene(std::string_view name);
  SceneObject* FindScene(std::string_view name) const;
  void KeepAcrossScenes(SceneObject& object) { object.SetParent(persistentScene_); }
  Event<std::string, std::string> OnActiveSceneChanged;  // old name, new name

  SceneObject& CreateObject(std::string name, SceneObject* parent = nullptr);
  // The first live component of a class, in scene order; inactive objects count only on request.
  template <class T>
  T* FindFirst(bool inactiveToo = false) const {
    for (const auto& scene : scenes_) {
      if (T* found = scene->GetBelow<T>(inactiveToo)) return found;
    }
    return nullptr;
  }
  const std::vector<std::unique_ptr<SceneObject>>& Scenes() const { return scenes_; }

  // Reports from the platform, passed on to every component that listens.
  void ReportFocus(bool hasFocus);
  bool HasFocus() const { return hasFocus_; }
  void ReportPause(bool isPaused);
  void Quit();  // reports first that the focus is lost, if the game has it: then services still answer

 private:
  friend class SceneObject;
  friend class Component;

  std::unique_ptr<EngineSystem>& SystemPlace(const std::type_info& type);
  void EnterSystem(EngineSystem& system, Phase phase);
  void StepSystems(Phase phase, double deltaTime);
  void SwitchOn(Component& component);
  void SwitchOff(Component& component);
  void RunStartSteps();
  void RunRoutines();
  void CallEach(std::uint32_t hook, const std::function<void(Component&)>& call);
  void CallEach(std::vector<Handle<Component>>& components, std::string_view place,
                void (Component::*call)());
  void EndRoutines(Component& component);
  void DestroyPending();
  void DestroyTree(SceneObject& object);

  EngineOptions options_;
  std::vector<std::pair<const char*, std::unique_ptr<EngineSystem>>> systems_;  // by the type's own name text
  std::vector<std::pair<Phase, EngineSystem*>> systemOrder_;
  std::vector<std::unique_ptr<SceneObject>> scenes_;
  std::vector<std::unique_ptr<SceneObject>> pendingDestroy_;
  std::vector<Handle<Component>> pendingComponents_;
  SceneObject* activeScene_ = nullptr;
  SceneObject* persistentScene_ = nullptr;

  std::vector<Handle<Component>> toStart_;
  std::vector<Handle<Component>> frameCalls_;  // those that override OnFrame and are on
  std::vector<Handle<Component>> physicsCalls_;
  std::vector<std::shared_ptr<RoutineHandle::Running>> routines_;

  double deltaTime_ = 0, unscaledDeltaTime_ = 0, time_ = 0, unscaledTime_ = 0, timeScale_ = 1,
         physicsTime_ = 0;
  std::int64_t frameCount_ = 0;
  bool changed_ = true;
  std::uint32_t structureVersion_ = 1;
  bool hasFocus_ = true;  // as a program has it when it starts
  bool isQuitting_ = false;
};

}  // namespace Quorvel
