#pragma once

#include "engine/text/Label.h"
#include "view/CardView.h"

namespace Quorvel::View {

struct CardDeckViewContent : ChildCardViewContent {};

// A pile on the board that deals one card after the other. It takes the taps in place of its card.
class CardDeckView : public ChildCardView<CardDeckViewContent>, public IHighlightable {
  COMPONENT_BODY(CardDeckView)
 public:
  void SetAlpha(float) override {}
  void ChangeRenderMode(CardViewRenderMode) override {}
  void UpdateContent(const CardDeckViewContent&) override {}

  void SetCounterText(int count);
  void SetCardColliderData(CardView& card);
  CommandDelegate ShowCardRemovedFromBoard(CardView& card);
  CommandDelegate ReverseShowCardRemovedFromBoard(CardView& card);
  Handle<Highlightable> GetHighlightable() const override { return highlightable_; }

 protected:
  void OnWake() override;

 private:
  Handle<TapArea> customCollider_;
  Handle<SceneObject> cardCountIndicator_;
  Handle<Label> cardCounterText_;
  Handle<HighlightableSpriteRenderer> highlightable_;
};

}  // namespace Quorvel::View
