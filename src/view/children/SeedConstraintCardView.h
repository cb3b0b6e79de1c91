#pragma once

#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/template/Template.h"
#include "view/ChildCardView.h"
#include "view/children/ColorThemes.h"

namespace Quorvel::View {

class CardView;

struct SeedConstraintCardViewContent : ChildCardViewContent {
  SeedColors color = SeedColors::Blue;
  bool viewEnabled = false;  // the flowers are not cut yet
  Handle<CardView> cardView;
};

struct SeedConstraintTheme : ColorTheme {
  SpriteRef flowerBack, flowerL, flowerR, flowerFront, flowerBud;
};

// Grass and flowers that grow over a card once a seed has landed on it, until they are cut.
class SeedConstraintCardView : public ChildCardView<SeedConstraintCardViewContent> {
  COMPONENT_BODY(SeedConstraintCardView)
 public:
  static constexpr float FastParticleSimulationSpeed = 10;

  void SetAlpha(float alpha) override { SetAlphaBelow(grassAnimator_, alpha); }
  void ChangeRenderMode(CardViewRenderMode renderMode) override;
  void UpdateContent(const SeedConstraintCardViewContent& content) override;
  void UpdateContent();

  const Handle<SceneObject>& SeedsHolder() const { return seedsHolder_; }
  bool IsEnabled() const { return viewEnabled_; }
  void UpdateDepth();
  void Unlock(bool isUnlocked);  // by a seed: now the grass may grow
  CommandDelegate Cut(Handle<SceneObject> anchor);
  void RevertCut();
  void SpeedUpGrass();  // for good: this card's grass is grown at once from now on

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  Handle<Animator> grassAnimator_;
  std::vector<SeedConstraintTheme> colors_;
  SpriteRendererRef flowerBack_, flowerL_, flowerR_, flowerFront_, flowerBud_;
  Handle<SceneObject> seedsHolder_;
  TemplateRef removeParticles_;  // ends by itself
  std::vector<Handle<ParticleSystem>> grassGrowSystems_;

  Handle<CardView> cardView_;
  bool viewEnabled_ = false;
  CardViewRenderMode renderMode_ = CardViewRenderMode::Back;
  bool isUnlockedBySeed_ = false, isFast_ = false, pauseParticles_ = false;
};

}  // namespace Quorvel::View
