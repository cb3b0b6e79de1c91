#pragma once

#include "commands/CommandQueue.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "engine/ui/UiMask.h"
#include "meta/tournaments/TournamentAssets.h"
#include "meta/tournaments/TournamentPopupData.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/PlayerImage.h"

namespace Quorvel {

// The player goes from one league to the next, or back. Closing it early loses nothing.
class PopupTournamentLeagueChange : public PopupOf<LeagueChangeData> {
  COMPONENT_BODY(PopupTournamentLeagueChange)
 public:
  static constexpr const char *PromotedLocTag = "pu_tournament_changeLeague_promoted",
                              *DemotedLocTag = "pu_tournament_changeLeague_demoted";

  void OnCloseButtonClicked() override;
  void OnFadedOut() override;

 protected:
  void Fill(const LeagueChangeData& data) override;
  void OnFrame() override;

 private:
  void Arrange(const LeagueChangeData& data, float side);
  CommandDelegate ChangeBadge(LeagueType from, LeagueType to, float side);
  CommandDelegate ShowPlayer(LeagueType league, float side);
  CommandDelegate Flash(float angle, double turning);
  CommandDelegate Shine(const Handle<UiImage>& badge);
  float StripAt(LeagueType league) const;

  std::shared_ptr<const LeaguesAssetProvider> leaguesAssetsProvider_;
  Handle<UiImage> popupPanel_;
  Handle<Label> leaguesText_, nextLeaguesText_, flowText_, congratulationsText_;
  Handle<UiRect> leaguesPanel_, playerImagePanel_;
  std::vector<Handle<UiImage>> allBadges_;  // by league
  Handle<UiMask> shine_;                    // a badge's shape, inside of which the band is seen
  Handle<UiRect> shineBand_;
  Handle<PlayerImage> playerImage_;
  Handle<UiImage> playerImageHighlight_, mainHighlight_, mainHighlight2_;
  float panelItemsSpace_ = 380;   // from one badge to the next
  float outOfPopupSpace_ = 1200;  // far enough to be unseen
  float smallBadgeScale_ = 0.6f;
  Color darkenLeagueColor_{0.45f, 0.5f, 0.55f, 1};

  std::shared_ptr<CommandQueue> show_;
  Busy silence_;
};

}  // namespace Quorvel
