#pragma once

#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/SortingGroup.h"
#include "engine/text/Label.h"
#include "view/ChildCardView.h"
#include "view/children/ColorThemes.h"

namespace Quorvel::View {

struct SeedCardViewContent : ChildCardViewContent {
  SeedColors color = SeedColors::Blue;
  int count = 1;  // 1 to 5 seeds
};

struct SeedTheme : ColorTheme {
  std::string counterMaterial;  // the count's text style
};

// The face of a card that throws seeds of its colour.
class SeedCardView : public ChildCardView<SeedCardViewContent> {
  COMPONENT_BODY(SeedCardView)
 public:
  static constexpr int SeedFramesForOneSeed = 25;

  void SetAlpha(float alpha) override { SetAlphaBelow(seedCardAnimator_, alpha); }
  void ChangeRenderMode(CardViewRenderMode renderMode) override;
  void UpdateContent(const SeedCardViewContent& content) override;

  void BringToTop();
  // The throws and what follows them, as many as the card has seeds.
  CommandDelegate ShowSeeds();

 protected:
  void OnWake() override;

 private:
  std::vector<Handle<Label>> countTexts_;  // one for each count
  std::vector<Handle<ParticleSystem>> particles_;
  Handle<SortingGroup> sortingGroup_;
  Handle<Animator> seedCardAnimator_;
  std::vector<SeedTheme> colors_;
  int count_ = 1;
};

}  // namespace Quorvel::View
