#pragma once

#include "core/types/Bundle.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "meta/tournaments/TournamentAssets.h"
#include "meta/tournaments/TournamentPopupData.h"
#include "presentation/goods/GoodAssetProvider.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/Button.h"

namespace Quorvel {

class BundleGroup;

// The player's place in a weekly tournament that has ended, and what it brings: a chest that opens, or one
// good that flies into the top bar.
class PopupTournamentEnd : public PopupOf<PopupTournamentEndPromotionData> {
  COMPONENT_BODY(PopupTournamentEnd)
 public:
  static constexpr const char *OpenLocTag = "pu_collectables_open",
                              *CollectLocTag = "pu_collectables_collect",
                              *ChestRewardLocTag = "pu_tournament_reward";

  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void OnCloseButtonClicked() override;
  void OnFadedOut() override { silence_.End(); }

 protected:
  void Fill(const PopupTournamentEndPromotionData& data) override;

 private:
  Routine Collect();

  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
  std::shared_ptr<const LeaguesAssetProvider> leaguesAssetProvider_;
  Handle<Label> headerText_, rankHeaderText_, rank_;
  Handle<UiImage> chest_, header_, rankPanel_, floorPanel_, popupPanel_;
  Handle<BundleGroup> bundleGroup_;
  Handle<UiButton> collectButton_;

  std::optional<TournamentAddressable> pictures_;
  Bundle bundle_;
  ChestType currentChest_ = ChestType::None;  // None: one good alone
  TournamentTypes tournament_{};
  Busy silence_;
};

}  // namespace Quorvel
