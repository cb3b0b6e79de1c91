#pragma once

#include "engine/animation/SkeletalAnimation.h"
#include "engine/particles/ParticleSystem.h"
#include "view/CardView.h"
#include "view/children/FaceParts.h"

// Two cards that belong together: the figure of the one jumps into what the other holds, then both leave.
namespace Quorvel::View {

struct BearCardViewContent : ChildCardViewContent {};
struct HoneyCardViewContent : ChildCardViewContent {};

// The one who jumps.
class BearCardView : public ChildCardView<BearCardViewContent> {
  COMPONENT_BODY(BearCardView)
 public:
  void SetAlpha(float) override {}
  void ChangeRenderMode(CardViewRenderMode renderMode) override;
  void UpdateContent(const BearCardViewContent&) override {}

  void ShowCard();
  void HideCard();        // the figure; the card's paper stays
  void ScaleDownBunny();  // fits behind a curtain
  void ResetBunnyTransform();

  // The commands capture where the cards lie when they are made.
  CommandDelegate ShowCardMoveToCenter(CardView& card, const SceneObject& honeyCardViewTransform);
  CommandDelegate ShowCardRemovedFromBoard(CardView& card);
  CommandDelegate ReverseShowCardRemovedFromBoard(CardView& card);

 protected:
  void OnEnabled() override;
  void OnDisabled() override { StopRoutines(); }

 private:
  Routine Blink(float interval, int chance);  // seconds, and out of 100
  void StartBlinking();

  SpriteRendererRef paper_;
  Handle<SceneObject> bunny_;
  Handle<SkeletalAnimation> skeletonAnimation_;
};

// What the other jumps into.
class HoneyCardView : public ChildCardView<HoneyCardViewContent> {
  COMPONENT_BODY(HoneyCardView)
 public:
  void SetAlpha(float) override {}
  void ChangeRenderMode(CardViewRenderMode renderMode) override;
  void UpdateContent(const HoneyCardViewContent&) override {}

  void ShowCard();
  void HideCard();

  CommandDelegate ShowCardMoveToCenter(CardView& card, const SceneObject& bearCardViewTransform);
  CommandDelegate ShowCardRemovedFromBoard(CardView& card);
  CommandDelegate ReverseShowCardRemovedFromBoard(CardView& card);

 private:
  SpriteRendererRef paper_;
  Handle<SceneObject> hat_;
  Handle<SortingGroup> hatGroup_;  // free while the cards lie side by side
  Handle<SkeletalAnimation> skeletonAnimation_;
  Handle<ParticleSystem> burstParticle_, dustParticle_;
};

}  // namespace Quorvel::View
