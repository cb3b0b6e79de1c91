#pragma once

#include "engine/animation/Animator.h"
#include "meta/offers/OfferGroup.h"

namespace Quorvel {

// A step of the winding path.
class SnakeLadderOfferGroup : public OfferGroup {
  COMPONENT_BODY(SnakeLadderOfferGroup)
 public:
  static constexpr const char* CompleteTrigger = "Complete";  // its lock opens and falls

  CommandDelegate Complete();  // sold out: it gets its tick and goes
  CommandDelegate Move(const glm::vec2& finalPosition, bool unLock);
  CommandDelegate MoveToFront(const glm::vec2& finalPosition);  // one that was hidden grows there
  void AfterUnlock();  // called by its clip: it looks open, until it is filled again and can be bought

 private:
  void UpdateStockView(const OfferData& data) override;
  void UpdateAddressableAssets(const OfferAddressable& skin) override;
  void ShowLight(bool isUnlocked);
  void SetBuyButtonSprite(bool isUnlocked);

  const OfferAddressable* skin_ = nullptr;  // the popup's
  Handle<Animator> animator_;
  Handle<SceneObject> lockGO_, checkMark_;
  Handle<UiImage> panelBackground_, stockPanelImage_, lockTop_, lockBottom_, checkMarkImage_;
};

}  // namespace Quorvel
