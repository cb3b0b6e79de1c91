/*
 * Fills and closes the small popups around the crown run: entry, change of name, prize table and
 * change of leader. Closing the entry popup is what enrols the player, and closing the notice
 * about the name records that it was seen. The prize table turns each rank band of the cached
 * ranking into a row with a chest or diamonds. The change of leader sets its starting picture in
 * Fill and then lets a routine play the rest.
 */
#include "meta/tournaments/CrownRunPopups.h"

#include "backend/AWSCognitoLambda.h"
#include "commands/ColorTweens.h"
#include "commands/TransformTweens.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "engine/text/RichText.h"
#include "framework/config/GameConfiguration.h"
#include "meta/tournaments/Ranking.h"
#include "meta/tournaments/TournamentMembers.h"
#include "meta/tournaments/TournamentsSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

COMPONENT(PopupCrownRunEntry, PopupBase)
COMPONENT(PopupChampionsLeagueToCrownRunNameChange, PopupBase)
COMPONENT(PopupCrownRunRankInfo, PopupBase, FIELDS(tableHeader_, prizes_, infoText_))
COMPONENT(CrownRunPrizeItem, Component, FIELDS(goodAssetProvider_, rank_, gemsCount_, chest_, gemsGO_))
COMPONENT(PopupCrownRunLeaderChange, PopupBase,
          FIELDS(oldLeaderImage_, newLeaderImage_, headerText_, oldLeaderName_, newLeaderName_, trophyText_,
                 particles_))

// --- entry

bool PopupCrownRunEntry::CanBeOpened(const PopupData&, PopupSkipResponse&) {
  return Lookups::Configuration()->IsAtCrownRunEntry();
}

// The run may have ended while the popup was read.
void PopupCrownRunEntry::OnCloseButtonClicked() {
  // While closing is refused, neither the player's progress nor the transition flag is touched.
  if (!MayClose()) return;
  const auto configuration = Lookups::Configuration();
  if (configuration->IsAtCrownRunEntry()) {
    CurrentTournament& mine = Lookups::Progress().Tournaments->CurrentCrownRun;
    mine.Reset();
    mine.Assign(*configuration->CrownRun());
    Lookups::Progress().Tournaments->ResetCrownRunLevelIndex(true);
  }
  // Outside the check above, so the transition also ends when the run is over and nobody was
  // enrolled.
  configuration->InCrownRunTransition = false;
  PopupBase::OnCloseButtonClicked();
}

void PopupChampionsLeagueToCrownRunNameChange::OnCloseButtonClicked() {
  if (!MayClose()) return;
  Lookups::Progress().Tournaments->LeagueToCrownNameTransitioned.SetValue(true);
  PopupBase::OnCloseButtonClicked();
}

// --- prizes

std::string TextOfRanks(const Range& ranks) {
  // Ranks are stored from 0 and shown from 1: min 3 with max 9 gives "4 - 10", min 0 with max 0
  // gives "1", and min 10 without a max gives "11+". A missing min counts as 0.
  const int first = ranks.min.value_or(0) + 1;
  if (!ranks.max) return fmt::format("{}+", first);
  return *ranks.max + 1 == first ? fmt::format("{}", first) : fmt::format("{} - {}", first, *ranks.max + 1);
}

void PopupCrownRunRankInfo::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  const auto& ranking = Lookups::Servers().CachedCrownRunRanking;
  const bool hasPrizes = ranking && !ranking->leagueDefinition.ranks.empty();
  tableHeader_->SetActive(hasPrizes);
  prizes_->Object().SetActive(hasPrizes);
  // Without a cached ranking an empty list goes in; the table and its header are hidden by then.
  prizes_->Show(ranking ? ranking->leagueDefinition.ranks : std::vector<RankData>(),
                [](const RankData& band, SceneObject& row) { row.Get<CrownRunPrizeItem>()->Set(band); });
  infoText_->SetText(Extension::AsTextWithHighlights(
      Extension::FormatWith(Translate(InfoLocTag), AsSpriteTag(SpriteAsset::Diamond))));
}

void CrownRunPrizeItem::Set(const RankData& band) {
  // Just the first range of a band counts, and a band without one falls back to a default Range.
  const Range ranks = band.rank.empty() ? Range() : band.rank.front();
  rank_->SetText(TextOfRanks(ranks));
  const auto bundle = PrizeOf(*Lookups::Configuration(), band);
  const SingleGood diamonds = bundle ? GoodWithoutChest(*bundle, CrownRunGoodsWithoutChest) : std::nullopt;
  // Three cases: a bundle that comes down to a single good shows its amount, another bundle shows
  // a chest, and no bundle shows neither.
  const bool hasChest = bundle && !diamonds;
  chest_->Object().SetActive(hasChest);
  if (hasChest)
    chest_->SetSprite(goodAssetProvider_->GetewardChestSprite(CrownChestOf(ranks.min.value_or(0))));
  gemsGO_->SetActive(diamonds.has_value());
  gemsCount_->SetText(diamonds ? Extension::AsGoldString(diamonds->second) : "");
}

// --- a change at the top

void PopupCrownRunLeaderChange::Fill(const LeaderChangeData& data) {
  headerText_->SetText(Translate(data.newLeader.IsMine() ? YouLeaderLocTag : NewLeaderLocTag));
  oldLeaderImage_->SetProfile(data.oldLeader);
  newLeaderImage_->SetProfile(data.newLeader);
  oldLeaderName_->SetText(NameOfPlayer(data.oldLeader));
  newLeaderName_->SetText(NameOfPlayer(data.newLeader));
  trophyText_->SetText(Extension::AsGoldString(data.oldLeader.score));
  // What the routine animates is put back to its start first, because a popup that is filled again
  // would otherwise keep the final picture of the last time.
  particles_->SetActive(false);
  oldLeaderImage_->Object().SetLocalScale(glm::vec3(1));
  newLeaderImage_->Object().SetLocalScale(glm::vec3(0));
  oldLeaderName_->SetAlpha(1);
  newLeaderName_->SetAlpha(0);
  // A change still running from an earlier Fill would animate the same objects as the new one.
  change_.Stop();
  change_ = StartRoutine(Change(data.newLeader.score));
}

// The old leader leaves the throne, and the new one takes his place.
Routine PopupCrownRunLeaderChange::Change(int newScore) {
  using namespace Commands;
  // The waiting and the longest tweens add up to 0.75 + 0.3 + 0.5 = 1.55 seconds; until then the
  // old leader's score stays on display.
  co_yield WaitForSeconds(0.75);
  co_yield Parallel(ScaleTo(oldLeaderImage_->Object(), 0, 0.3, Ease::InBack()),
                    AlphaTo(oldLeaderName_, 0, 0.3));
  particles_->SetActive(true);
  co_yield Parallel(ScaleTo(newLeaderImage_->Object(), 1, 0.5, Ease::OutBack()),
                    AlphaTo(newLeaderName_, 1, 0.3));
  trophyText_->SetText(Extension::AsGoldString(newScore));
}

}  // namespace Quorvel
