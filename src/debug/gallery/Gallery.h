#pragma once

#include "commands/time/AnimationSkip.h"
#include "commands/time/TimeSkipManager.h"
#include "core/services/PlayerFacts.h"
#include "core/services/SkipSettings.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/text/Label.h"
#include "engine/ui/ScrollArea.h"
#include "engine/ui/UiControl.h"
#include "engine/ui/UiImage.h"
#include "presentation/popups/PopupBase.h"

// Everything that the engine can show, in motion: to judge it at a glance, and for the tests to picture.
namespace Quorvel {

class Gallery : public Component {
  COMPONENT_BODY(Gallery)
 public:
  void OnTabChanged(bool isOn);
  void ShowPage(std::size_t index);

 private:
  std::vector<Handle<UiToggle>> tabs_;
  std::vector<Handle<SceneObject>> pages_;
};

// Every text style by its own name, on the grounds that it can be read on.
class StyleSamples : public ScrollArea {
  COMPONENT_BODY(StyleSamples)
 protected:
  void OnWake() override;
};

class PictureSamples : public Component {
  COMPONENT_BODY(PictureSamples)
 protected:
  void OnWake() override;

 private:
  Handle<SceneObject> content_;
};

class ControlSamples : public Component {
  COMPONENT_BODY(ControlSamples)
 public:
  void OnCounted();
  void OnPopup();

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  Handle<Label> count_;
  Handle<UiImage> fill_, dial_;
  Handle<ScrollArea> row_;
  int taps_ = 0;
};

// Things of the world in cells beside each other.
class StageSamples : public Component {
  COMPONENT_BODY(StageSamples)
 protected:
  struct Cell {
    std::string Template;
    Handle<SceneObject> Place;
    Handle<Label> Caption;
  };
  void AddCell(const std::string& path);
  SceneObject& Show(const Cell& cell, float scale) const;
  std::vector<Cell> cells_;

 private:
  Handle<SceneObject> content_;
};

// The particle effects, each started anew when it has ended.
class EffectSamples : public StageSamples {
  COMPONENT_BODY(EffectSamples)
 protected:
  void OnWake() override;
  void OnEnabled() override;

 private:
  Routine Repeat(Cell cell);
};

// Everything that has clips, playing one after the other.
class ClipSamples : public StageSamples {
  COMPONENT_BODY(ClipSamples)
 protected:
  void OnWake() override;
  void OnEnabled() override;

 private:
  Routine PlayAll(Cell cell);
};

// Cards of the world under a canvas, and the eases side by side.
class MotionSamples : public Component {
  COMPONENT_BODY(MotionSamples)
 public:
  void Collect(SceneObject& card);

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Routine Deal();
  Routine Race(Handle<SceneObject> dot, int curve);
  void AddCurves();

  Handle<UiRect> board_, counter_, curves_;
  Handle<Label> amount_;
  Handle<SceneObject> table_;  // where the cards lie, in the world
  int collected_ = 0;
};

class SampleCard : public Component, public PointerDownHandler {
  COMPONENT_BODY(SampleCard)
 public:
  void OnPointerDown(const PointerEvent& event) override;
  void SetFace(const std::string& rank, const std::string& suit, bool isRed);
  CommandDelegate Turn(bool toFront);  // shows the other side half way
  Event<> Pressed;

 private:
  Handle<SceneObject> back_, front_;
  Handle<Label> rank_;
  Handle<SpriteRenderer> suit_;
};

// Clocks that tick together, their reflection, and a walk that the player may speed up or skip.
class TimeSamples : public Component, public ISkipSettings, public IPlayerFacts {
  COMPONENT_BODY(TimeSamples)
 public:
  std::optional<float> SkipSpeed(SkipType) const override { return 3.0f; }
  std::optional<int> AnimationSkipMinLevel() const override { return 0; }
  int LevelIndex() const override { return 0; }

 protected:
  void OnWake() override;
  void OnEnabled() override;
  void OnFrame() override;
  void OnDisabled() override;

 private:
  Routine Walk();

  Handle<SceneObject> clocks_;
  Handle<UiRawImage> pond_;
  Handle<UiImage> path_;
  Handle<Label> caption_;
  Handle<TimeSkipManager> timeSkip_;
  Handle<AnimationSkip> animationSkip_;
  std::optional<Service<ISkipSettings>> settings_;
  std::optional<Service<IPlayerFacts>> facts_;
  bool isSkipped_ = false;
};

// The whole class of a popup that only says something: its template is gallery/GalleryPopup.
class GalleryPopup : public PopupBase {
  COMPONENT_BODY(GalleryPopup)
};

}  // namespace Quorvel
