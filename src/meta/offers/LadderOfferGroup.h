#pragma once

#include "commands/CommandQueue.h"
#include "engine/animation/Animator.h"
#include "meta/offers/LadderOfferKey.h"
#include "meta/offers/OfferGroup.h"
#include "view/AssetProvider.h"

namespace Quorvel {

// A step of a ladder, and the way down to the next one with its lock. It shows how things were before a
// purchase until it is filled again: meanwhile it plays what has changed.
//
// A step may wait behind a curtain. Those of the new style hang on chains, and wear their locks themselves.
class LadderOfferGroup : public OfferGroup {
  COMPONENT_BODY(LadderOfferGroup)
 public:
  static constexpr float ArrowExtraHeight = 200;  // of the way to the next step
  static constexpr const char *CompleteTrigger = "Complete", *UncoverTrigger = "Uncover",
                              *UnlockTrigger = "Unlock", *LockShakeTrigger = "LockShake",
                              *UnlockNewTrigger = "UnlockNew", *CompleteNewTrigger = "CompleteNew";
  // The look of a frame. What it lacks is hidden, or taken from the first one.
  struct TierAssets {
    SpriteRef panel, frame, completion, curtain, curtainIconBack, curtainIcon;
  };

  void SetContent(PopupBaseOffer& popup, const OfferData& data, const std::string& bundleId,
                  const OfferAddressable* skin) override;
  CommandDelegate Complete();  // sold out: it gets its seal, and its lock falls
  // The way to it is free. `scrollCommands` bring it into sight meanwhile.
  CommandDelegate Unlock(CommandDelegate scrollCommands);
  void SetPace(float pace) { animator_->SetSpeed(pace); }  // for players in a hurry

 protected:
  void OnWake() override;
  void OnFrame() override;
  BundleStyle StyleOf(const OfferData& data) const override;
  void UpdateBuyButton(const OfferData& data, const SolitaireProduct* product) override;
  void SetBonusTags(const OfferData& data, const std::optional<BenefitLabel>& label) override;
  void UpdateStockView(const OfferData& data) override;

 private:
  void UpdateTierArt();
  void ShowStyle();
  void ShowKeys();
  void Reveal();
  void Play(const char* trigger);
  CommandDelegate End();
  LadderOfferKey* FirstEmptyKey() const;

  Handle<SceneObject> coveredGO_, uncoveredGO_, locksGO_, unlockedPanelGO_, lockNewGO_, arrow_, chainedArrow_;
  Handle<UiRect> nextTierRectTransform_, buyButtonRect_;
  Handle<SceneObject> keysParent_, lockedPriceGO_;
  TemplateRef keyTemplate_, bundleKeyItemTemplate_;
  Handle<Label> tierText_, unlockPanelText_, lockedPriceText_;
  Handle<Animator> animator_;
  Handle<UiImage> contentPanel_, curtainIconBackImage_, curtainIconImage_, curtainImage_, frameImage_,
      soldImage_, lockedPanel_;
  std::vector<TierAssets> tierAssets_;
  SpriteRef keyItemSprite_, lockedPanelSprite_, freeLockedPanelSprite_;
  std::shared_ptr<const View::AssetProvider> assetProvider_;

  std::vector<Handle<LadderOfferKey>> offerKeys_;
  std::unique_ptr<CommandQueue> idleLockQueue_ = std::make_unique<CommandQueue>();
  float heightWithArrows_ = 0;
  glm::vec2 goodsPlace_{};
  glm::vec3 goodsScale_{1};
  bool isLast_ = false, covered_ = false, isNewLadder_ = false, isPlaying_ = false;
};

}  // namespace Quorvel
