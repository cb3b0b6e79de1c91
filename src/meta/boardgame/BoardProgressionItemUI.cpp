/*
 * Switches one progress mark between its filled and empty pictures and plays its glow and shine.
 * The longer SetActive has to come first, because the other calls load their pictures from the
 * addresses it stores.
 */
#include "meta/boardgame/BoardProgressionItemUI.h"

#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(BoardProgressionItemUI, Component, FIELDS(active_, inactive_, glow_, animator_, collectParticles_))

void BoardProgressionItemUI::OnWake() { animator_->SetKeepsStateWhileDisabled(true); }

void BoardProgressionItemUI::SetActive(bool active, std::string activeAddress, std::string inactiveAddress,
                                       std::string glowAddress) {
  activeAddress_ = std::move(activeAddress);
  inactiveAddress_ = std::move(inactiveAddress);
  glowAddress_ = std::move(glowAddress);
  EnableCollectParticle(false);
  // Comes last, as it loads from the addresses stored above.
  SetActive(active, false);
}

void BoardProgressionItemUI::SetActive(bool active, bool showParticle) {
  isFilled_ = active;
  active_->Object().SetActive(active);
  inactive_->Object().SetActive(!active);
  // Without showParticle, particles that are already on are left alone.
  if (showParticle) EnableCollectParticle(true);
  Lookups::Assets().LoadOnImage(active ? activeAddress_ : inactiveAddress_, active ? active_ : inactive_);
}

void BoardProgressionItemUI::EnableCollectParticle(bool active) { collectParticles_->SetActive(active); }

CommandDelegate BoardProgressionItemUI::Glow() {
  return Commands::Sequence(Commands::Do([self = Handle(*this)] {
                              // The mark may be gone by the time the command runs.
                              if (!self) return;
                              Lookups::Assets().LoadOnImage(self->glowAddress_, self->glow_);
                            }),
                            Play("Glow", 83));
}
CommandDelegate BoardProgressionItemUI::Shine() { return Play("Shine", 10); }

CommandDelegate BoardProgressionItemUI::Play(const std::string& trigger, int frames) {
  // DisableAnimator may have switched it off, so it goes on before the trigger is set. The wait
  // counts 60 frames to the second: 83 are about 1.38 seconds.
  return Commands::Sequence(Commands::Call(animator_, &Animator::SetEnabled, true),
                            Commands::Call(animator_, &Animator::SetTrigger, trigger),
                            Commands::WaitForSeconds(frames / 60.0));
}

}  // namespace Quorvel
