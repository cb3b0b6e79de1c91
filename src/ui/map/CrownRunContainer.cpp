#include "ui/map/CrownRunContainer.h"

#include "commands/CommandBehaviour.h"
#include "commands/ValueTweens.h"
#include "core/extension/Extensions.h"
#include "ui/map/RankFace.h"

namespace Quorvel {

COMPONENT(CrownRunVisualProgress, BaseVisualProgress, FIELDS(scoreText_))
COMPONENT(CrownRunContainer, BaseImpactContainer, FIELDS(crownRunButton_, rank_, visualProgress_))

namespace {

int CrownRunScore() {
  const auto run = IOnMap<CrownRunOnMap>::Ask();
  return run ? run->Score : 0;
}

}  // namespace

void CrownRunVisualProgress::Refresh(int amount) {
  scoreText_->SetText(Extension::AsAssetString(Before(CrownRunScore(), amount), SpriteAsset::Crown));
}

void CrownRunVisualProgress::UpdateWith(int amount) {
  const auto show = [text = scoreText_](int score) {
    if (text) text->SetText(Extension::AsAssetString(score, SpriteAsset::Crown));
  };
  Commands::RunOn(Commands::Count(Before(CrownRunScore(), amount), CrownRunScore(), CountingTime, show),
                  *this);
}

void CrownRunContainer::Fill(const CrownRunOnMap& run) { rank_->Show(run.Rank, run.End); }

}  // namespace Quorvel
