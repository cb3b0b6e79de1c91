/*
 * Grows grass and flowers over a card and plays their cutting. The grass shows only when the
 * content enables it, the card faces front and a seed has unlocked it. Each setter stores its part
 * of that, and UpdateContent without arguments combines them. Showing the grass also arms OnFrame,
 * which pauses the particles once they are grown. Cut changes none of those conditions, while
 * RevertCut sets the seed's part again and jumps to grown grass.
 */
#include "view/children/SeedConstraintCardView.h"

#include "view/CardView.h"

namespace Quorvel::View {

RECORD_OF(SeedConstraintTheme, ColorTheme, flowerBack, flowerL, flowerR, flowerFront, flowerBud)
COMPONENT(SeedConstraintCardView, ChildCardView<>,
          FIELDS(grassAnimator_, colors_, flowerBack_, flowerL_, flowerR_, flowerFront_, flowerBud_,
                 seedsHolder_, removeParticles_, grassGrowSystems_))

void SeedConstraintCardView::OnWake() {
  CheckThemes(colors_);
  for (const SeedConstraintTheme& theme : colors_) {
    Assert::IsNotNull(theme.flowerBack, "flowerBack");
    Assert::IsNotNull(theme.flowerL, "flowerL");
    Assert::IsNotNull(theme.flowerR, "flowerR");
    Assert::IsNotNull(theme.flowerFront, "flowerFront");
    Assert::IsNotNull(theme.flowerBud, "flowerBud");
  }
  Assert::IsNotNull(removeParticles_, "removeParticles");
  Assert::IsTrue(!grassGrowSystems_.empty(), "grassGrowSystems");
}

void SeedConstraintCardView::ChangeRenderMode(CardViewRenderMode renderMode) {
  renderMode_ = renderMode;
  UpdateContent();
}

void SeedConstraintCardView::UpdateContent(const SeedConstraintCardViewContent& content) {
  // Without a theme the flowers keep the sprites they had.
  if (const SeedConstraintTheme* theme = ApplyTheme(colors_, content.color)) {
    TakeSprite(flowerBack_, theme->flowerBack);
    TakeSprite(flowerL_, theme->flowerL);
    TakeSprite(flowerR_, theme->flowerR);
    TakeSprite(flowerFront_, theme->flowerFront);
    TakeSprite(flowerBud_, theme->flowerBud);
  }
  viewEnabled_ = content.viewEnabled;
  cardView_ = content.cardView;
  if (seedsHolder_) seedsHolder_->SetActive(renderMode_ == CardViewRenderMode::Front);
  UpdateContent();
}

void SeedConstraintCardView::UpdateContent() {
  if (grassAnimator_) {
    const bool isShown = viewEnabled_ && renderMode_ == CardViewRenderMode::Front && isUnlockedBySeed_;
    grassAnimator_->Object().SetActive(isShown);
    if (isShown) {
      pauseParticles_ = true;
      // Fast grass skips about the first quarter of the clip, 60 / 241. This happens again at each
      // call while the grass is shown.
      if (isFast_) grassAnimator_->Play("FlowersAndGrassGrow", -1, 60.0 / 241);
    }
  }
  UpdateDepth();
}

void SeedConstraintCardView::UpdateDepth() {
  if (cardView_) cardView_->UpdateDepth(CardView::SpecialLayerZ, false);
}

void SeedConstraintCardView::Unlock(bool isUnlocked) {
  isUnlockedBySeed_ = isUnlocked;
  // Switching off first makes the SetActive(true) in UpdateContent a fresh activation instead of a
  // call on an object that is already active.
  if (grassAnimator_) grassAnimator_->Object().SetActive(false);  // one grows anew where another was cut
  UpdateContent();
}

CommandDelegate SeedConstraintCardView::Cut(Handle<SceneObject> anchor) {
  // The command holds a handle, since the view may be gone when it runs. Then nothing is cut, but
  // the wait of about 2.2 seconds still follows.
  return Commands::Sequence(Commands::Do([self = Handle<SeedConstraintCardView>(this), anchor] {
                              if (!self) return;
                              if (self->grassAnimator_) self->grassAnimator_->SetTrigger("Cut");
                              if (self->removeParticles_) {
                                SceneObject& cut = self->removeParticles_->Instantiate(anchor.Get());
                                // The effect hangs under the anchor, yet its template offset is
                                // meant from this card: the offset is read as a point in the
                                // card's space and turned into a world position.
                                cut.SetPosition(self->Object().TransformPoint(cut.LocalPosition()));
                                cut.SetActive(true);
                              }
                              self->UpdateDepth();
                            }),
                            Commands::WaitForSeconds(133.0 / 60));
}

void SeedConstraintCardView::RevertCut() {
  isUnlockedBySeed_ = true;
  UpdateContent();
  if (grassAnimator_) {
    grassAnimator_->ResetTrigger("Cut");
    // Position 1 is the end of the clip, so the grass stands fully grown. This has to follow
    // UpdateContent, which activates the animator's object and may itself start the clip at a
    // quarter.
    grassAnimator_->Play("FlowersAndGrassGrow", -1, 1);
  }
  SpeedUpGrass();
  UpdateDepth();
}

void SeedConstraintCardView::SpeedUpGrass() {
  for (const Handle<ParticleSystem>& system : grassGrowSystems_) {
    if (system) system->SimulationSpeed = FastParticleSimulationSpeed;
  }
  isFast_ = true;
}

// Grown grass stands still: no work for it.
void SeedConstraintCardView::OnFrame() {
  if (!pauseParticles_) return;
  // Lowered first and raised again by any system that is still growing, so the check repeats each
  // frame until one pass finds all of them full and with a time of at least 5.
  pauseParticles_ = false;
  for (const Handle<ParticleSystem>& system : grassGrowSystems_) {
    if (!system) continue;
    if (system->Count() == system->MaxCount && system->Time() >= 5) {
      system->Pause();
    } else {
      pauseParticles_ = true;
    }
  }
}

}  // namespace Quorvel::View
