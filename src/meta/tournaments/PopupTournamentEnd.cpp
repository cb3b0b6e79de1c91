/*
 * Shows the place a player reached in a finished tournament and hands over the prize, either in a
 * chest or as one good that flies off. PrewarmAssets prepares the remote pictures before Fill asks
 * for them, and a tournament without a skin is filled with the local sprites only. Fill also
 * settles the chest type, by which Collect later chooses its path. Silence is held from Fill until
 * the popup has faded out.
 */
#include "meta/tournaments/PopupTournamentEnd.h"

#include "core/services/Localization.h"
#include "meta/rewards/bundles/BundleGroup.h"
#include "meta/tournaments/Ranking.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/audio/Silence.h"
#include "presentation/flow/WaitFor.h"
#include "presentation/popups/FadeWhenCovered.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(PopupTournamentEnd, PopupBase,
          FIELDS(goodAssetProvider_, leaguesAssetProvider_, headerText_, rankHeaderText_, rank_, chest_,
                 header_, rankPanel_, floorPanel_, popupPanel_, bundleGroup_, collectButton_))

void PopupTournamentEnd::PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) {
  const auto* data = dynamic_cast<const PopupTournamentEndData*>(popupData.get());
  // Even with nothing to load onComplete must run, or whoever waits for the pictures would never
  // go on.
  if (!data || !TournamentAddressable::HasSkin(data->endData.tournamentType)) return onComplete();
  pictures_.emplace(data->endData.tournamentType);
  pictures_->Prewarm(TournamentAddressable::Popups::End, std::move(onComplete));
}

void PopupTournamentEnd::ReleaseAssets() {
  if (pictures_) pictures_->Release(TournamentAddressable::Popups::End);
  pictures_.reset();
}

void PopupTournamentEnd::Fill(const PopupTournamentEndPromotionData& data) {
  silence_ = HoldSilence();
  bundle_ = data.bundle;
  tournament_ = data.endData.tournamentType;
  // Ranks count from zero: 0 is shown as #1, and a negative rank is treated like 0.
  const int rank = std::max(0, data.endData.tournamentRank);
  const auto& assets = leaguesAssetProvider_->GetTournamentAsset(tournament_);
  const SingleGood good = GoodWithoutChest(bundle_, WeeklyGoodsWithoutChest);
  // The chest type moves up with the rank and stops after three steps: rank 1 gives the
  // tournament's own type plus 1, rank 7 gives it plus 3.
  currentChest_ =
      good ? ChestType::None : static_cast<ChestType>(static_cast<int>(assets.chestType) + std::min(rank, 3));

  headerText_->SetText(
      Translate(data.showCongratulations ? "pu_tournament_congratulations" : "pu_tournament_ended"));
  popupPanel_->SetSprite(assets.popupPanel);
  rankHeaderText_->SetTint(assets.accentTextColor);
  rank_->SetText(fmt::format("#{}", rank + 1));
  chest_->Object().SetActive(!good);
  if (!good) chest_->SetSprite(goodAssetProvider_->GetewardChestSprite(currentChest_));
  bundleGroup_->Object().SetActive(good.has_value());
  if (good) bundleGroup_->SetContent(bundle_, 1);
  collectButton_->SetText(Translate(good ? CollectLocTag : OpenLocTag));
  collectButton_->SetInteractable(true);
  if (!pictures_) return;
  SolitaireAddressableManager& remote = Lookups::Assets();
  remote.LoadOnImage(pictures_->HeaderAddress(), header_);
  remote.LoadOnImage(pictures_->EndPanelAddress(), rankPanel_);
  remote.LoadOnImage(pictures_->EndFloorAddress(), floorPanel_);
}

void PopupTournamentEnd::OnCloseButtonClicked() {
  if (MayClose()) StartRoutine(Collect());
}

// The wallet holds it already. However this ends, the popup closes.
Routine PopupTournamentEnd::Collect() {
  // Destroyed after playing, because it is declared before it, so the popup is no longer held open
  // when the close runs. It calls the base class directly, as the override here would start
  // Collect again.
  const Busy closes(WhileAlive(*this, [this] { PopupBase::OnCloseButtonClicked(); }));
  const Busy playing = HoldOpen();
  const auto* data = DataAs<PopupTournamentEndData>();
  const auto held = data ? data->held : nullptr;
  if (currentChest_ == ChestType::None) {
    collectButton_->SetInteractable(false);
    if (held) held->End();  // the flight begins
    co_yield bundleGroup_->ShowAnimations(*UiRect::Of(*Object().Parent()));
    co_return;
  }
  const bool isFlowers = tournament_ == TournamentTypes::UserWeeklyFlowerFestival;
  FadeWhenCovered(*this);
  // On this path held is not ended here but handed on to the popups that show the bundle.
  co_yield Manager()->ShowBundlePopupsAndWaitForClose(
      bundle_, {.headerText = Translate(ChestRewardLocTag),
                .chestType = currentChest_,
                .rewardedPlacement = isFlowers ? RewardedPlacement::TournamentFlowersChest
                                               : RewardedPlacement::TournamentStarsChest,
                .held = held});
}

}  // namespace Quorvel
