#pragma once

#include "engine/animation/Animator.h"
#include "engine/render/SortingGroup.h"
#include "model/cards/ValueCardData.h"
#include "view/CardViewParts.h"
#include "view/ChildCardView.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

class AssetProvider;
class CardView;

// What is absent keeps the value from before, so that a record may tell a single change.
struct UpDownCardViewContent : ChildCardViewContent {
  enum class ValueChangeType { None, Up, Down };

  SpriteRef frontSprite, suitSprite, numberSmall, numberBig, numberBigAlternate, upDownCardSprite;
  ValueChangeType valueChangeType = ValueChangeType::None;
  std::optional<glm::vec3> scaleFactor;  // added to the big number's own scale: a 10 is wide
  std::optional<int> iceLevel;
  std::optional<bool> isFrontSideAlways;
  std::optional<bool> hasUncompleteConstraint;
};

// The face of a card whose number goes up or down with every play. It moves only while it can change: without
// ice and without a constraint. On the waste it looks like an ordinary card.
class UpDownCardView : public ChildCardView<UpDownCardViewContent>,
                       public ICardViewHolderStatChange,
                       public IOneSidedCardRendererChange {
  COMPONENT_BODY(UpDownCardView)
 public:
  using ValueChangeType = UpDownCardViewContent::ValueChangeType;

  void SetAlpha(float alpha) override;
  void ChangeRenderMode(CardViewRenderMode renderMode) override;
  void UpdateContent(const UpDownCardViewContent& content) override;
  void OnCardViewHolderStatChanged(CardViewHolderStat stat) override;
  void OneSidedCardRendererChange(CardViewRenderMode renderMode) override { SetAnimation(renderMode); }

  void SetAnimation(CardViewRenderMode renderMode);
  void EnableStopAnimation();
  void EnableIdleAnimation();
  void EnableValueChangeAnimation();
  void EnableWasteVisibility(bool visibility);
  // The new number appears while the card is on its edge; without an animation at once.
  Routine Animate(std::shared_ptr<const AssetProvider> assetProvider, Handle<CardView> card,
                  ValueCardData newValue, bool hasAnyColourMatchRestriction, bool skipAnim);

 protected:
  void OnWake() override;

 private:
  void Prepare();
  void Trigger(const std::string& name);

  SpriteRendererRef frontRenderer_, suitRenderer_, smallNumberText_, bigNumberText_, bigNumberAlternateText_,
      upDownCardRenderer_, upDownCardValueChangeRenderer_;
  Handle<SortingGroup> sortingGroup_;
  Handle<Animator> cardAnimator_;

  ValueChangeType valueChangeType_ = ValueChangeType::None;
  std::optional<glm::vec3> defaultScale_;  // of the big number, as the template has it
  glm::vec3 scaleFactor_{0};
  int iceLevel_ = 0;
  bool hasUncompleteConstraint_ = false;
  bool isChangable_ = false;
  std::optional<bool> isFrontSideAlways_;
};

}  // namespace Quorvel::View
