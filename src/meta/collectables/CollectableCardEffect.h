#pragma once

#include "commands/Commands.h"
#include "meta/collectables/CollectableCard.h"
#include "view/AnimationValuesProvider.h"

namespace Quorvel {

// A sticker that flies: out of a pack, out of the book, into the book or a chest. Places are those of its
// parent.
class CollectableCardEffect : public Component {
  COMPONENT_BODY(CollectableCardEffect)
 public:
  // How a flight bends, as shares of its way, counted from its end.
  struct BezierValues {
    float additionalMaxY = 0;  // how far its highest point lies above the beginning
    glm::vec2 firstRelativeCheckpoint{0}, secondRelativeCheckpoint{0};
  };

  void SetData(const CollectablesSetting& album, int set, int card, bool useFront);
  bool IsAbsent() const { return isAbsent_; }

  // Out of the pack; there it turns. New ones do it with more ado.
  Routine PlayShow(glm::vec2 place, float scale, int totalCount, int index);
  // Out of the book with its front up; pale when it was never found.
  Routine PlayReveal(glm::vec2 place, float scale);
  Routine PlayCollect(glm::vec2 target, float durationScale);
  Routine HideAbsentCard();

 private:
  Routine MoveTo(glm::vec2 end, BezierValues curve, bool isFirstPointHigher, float duration);

  Handle<CollectableCard> card_;
  BezierValues showCurve_, collectCurve_;
  std::shared_ptr<const View::AnimationValuesProvider> animProvider_;
  bool isAbsent_ = false, isNew_ = false;
};

}  // namespace Quorvel
