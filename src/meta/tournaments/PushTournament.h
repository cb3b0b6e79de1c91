#pragma once

#include "core/types/SpriteAsset.h"
#include "engine/text/Label.h"
#include "meta/tournaments/TournamentAssets.h"
#include "presentation/popups/PopupOf.h"

namespace Quorvel {

struct TournamentNotificationData : PopupBaseData {
  static constexpr const char* FlowerTextLocTag = "pu_tournament_flower_levelNotification";

  int score = 0;
  TournamentTypes tournament{};
  int scoreRank = 0;  // the place of the score among all that the tournament gives

  std::string GetText(SpriteAsset asset) const;  // "" for tournaments that announce nothing
};

// A notice at the start of a level: what it is worth in the tournament.
class PushTournament : public PopupOf<TournamentNotificationData, PushBase> {
  COMPONENT_BODY(PushTournament)
 public:
  // The after-action comes in any case: the chest shows 0 points until then.
  static void Show(TournamentNotificationData data);

 protected:
  void Fill(const TournamentNotificationData& data) override;

 private:
  std::shared_ptr<const LeaguesAssetProvider> leaguesAssetProvider_;
  Handle<Label> pushText_;
  std::vector<Handle<SceneObject>> scores_;  // one picture for each of the scores
};

}  // namespace Quorvel
