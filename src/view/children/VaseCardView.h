#pragma once

#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "engine/render/SortingGroup.h"
#include "engine/text/Label.h"
#include "view/ChildCardView.h"
#include "view/children/ColorThemes.h"

namespace Quorvel::View {

struct VaseCardViewContent : ChildCardViewContent {
  SeedColors color = SeedColors::Blue;
  int capacity = 1;  // up to 5 flowers
  int filled = 0;
};

struct VaseTheme : ColorTheme {
  std::string counterMaterial;  // the counter's text style
  SpriteRef flowerSprite, vaseSpriteFront, vaseSpriteBack;
};

// A vase that collects the flowers of its colour.
class VaseCardView : public ChildCardView<VaseCardViewContent> {
  COMPONENT_BODY(VaseCardView)
 public:
  void SetAlpha(float alpha) override { SetAlphaBelow(vaseAnimator_, alpha); }
  void ChangeRenderMode(CardViewRenderMode renderMode) override;
  void UpdateContent(const VaseCardViewContent& content) override;

  bool HasSeeds() const { return currentlyFilled_ > 0; }
  // Hands out the next flower's place, counted from 0. It shows when the flower has arrived: the caller then
  // calls UpdateFilledState.
  int Fill() { return currentlyFilled_++; }
  // After an undo. A vase that had left the board is new and may know already.
  void ReverseFill(int flowersLeft);
  void UpdateFilledState();
  // Needs the card to be on top. The last burst stays behind below `anchor` and ends by itself.
  CommandDelegate Complete(Handle<SceneObject> anchor);

 protected:
  void OnWake() override;
  void OnEnabled() override { UpdateFilledState(); }  // its animator begins anew

 private:
  Handle<Label> fillText_;
  Handle<SortingGroup> sortingGroup_;
  std::vector<VaseTheme> colors_;
  SpriteRendererRef vaseFront_, vaseBack_;
  std::vector<SpriteRendererRef> flowers_;
  Handle<Animator> vaseAnimator_;
  Handle<SceneObject> FinalParticlesBurst_;
  int currentlyFilled_ = 0, lastFilled_ = 0, total_ = 0;
  std::string shownFill_ = "Idle";  // the trigger
};

}  // namespace Quorvel::View
