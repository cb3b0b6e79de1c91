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
int ScoreBefore(int amount) { return std::max(0, CrownRunScore() - amount); }  // the run may be over

}  // namespace

void CrownRunVisualProgress::Refresh(int amount) {
  scoreText_->SetText(Extension::AsAssetString(ScoreBefore(amount), SpriteAsset::Crown));
}

void CrownRunVisualProgress::UpdateWith(int amount) {
  const auto show = [text = scoreText_](int score) {
    if (text) text->SetText(Extension::AsAssetString(score, SpriteAsset::Crown));
  };
  Commands::RunOn(Commands::Count(ScoreBefore(amount), CrownRunScore(), CountingTime, show), *this);
}

void CrownRunContainer::Fill(const CrownRunOnMap& run) { rank_->Show(run.Rank, run.End); }

}  // namespace Quorvel
