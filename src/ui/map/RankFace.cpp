#include "ui/map/RankFace.h"

#include "core/services/Localization.h"

namespace Quorvel {

COMPONENT(RankFace, Component, FIELDS(rankText_, durationText_, rankedPanelImage_, unrankedPanelImage_))

void RankFace::Show(std::optional<int> rank, std::optional<DateTime> end) {
  rankText_->SetEnabled(rank.has_value());
  rankedPanelImage_->SetEnabled(rank.has_value());
  unrankedPanelImage_->SetEnabled(!rank);
  if (rank) rankText_->SetText(fmt::format("#{}", *rank + 1));
  durationText_->SetEnd(end);
  if (!end) durationText_->Object().Get<Label>()->SetText(Translate(EventEndedLocTag));
}

}  // namespace Quorvel
