#pragma once

#include "view/children/CardMotion.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct StockModifierCardViewContent : ChildCardViewContent {
  SpriteRef frontSprite, backSprite;
  int modifierCount = 0;  // 1 to 5 cards for the stock
};

// The face of a card that brings new cards, and the cards that fly out of it.
class StockModifierCardView : public PictureCardView<StockModifierCardViewContent> {
  COMPONENT_BODY(StockModifierCardView)
 public:
  bool IsFace() const override { return true; }
  void UpdateContent(const StockModifierCardViewContent& content) override;

  Routine ShowNewCards(NextCard showNextCard);
  std::string GetCardsTrigger() const;  // "" outside 1 to 5

 protected:
  void OnWake() override;

 private:
  SpriteRendererRef Picture() const override { return stockModifierRenderer_; }

  SpriteRendererRef stockModifierRenderer_;
  std::vector<SpriteRendererRef> backRenderers_;
  Handle<Animator> newCardsAnimator_;
  std::vector<Handle<Animator>> animatedCards_;
  int modificationCount_ = 0;
};

}  // namespace Quorvel::View
