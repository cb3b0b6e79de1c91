/*
 * Puts up the banner of a won level: picks its wording, sets the hint and the star, and starts an
 * animation chosen by the stars won. Show notes when that animation ends, and IsOver compares the
 * engine's time with it, so a caller can wait by asking.
 */
#include "level/WinBanner.h"

#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "engine/Engine.h"
#include "framework/config/GameConfiguration.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/audio/AudioController.h"

namespace Quorvel {

COMPONENT(WinBanner, Component, FIELDS(endLevelAnimator_, endLevelText_, hint_, star2_, withoutStar_))

std::string WinBanner::TextOf(bool isCrownRun, bool isLevelless) {
  if (isCrownRun) return Translate("win_levelcomplete_master");
  const std::string number = isLevelless ? "" : fmt::format("{}", Lookups::Progress().CurrentLevelNumber());
  return Extension::FormatWith(Translate("win_levelcomplete"), number);
}

const char* WinBanner::AnimationFor(int stars) {
  const auto earned = [=](std::optional<int> ConfigurationDelta::* needed) {
    // A threshold that isn't configured counts as the largest int, so ordinary star counts don't
    // reach it. The higher praise has to be asked first: with 5 needed for spectacular and 3 for
    // magnificent, 6 stars pass both.
    return stars >= Lookups::Config().GetConfigValue(needed).value_or(std::numeric_limits<int>::max());
  };
  return earned(&ConfigurationDelta::starsToSpectacularWin)   ? "Level_Complete_Spectacular"
         : earned(&ConfigurationDelta::starsToMagnificentWin) ? "Level_Complete_Magnificent"
                                                              : "Level_Complete_Magic";
}

void WinBanner::Show(const std::string& text, int stars) {
  endLevelText_->SetText(text);
  constexpr int levelsWithHint = 6;  // then the player knows that a tap hurries what follows
  hint_->SetActive(Lookups::Progress().CurrentLevelNumber() <= levelsWithHint);
  star2_->SetOverrideSprite(stars > 0 ? nullptr : withoutStar_);
  Object().SetActive(true);
  endLevelAnimator_->Play(AnimationFor(stars));
  AudioController::Instance().CrossFadeMusicTo(MusicType::Win, false, 0);
  // Read after Play, because the length has to be that of the animation just chosen.
  end_ = GetEngine().Time() + endLevelAnimator_->CurrentState().Length;
}

void WinBanner::Hide() {
  Object().SetActive(false);
  end_ = 0;
}

bool WinBanner::IsOver() const { return GetEngine().Time() >= end_; }

}  // namespace Quorvel
