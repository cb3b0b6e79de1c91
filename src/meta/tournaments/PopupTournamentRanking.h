#pragma once

#include "engine/assets/AssetOperation.h"
#include "engine/ui/UiImage.h"
#include "meta/tournaments/BaseTournamentRanking.h"
#include "meta/tournaments/TournamentAssets.h"
#include "ui/widgets/Button.h"

namespace Quorvel {

// The player's division of the weekly tournament, and on request the final ranking of the one before.
class PopupTournamentRanking : public BaseTournamentRanking {
  COMPONENT_BODY(PopupTournamentRanking)
 public:
  static constexpr const char *PastTournamentLocTag = "pu_tournament_past", *BackLocTag = "button_back";

  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void CallInfo();
  void OnLastTournamentClicked();

 protected:
  bool IsInTournamentEvent() const override;
  bool ShowRankingIfUnranked() const override { return false; }
  const TournamentData* TournamentEvent() const override;
  CurrentTournament& MyTournament() const override;
  std::shared_ptr<const LeagueRankingResult> CachedRankingResult() const override;
  void UnrankedCheck(int ownRank) override { unrankedText_->SetActive(ownRank < 0); }
  void FillRow(SceneObject& row, const LeagueUserProfile& profile, const LeagueDefinition& league) override;
  void Fill(const TournamentRankingData& data) override;
  void OnFrame() override;

 private:
  bool CanShowPast() const;
  void FetchPastSkin();
  void ShowPastButton();
  void ShowLeague(const LeagueRankingResult* leaderboard);

  std::shared_ptr<const LeaguesAssetProvider> leaguesAssetProvider_;
  Handle<Label> leagueNameText_;
  Handle<UiImage> leagueIcon_, banner_, decoration_, scrollBackground_, scrollFrame_;
  Handle<SceneObject> unrankedText_;
  Handle<UiButton> lastTournamentButton_;
  std::optional<TournamentAddressable> pictures_;
  LeagueType league_{};
  AssetOperation skinDownload_;
  double nextSkinQuestion_ = 0;  // of the engine
};

}  // namespace Quorvel
