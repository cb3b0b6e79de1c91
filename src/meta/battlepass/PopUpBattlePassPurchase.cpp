#include "meta/battlepass/PopUpBattlePassPurchase.h"

#include "core/extension/DateTimeExtension.h"
#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "meta/battlepass/BattlePass.h"
#include "meta/battlepass/BattlePassAddressable.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/battlepass/BattlePassPromotionItem.h"
#include "meta/battlepass/BattlePassSetting.h"
#include "meta/shop/purchase/Price.h"
#include "player/Bundles.h"
#include "player/Lookups.h"
#include "presentation/popups/FadeWhenCovered.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

ENUM(BattlePassData::Placement, GoldenTicketClicked, EndGamePromotion)
COMPONENT(PopUpBattlePassPurchase, PopupPurchaseBase,
          FIELDS(infoText_, titleText_, timerText_, buyButton_, additionalRewardPanel_, boxItemRewardParent_,
                 popupBG_, popupHeader_, rewardChest_, rewardContentPreview_, boxItemReward_))

bool PopUpBattlePassPurchase::CanBeOpened(const PopupData&, PopupSkipResponse& skipResponse) {
  skipResponse = PopupSkipResponse::None;
  const BattlePassManager pass = BattlePassManager::Current();
  return pass.BattlePassConfig() && !pass.State().IsGolden.Value();
}

void PopUpBattlePassPurchase::SetData(const PopupData& popupData) {
  PopupPurchaseBase::SetData(popupData);
  const BattlePassManager manager = BattlePassManager::Current();
  const auto pass = manager.BattlePassConfig();
  if (!pass) return;
  endPurchaseTime_ = Extension::ToValidDateTime(manager.State().GetEndTimestamp(*pass, false));
  timerText_->SetEnd(endPurchaseTime_, Translate("events_timeLeft"));
  infoText_->SetText(Extension::AsTextWithHighlights(Translate("battlePassPurchaseMsg1LocTag")));
  if (const auto skin = BattlePassAddressable::Get(*pass)) {
    using enum BattlePassAddressable::Picture;
    titleText_->SetText(skin->LocalizedName());
    skin->LoadOnImage(PromotionpupAddress, popupBG_);
    skin->LoadOnImage(Title2Lines, popupHeader_);
    skin->LoadOnImage(PromotionRewardChest, rewardChest_);
    skin->LoadOnImage(PromotionRewardContentPanel, rewardContentPreview_);
  }
  buyButton_->Object().SetActive(true);
  Refresh();
}

void PopUpBattlePassPurchase::Refresh() {
  const auto pass = BattlePassManager::Current().BattlePassConfig();
  if (!pass) return;
  const std::optional<Bundle> bundle = pass->GetBattlePassActivationBundle();
  bundle_ = bundle ? std::make_shared<Bundle>(*bundle) : nullptr;
  const auto product = bundle ? Lookups::Configuration()->GetProductById(bundle->productId) : nullptr;
  buyButton_->ShowPrice(product.get());
  additionalRewardPanel_->SetActive(bundle && HasAnyGoods(*bundle, 0));
  if (bundle) ShowRewardItems(*bundle, boxItemReward_, *boxItemRewardParent_);
}

// Nobody pays for a pass that has gone meanwhile, or for one that a late payment has made golden.
void PopUpBattlePassPurchase::OnFrame() {
  PopupPurchaseBase::OnFrame();
  const BattlePassManager pass = BattlePassManager::Current();
  if (MayClose() && (!pass.BattlePassConfig() || pass.State().IsGolden.Value())) OnCloseButtonClicked();
}

std::string PopUpBattlePassPurchase::PurchaseReason() const {
  const auto* data = DataAs<BattlePassData>();
  return std::string(NameOf(data ? data->reason : BattlePassData::Placement::GoldenTicketClicked));
}

// The pass is golden already: the wallet has switched it on with the goods.
void PopUpBattlePassPurchase::HandlePurchaseSuccess(const Bundle& bought) {
  buyButton_->Object().SetActive(false);
  StartRoutine(ShowBought(bought));
}

Routine PopUpBattlePassPurchase::ShowBought(Bundle bought) {
  const Busy closes(WhileAlive(*this, [this] { OnCloseButtonClicked(); }));
  const Busy playing = HoldOpen();
  FadeWhenCovered(*this);
  co_yield Manager()->ShowBundlePopupsAndWaitForClose(std::move(bought),
                                                      {.headerText = Translate("shop_purchase")});
}

}  // namespace Quorvel
