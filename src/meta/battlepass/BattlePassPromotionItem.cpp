/*
 * Offers the golden pass in a panel with the pass's own pictures and the rewards of its activation
 * bundle. Refresh decides whether the panel shows at all and fills it, and a tap on the button
 * opens the purchase popup. When that popup's follow-up finds the pass bought, the panel hides
 * itself.
 */
#include "meta/battlepass/BattlePassPromotionItem.h"

#include "commands/extension/SceneObjectExtension.h"
#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "core/services/Store.h"
#include "meta/battlepass/BattlePass.h"
#include "meta/battlepass/BattlePassAddressable.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/battlepass/PopUpBattlePassPurchase.h"
#include "meta/rewards/RewardItem.h"
#include "player/Bundles.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(BattlePassPromotionItem, Component,
          FIELDS(panelBG_, chestBox_, title_, titleText_, description_, plusIcon_, rewardItemsParent_,
                 rewardItemTemplate_),
          METHODS(OnActivateButtonClicked))

std::size_t ShowRewardItems(const Bundle& bundle, const TemplateRef& item, SceneObject& parent) {
  // Clearing first lets Refresh run again without piling new items on the old ones.
  Extension::DestroyChildren(parent);
  const GoodList goods = ShownGoods(bundle);
  for (const auto& [good, amount] : goods) item->Instantiate(&parent).Get<RewardItem>()->Set(good, amount);
  return goods.size();
}

void BattlePassPromotionItem::Refresh() {
  const auto pass = BattlePassManager::Current().BattlePassConfig();
  // The test for a pass comes first, because the lines below read from it only when this is true.
  // Skin and bundle stay empty otherwise, which hides the panel.
  const bool isForSale =
      pass && CanGrantBattlePassOrbs() && !IsBattlePassPurchased() && IStorePrices::AreReady();
  const auto skin = isForSale ? BattlePassAddressable::Get(*pass) : nullptr;
  const std::optional<Bundle> bundle = isForSale ? pass->GetBattlePassActivationBundle() : std::nullopt;
  Object().SetActive(skin && bundle);
  if (!skin || !bundle) return;
  using enum BattlePassAddressable::Picture;
  skin->LoadOnImage(PromotionPanelBG, panelBG_);
  skin->LoadOnImage(FinalRewardChestBox, chestBox_);
  skin->LoadOnImage(TitleStraight, title_);
  titleText_->SetText(skin->LocalizedName());
  description_->SetText(
      pass->promotionTag.empty() ? "" : Extension::AsTextWithHighlights(Translate(pass->promotionTag)));
  const std::size_t count = ShowRewardItems(*bundle, rewardItemTemplate_, *rewardItemsParent_);
  plusIcon_->SetActive(count > 0);
  // Two in a row, and all rows in the place of one.
  const auto rows = static_cast<float>((count + 1) / 2);
  // None or one item gets 0.8. Two to four items get 0.9 / 2 = 0.45, as a single row is counted as
  // two, and five items make three rows and get 0.3.
  rewardItemsParent_->SetLocalScale(glm::vec3(count < 2 ? 0.8f : 0.9f / std::max(rows, 2.0f)));
}

void BattlePassPromotionItem::OnActivateButtonClicked() {
  // Asked again at the tap, since the answer that Refresh got may be out of date by now.
  if (!IStorePrices::AreReady()) {
    PopupManager::Instance().ShowPurchaseUnavailabilityPU();
    return;
  }
  auto data = std::make_shared<BattlePassData>();
  data->reason = BattlePassData::Placement::EndGamePromotion;
  // Tied to this item, which may be gone before the popup has finished. If the player did not buy,
  // the panel stays for another try.
  data->AfterAction = WhileAlive(*this, [this] {
    if (IsBattlePassPurchased()) Object().SetActive(false);
  });
  PopupManager::Instance().ShowPopup<PopUpBattlePassPurchase>(data);
}

}  // namespace Quorvel
