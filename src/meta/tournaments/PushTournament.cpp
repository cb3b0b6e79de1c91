#include "meta/tournaments/PushTournament.h"

#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "presentation/flow/ShowAndWait.h"

namespace Quorvel {

COMPONENT(PushTournament, PushBase, FIELDS(leaguesAssetProvider_, pushText_, scores_))

namespace {

Routine Announce(std::shared_ptr<TournamentNotificationData> data) {
  const auto afterAction = std::exchange(data->AfterAction, nullptr);
  co_yield ShowAndWait<PushTournament>(data);
  if (afterAction) afterAction();
}

}  // namespace

std::string TournamentNotificationData::GetText(SpriteAsset asset) const {
  if (tournament != TournamentTypes::UserWeeklyFlowerFestival) return {};
  return fmt::format("{}  <color=white><size=135%><voffset=-0.22em>{}", Translate(FlowerTextLocTag),
                     Extension::AsAssetString(score, asset));
}

void PushTournament::Show(TournamentNotificationData data) {
  PopupManager::Instance().Run(Announce(std::make_shared<TournamentNotificationData>(std::move(data))));
}

void PushTournament::Fill(const TournamentNotificationData& data) {
  pushText_->SetText(data.GetText(leaguesAssetProvider_->GetTournamentAsset(data.tournament).scoreAsset));
  for (std::size_t i = 0; i < scores_.size(); ++i)
    scores_[i]->SetActive(static_cast<int>(i) == data.scoreRank);
}

}  // namespace Quorvel
