#pragma once

#include "engine/Engine.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// An engine with a camera and a canvas that fill a window of the reference size: one UI unit is one pixel.
struct UiScene {
  UiScene() {
    SceneObject& eye = World.CreateObject("camera");
    eye.SetLocalPosition({0, 0, -10});
    eye.Add<Camera>();
    eye.Add<CanvasCamera>();
    Screen.Add<UiRect>();
    Screen.Add<Canvas>();
    Screen.Add<CanvasScaler>();
    World.Step(1.0 / 60);
  }
  // A coloured box around a point that counts from the parent's middle, x right and y up.
  SceneObject& Box(std::string name, glm::vec2 middle, glm::vec2 size, SceneObject* parent = nullptr) {
    SceneObject& object = World.CreateObject(std::move(name), parent ? parent : &Screen);
    UiRect& rect = object.Add<UiRect>();
    rect.SetAnchoredPosition(middle);
    rect.SetSize(size);
    object.Add<UiImage>();
    return object;
  }
  void StepFrames(int frames) {
    for (int i = 0; i < frames; ++i) World.Step(1.0 / 60);
  }

  Engine World;
  SceneObject& Screen = World.CreateObject("canvas");
};

}  // namespace Quorvel
