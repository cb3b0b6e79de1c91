#pragma once

#include "engine/render/Sprite.h"
#include "engine/scene/Component.h"
#include "meta/events/theme/Theme.h"

namespace Quorvel {

// A place that the season decorates: the image or sprite beside it shows the theme's picture, else its own,
// and is off without either.
class ThemeDecoration : public Component {
  COMPONENT_BODY(ThemeDecoration)
 public:
  bool Loaded() const { return loaded_; }  // it shows the theme's
  void SetDefault() { SetTargetSprite(defaultSprite_, false); }

 protected:
  void OnWake() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void SetTargetSprite(const SpriteRef& sprite, bool isDecoration);
  void ReloadSprite();
  void FadeIn();

  ThemeDecorationType type_{};
  SpriteRef defaultSprite_;
  bool releaseOnDisable_ = false;
  bool usePlayerPrefs_ = false;                          // on the title, where nothing but files is there
  std::vector<Handle<SceneObject>> nonSeasonalObjects_;  // give way to the theme's picture
  bool loaded_ = false;
  Subscription themeChanged_, clearType_, catalogUpdated_;
};

}  // namespace Quorvel
