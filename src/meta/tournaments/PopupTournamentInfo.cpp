/*
 * Fills two popups: one announces the running weekly tournament, the other explains how points are
 * earned. The entry popup asks the configuration anew at each step, since the tournament can be
 * gone by then, while the info popup works from the data it is given. Both take their panel from
 * the assets of the tournament type and load their header remotely.
 */
#include "meta/tournaments/PopupTournamentInfo.h"

#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(PopupTournamentEntry, PopupBase,
          FIELDS(leaguesAssetProvider_, popupPanel_, headerText_, messageText_, header_, entryArt_))
COMPONENT(PopupTournamentInfo, PopupBase,
          FIELDS(leaguesAssetProvider_, header_, popupPanel_, scoreInfo_, progressionInfo_, scores_))

std::string NameOfTournament(TournamentTypes type) {
  return Translate(fmt::format("tournament_{}", NameOf(type)));
}

// --- entry

// It may have ended while the popup waited for its turn.
bool PopupTournamentEntry::CanBeOpened(const PopupData&, PopupSkipResponse&) {
  const TournamentData* tournament = Lookups::Configuration()->Tournament();
  // A type without a skin is refused as well, since the header and the art of this popup are both
  // remote pictures.
  return tournament && TournamentAddressable::HasSkin(tournament->tournamentInfo->type);
}

void PopupTournamentEntry::PrewarmAssets(const PopupData&, std::function<void()> onComplete) {
  const TournamentData* tournament = Lookups::Configuration()->Tournament();
  // Without a tournament onComplete still has to run, so that the caller is not left waiting.
  if (!tournament) return onComplete();
  tournamentAddr_.emplace(tournament->tournamentInfo->type);
  tournamentAddr_->Prewarm(TournamentAddressable::Popups::Entry, std::move(onComplete));
}

void PopupTournamentEntry::ReleaseAssets() {
  if (tournamentAddr_) tournamentAddr_->Release(TournamentAddressable::Popups::Entry);
  tournamentAddr_.reset();
}

void PopupTournamentEntry::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  const TournamentData* tournament = Lookups::Configuration()->Tournament();
  // The addresses come from PrewarmAssets, so it has to run before this.
  if (!tournament || !tournamentAddr_) return;
  const TournamentTypes type = tournament->tournamentInfo->type;
  popupPanel_->SetSprite(leaguesAssetProvider_->GetTournamentAsset(type).popupPanel);
  headerText_->SetText(NameOfTournament(type));
  messageText_->SetText(Translate(fmt::format("pu_tournament_entry_{}", NameOf(type))));
  SolitaireAddressableManager& assets = Lookups::Assets();
  assets.LoadOnImage(tournamentAddr_->HeaderAddress(), header_);
  assets.LoadOnImage(tournamentAddr_->EntryArtAddress(), entryArt_);
}

// --- how points are earned

void PopupTournamentInfo::Fill(const TournamentPopupData& data) {
  // Data without tournament info is shown with the looks and texts of the stars tournament.
  const TournamentTypes type = data.tournament.tournamentInfo ? data.tournament.tournamentInfo->type
                                                              : TournamentTypes::UserWeeklyReachForTheStars;
  const bool countsAttempts = type == TournamentTypes::UserWeeklyFlowerFestival;
  scoreInfo_->SetText(Translate(countsAttempts ? FlowerScoreinfoLocTag : StarsScoreLevellessinfoLocTag));
  const auto& looks = leaguesAssetProvider_->GetTournamentAsset(type);
  popupPanel_->SetSprite(looks.popupPanel);
  scoreInfo_->SetTint(looks.accentTextColor);
  progressionInfo_->SetTint(looks.accentTextColor);
  // Nothing is prewarmed for this popup, so the address object is needed just for this call and
  // there is nothing to release.
  if (TournamentAddressable::HasSkin(type))
    Lookups::Assets().LoadOnImage(TournamentAddressable(type).HeaderAddress(), header_);
  // All lines are hidden first, so that a table of three entries on five lines leaves two hidden,
  // and no table leaves none visible.
  for (const auto& line : scores_) line->SetActive(false);
  if (!data.tournament.scoreInfo) return;
  std::size_t index = 0;
  for (const auto& [value, points] : data.tournament.scoreInfo->scoreByValue) {
    // Entries beyond the last line are dropped: of seven entries on five lines, the last two are
    // not shown.
    if (index == scores_.size()) break;
    SceneObject& line = *scores_[index++];
    line.SetActive(true);
    // Each line needs children named "value" and "points" that carry a Label, as they are found by
    // name.
    const auto label = [&](const char* name) { return line.Find(name)->Get<Label>(); };
    label("value")->SetText(countsAttempts
                                ? Extension::FormatWith(Translate("pu_tournament_flower_attempt"), value)
                                : GetGoldenStarSprite(value));
    label("points")->SetText(Extension::AsAssetString(points, looks.scoreAsset));
  }
}

}  // namespace Quorvel
