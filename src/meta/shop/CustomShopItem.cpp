#include "meta/shop/CustomShopItem.h"

#include "base/Clock.h"
#include "core/extension/DateTimeExtension.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "meta/battlepass/BattlePass.h"
#include "meta/battlepass/BattlePassAddressable.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/battlepass/BattlePassPromotionItem.h"
#include "meta/battlepass/BattlePassSetting.h"
#include "meta/battlepass/PopupBattlePassPage.h"
#include "meta/shop/PopupShop.h"
#include "meta/shop/purchase/Price.h"
#include "player/Lookups.h"
#include "presentation/popups/PopupManager.h"
#include "ui/map/MapsPage.h"

namespace Quorvel {

COMPONENT(CustomShopItem, Component,
          FIELDS(title_, pricetag_, shopPanelBg_, titleText_, priceTagText_, timeLeft_, rewardItemParent_,
                 rewardItemTemplate_),
          METHODS(OnBuyButtonClicked))

namespace {

std::int64_t EndOfPass() {
  const BattlePassManager pass = BattlePassManager::Current();
  return pass.State().GetEndTimestamp(*pass.BattlePassConfig(), false);
}

// A pass runs on after its time until the map has told its end.
bool IsForSale() { return IsBattlePassActive() && !IsBattlePassPurchased() && Clock::UtcNow() < EndOfPass(); }

}  // namespace

void CustomShopItem::Refresh(PopupShop& shop) {
  baseShop_ = &shop;
  bundle_ = nullptr;
  const auto pass = IsForSale() ? BattlePassManager::Current().BattlePassConfig() : nullptr;
  const std::optional<Bundle> bundle = pass ? pass->GetBattlePassActivationBundle() : std::nullopt;
  const auto product = bundle ? Lookups::Configuration()->GetProductById(bundle->productId) : nullptr;
  const std::optional<std::string> price = GetPriceText(product.get());
  Object().SetActive(price.has_value());
  if (!price) return;
  bundle_ = std::make_shared<Bundle>(*bundle);
  if (const auto skin = BattlePassAddressable::Get(*pass)) {
    using enum BattlePassAddressable::Picture;
    skin->LoadOnImage(ShopPanelBG, shopPanelBg_);
    skin->LoadOnImage(PriceTag, pricetag_);
    skin->LoadOnImage(TitleStraight, title_);
    titleText_->SetText(skin->LocalizedName());
  }
  priceTagText_->SetText(*price);
  timeLeft_->SetEnd(Extension::ToValidDateTime(EndOfPass()), Translate("events_timeLeft"));
  // Three in a row, beside the words.
  const std::size_t kinds = ShowRewardItems(*bundle_, rewardItemTemplate_, *rewardItemParent_);
  rewardItemParent_->SetLocalScale(glm::vec3(kinds < 3 ? 0.7f : kinds == 3 ? 0.55f : 0.375f));
}

void CustomShopItem::OnBuyButtonClicked() {
  if (!baseShop_ || !bundle_) return;
  if (!IsForSale()) return Refresh(*baseShop_);  // it has ended since the shop was opened
  baseShop_->BuyBundle(bundle_);
}

void ShowBattlePassAfterPurchase() {
  const MapsPage* map = MapsPage::Instance();
  if (!map || !map->Object().IsActive() || !IsBattlePassActive()) return;
  if (BattlePassManager::Current().RequiresToShowPassPage())
    PopupManager::Instance().ShowPopup<PopupBattlePassPage>();
}

}  // namespace Quorvel
