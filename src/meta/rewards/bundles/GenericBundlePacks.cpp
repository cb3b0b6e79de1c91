#include "meta/rewards/bundles/GenericBundlePacks.h"

#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "core/types/SpriteAsset.h"
#include "meta/rewards/bundles/BundleArrangement.h"

namespace Quorvel {

COMPONENT(GenericBundleGiftStickerPack, Component,
          FIELDS(iconImage_, bonusCardIcon_, amountTextField_, stickerStars_, bonusAmountText_,
                 bonusPackObject_, goodAssetProvider_))
COMPONENT(GenericBundleDicePack, Component, FIELDS(amountTextField_))

namespace {

std::string TextOf(int packs) { return Extension::FormatWith(Translate("genericOffers_PackAmount"), packs); }

int DiceOf(const Bundle* bundle) { return bundle ? AmountOf(*bundle, GoodTypes::Dice) : 0; }

}  // namespace

void GenericBundleGiftStickerPack::UpdateItem(const Bundle& bundle, const Bundle* bonusBundle) {
  const auto pack = ShownCardPack(bundle), bonus = bonusBundle ? ShownCardPack(*bonusBundle) : std::nullopt;
  const auto& shown = pack ? pack : bonus;
  Object().SetActive(shown.has_value());
  if (!shown) return;
  const auto& [kind, amount] = *shown;
  iconImage_->SetSprite(goodAssetProvider_->GetPackIcon(kind));
  amountTextField_->SetText((pack ? "" : "+") + TextOf(amount));
  stickerStars_->SetText(GetGoldenStarSprite(StarsOf(kind)));
  bonusPackObject_->SetActive(pack && bonus);
  if (!pack || !bonus) return;
  bonusCardIcon_->SetSprite(goodAssetProvider_->GetPackIcon(bonus->first));
  bonusAmountText_->SetText("+" + TextOf(bonus->second));
}

void GenericBundleDicePack::UpdateItem(const Bundle& bundle, const Bundle* bonusBundle) {
  const int dice = DiceOf(&bundle) + DiceOf(bonusBundle);
  Object().SetActive(dice > 0);
  amountTextField_->SetText("+" + TranslatePlural("dicePackAmount", dice));
}

}  // namespace Quorvel
