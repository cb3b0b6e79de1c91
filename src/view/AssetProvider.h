#pragma once

#include "engine/template/Template.h"

namespace Quorvel {
class Card;
}

namespace Quorvel::View {

class CardView;

// The templates and pictures of cards. Dresses a card view for its card.
class AssetProvider : public DataAsset {
  COMPONENT_BODY(AssetProvider)
 public:
  const TemplateRef& CardBlueprint() const { return cardBlueprint_; }
  void SetCardData(CardView& card, const Card& cardData, bool fromReassign) const;
  void Check() const;

 private:
  TemplateRef cardBlueprint_;
};

}  // namespace Quorvel::View
