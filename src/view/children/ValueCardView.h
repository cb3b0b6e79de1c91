#pragma once

#include "view/ChildCardView.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct ValueCardViewContent : ChildCardViewContent {
  SpriteRef frontSprite, suitSprite, numberSmall, numberBig;
  bool isSuitOnly = false;  // the suit's picture is the whole face
};

// The face of an ordinary card.
class ValueCardView : public ChildCardView<ValueCardViewContent> {
  COMPONENT_BODY(ValueCardView)
 public:
  // Lets a copy of a face fade with another renderer, which a clip or command drives.
  class AnimatedAlphaSetter : public Component {
    COMPONENT_BODY(AnimatedAlphaSetter)
   public:
    // Put on `parent`. Of the target only front, suit and numbers stay visible.
    static AnimatedAlphaSetter& Create(SceneObject& parent, Handle<SpriteRenderer> source,
                                       ValueCardView& target);

   protected:
    void OnFrame() override;

   private:
    SpriteRendererRef source_;
    std::vector<SpriteRendererRef> targets_;
  };

  void SetAlpha(float alpha) override;
  void ChangeRenderMode(CardViewRenderMode renderMode) override;
  bool IsFace() const override { return true; }
  void UpdateContent(const ValueCardViewContent& content) override;

 private:
  SpriteRendererRef frontRenderer_, suitRenderer_, smallNumberText_, bigNumberText_;
};

}  // namespace Quorvel::View
