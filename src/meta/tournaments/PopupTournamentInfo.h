#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "meta/tournaments/TournamentAssets.h"
#include "meta/tournaments/TournamentPopupData.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/Button.h"

namespace Quorvel {

// A new weekly tournament. Whoever closes it takes part.
class PopupTournamentEntry : public PopupBase {
  COMPONENT_BODY(PopupTournamentEntry)
 public:
  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void SetData(const PopupData& popupData) override;

 private:
  std::shared_ptr<const LeaguesAssetProvider> leaguesAssetProvider_;
  Handle<Label> headerText_, messageText_;
  Handle<UiImage> header_, entryArt_, popupPanel_;
  std::optional<TournamentAddressable> tournamentAddr_;
};

// How points are earned.
class PopupTournamentInfo : public PopupOf<TournamentPopupData> {
  COMPONENT_BODY(PopupTournamentInfo)
 public:
  static constexpr const char *FlowerScoreinfoLocTag = "pu_tournament_flower_infoScores",
                              *StarsScoreLevellessinfoLocTag = "pu_tournament_stars_infoScoresCombo";

 protected:
  void Fill(const TournamentPopupData& data) override;

 private:
  std::shared_ptr<const LeaguesAssetProvider> leaguesAssetProvider_;
  Handle<UiImage> header_, popupPanel_;
  Handle<Label> scoreInfo_, progressionInfo_;
  std::vector<Handle<SceneObject>> scores_;  // a line for each entry of the table, as far as there are lines
};

// "Reach for the Stars"
std::string NameOfTournament(TournamentTypes type);

}  // namespace Quorvel
