/*
 * Shows how many seeds a card holds, in the theme of its colour, and plays their throw.
 * UpdateContent stores the count, which picks the visible label and sets the particle bursts.
 * ShowSeeds reads the same count later, so the content has to be set first.
 */
#include "view/children/SeedCardView.h"

namespace Quorvel::View {

RECORD_OF(SeedTheme, ColorTheme, counterMaterial)
COMPONENT(SeedCardView, ChildCardView<>,
          FIELDS(countTexts_, particles_, sortingGroup_, seedCardAnimator_, colors_))

void SeedCardView::OnWake() {
  CheckThemes(colors_);
  Assert::IsTrue(!countTexts_.empty(), "countTexts");
  Assert::IsTrue(!particles_.empty(), "particles");
}

void SeedCardView::ChangeRenderMode(CardViewRenderMode renderMode) {
  if (seedCardAnimator_) seedCardAnimator_->Object().SetActive(renderMode == CardViewRenderMode::Front);
}

void SeedCardView::UpdateContent(const SeedCardViewContent& content) {
  count_ = content.count;
  const SeedTheme* theme = ApplyTheme(colors_, content.color);
  for (std::size_t i = 0; i < countTexts_.size(); ++i) {
    if (!countTexts_[i]) continue;
    if (theme) countTexts_[i]->SetStyle(theme->counterMaterial);
    // Label i stands for i + 1 seeds: a count of 3 shows index 2 and makes the others transparent.
    countTexts_[i]->SetAlpha(static_cast<int>(i) == count_ - 1 ? 1.0f : 0.0f);
  }
  for (const Handle<ParticleSystem>& system : particles_) {
    if (system && !system->Bursts.empty()) system->Bursts.front().Cycles = count_;
  }
}

void SeedCardView::BringToTop() {
  if (sortingGroup_) sortingGroup_->SetSortingLayer("Top");
}

CommandDelegate SeedCardView::ShowSeeds() {
  constexpr double clipFrames = 5 * SeedFramesForOneSeed + 56;
  return Commands::Parallel(Commands::Do([animator = seedCardAnimator_, count = count_] {
                              if (!animator) return;
                              animator->SetEnabled(true);
                              // The clip is laid out for five seeds, so fewer start later in it.
                              // With 3 seeds it starts at frame 50 of 181, and the 131 frames left
                              // are what the wait below lasts, about 2.2 seconds.
                              animator->Play("SeedCard5", 0, (5 - count) * SeedFramesForOneSeed / clipFrames);
                            }),
                            Commands::WaitForSeconds((count_ * SeedFramesForOneSeed + 56) / 60.0));
}

}  // namespace Quorvel::View
