#pragma once

#include "engine/text/Label.h"
#include "view/ChildCardView.h"

namespace Quorvel::View {

struct DestroyerCardViewContent : ChildCardViewContent {
  int destroyerAmount = 0;
};

// How many cards a card takes along.
class DestroyerCardView : public ChildCardView<DestroyerCardViewContent> {
  COMPONENT_BODY(DestroyerCardView)
 public:
  void SetAlpha(float) override {}
  void ChangeRenderMode(CardViewRenderMode renderMode) override {
    ShowEditorContent(renderMode == CardViewRenderMode::Front);
    if (renderMode == CardViewRenderMode::Front) SetYRotation();  // cards that never turn, too
  }
  void UpdateContent(const DestroyerCardViewContent& content) override;
  void SetYRotation();  // readable on a card that shows its front
  void ShowEditorContent(bool isShown);

 private:
  Handle<Label> removeAmount_;
  Handle<SceneObject> contentGO_;
};

}  // namespace Quorvel::View
