#pragma once

#include "engine/animation/Animator.h"
#include "view/CardViewParts.h"
#include "view/children/FaceParts.h"

namespace Quorvel {
class LockConstraint;
}

namespace Quorvel::View {

struct HiddenCardViewContent : ChildCardViewContent {
  // How the card lies; the cloth always hangs down.
  enum class Orientation { Vertical, Diagonal, Horizontal };
  bool viewEnabled = false;
  SpriteRef hiddenCardSprite;
  std::optional<std::pair<Orientation, SpriteRef>> suitFilter;  // the mark on the cloth
  std::optional<Orientation> gate;                              // a gate waits behind it, no ordinary card
};

// A curtain before a card. It unrolls when the card turns up and is torn when a card that fits is played.
class HiddenCardView : public ChildCardView<HiddenCardViewContent>, public IDimmable {
  COMPONENT_BODY(HiddenCardView)
 public:
  using Orientation = HiddenCardViewContent::Orientation;

  void SetAlpha(float alpha) override;
  void ChangeRenderMode(CardViewRenderMode renderMode) override;
  void UpdateContent(const HiddenCardViewContent& content) override;
  void SetDimming(float alpha) override;

  // Degrees, within 22.5 of one of the angles; 360 is far from 0.
  static bool IsCloseAngleTo(float rotationZ, std::initializer_list<float> angles);
  // Hangs the curtain from the edge of the card that is up in the picture.
  void SetupRotation(float rotationZ, Orientation orientation);
  void TriggerRollOut(float startDelay);
  // Call it after the constraint took the card that was played.
  void SplitCurtain(const LockConstraint& lockConstraint);
  static std::string GetSplitTrigger(const LockConstraint& lockConstraint);  // "" for none
  // The last layer is gone: what waits below may start.
  bool IsRemoved() const { return isRemoved_; }

 protected:
  void OnWake() override;
  void OnDisabled() override;

 private:
  void Refresh();
  void PlaceVanish();
  void EndSplit();

  SpriteRendererRef hiddenCardRenderer_;
  SpriteRendererRef verticalSuitRenderer_, diagonalSuitRenderer_, horizontalSuitRenderer_;
  SpriteRendererRef gateRenderer_;  // at the hem
  Handle<Animator> vanishRenderer_;
  glm::vec3 restScale_{1};  // of the cloth when it hangs still
  RoutineHandle rollOut_, vanish_;
  CardViewRenderMode renderMode_ = CardViewRenderMode::Back;
  Orientation orientation_ = Orientation::Vertical;
  bool viewEnabled_ = false, isSplit_ = false, isRemoved_ = false;
  bool isVanishing_ = false;
};

}  // namespace Quorvel::View
