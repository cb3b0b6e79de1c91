#pragma once

#include "engine/animation/Animator.h"
#include "view/CardViewParts.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct IceCardViewContent : ChildCardViewContent {
  int iceLevel = 0;  // 1 is ice, 2 has snow on it
  bool viewEnabled = false;
};

// Ice over a card. It shows on the front only, and freezes anew whenever the card turns up.
class IceCardView : public ChildCardView<IceCardViewContent>, public IDimmable {
  COMPONENT_BODY(IceCardView)
 public:
  void SetAlpha(float alpha) override;
  void ChangeRenderMode(CardViewRenderMode renderMode) override;
  void UpdateContent(const IceCardViewContent& content) override;
  void SetDimming(float alpha) override;

  void SetSmallIce(bool immediate);
  void SetBigIce(bool immediate);
  void BreakSnow();  // from level 2 to 1
  void BreakIce();
  void TriggerIcing(bool immediate);  // freezes to the level of the content

 private:
  void Refresh();
  void Freeze(const std::string& state, const std::string& trigger, bool immediate);

  SpriteRendererRef iceRenderer_;
  std::vector<SpriteRendererRef> snow_;
  Handle<Animator> iceAnimator_;
  CardViewRenderMode renderMode_ = CardViewRenderMode::Back;
  int iceLevel_ = 0;
  bool viewEnabled_ = false;
};

}  // namespace Quorvel::View
