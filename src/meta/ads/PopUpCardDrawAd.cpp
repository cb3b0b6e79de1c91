#include "meta/ads/PopUpCardDrawAd.h"

#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "meta/ads/AdHandler.h"
#include "player/Lookups.h"
#include "presentation/popups/InThisShow.h"

namespace Quorvel {

COMPONENT(PopUpCardDrawAd, PopupBase,
          FIELDS(continueButton_, description_, rewardedCardFront_, rewardedCardBacks_, assetProvider_))

void PopUpCardDrawAd::OnWake() {
  continueButton_->SetYieldListener([this] { return OnCardDrawAd(); });
}

// The front card and the backs behind it are as many as the ad gives.
void PopUpCardDrawAd::Fill(const PopUpCardDrawAdData&) {
  const auto& ad = Lookups::Configuration()->CurrentConfig().level.cardDraw.ad;
  const int cards = ad ? ad->rewardedCards.value_or(0) : 0;
  description_->SetText(TranslatePlural("pu_cardDrawAd_text", cards));
  rewardedCardFront_->SetSprite(assetProvider_->GetStockModifierAsset(std::max(cards, 1)));
  for (int i = 0; const Handle<SceneObject>& back : rewardedCardBacks_) back->SetActive(i++ < cards - 1);
  // The level has drawn already that there is one: a new draw could leave the popup without its button.
  AdHandler::BindRewardedAdToYieldLoading(continueButton_.Get(), RewardedPlacement::CardDraw, {},
                                          {.forceRefresh = false, .isActiveByDefault = true});
}

Routine PopUpCardDrawAd::OnCardDrawAd() {
  PopupCanvasGroup()->SetInteractable(false);
  const Busy locked([group = Handle<CanvasGroup>(PopupCanvasGroup())] {
    if (group) group->SetInteractable(true);
  });
  const auto onRewarded = [deal = DataAs<PopUpCardDrawAdData>()->AdResultCallback,
                           close = InThisShow(*this, [this] { OnCloseButtonClicked(); })] {
    if (deal) deal();
    close();
  };
  co_yield AdHandler::OnAdButton(continueButton_.Get(), RewardedPlacement::CardDraw, onRewarded);
}

void PopUpCardDrawAd::OnCloseButtonClicked() {
  if (!MayClose()) return;
  if (continueButton_->IsYielding())
    AdHandler::SetAdUnresponsive(continueButton_.Get(), RewardedPlacement::CardDraw);
  PopupBase::OnCloseButtonClicked();
}

}  // namespace Quorvel
