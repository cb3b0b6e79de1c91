#include "meta/offers/SpecialOfferGroup.h"

#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "meta/offers/OfferAddressable.h"
#include "meta/offers/OfferBundleLayoutProvider.h"
#include "meta/offers/OfferData.h"
#include "meta/offers/OfferSetting.h"
#include "meta/shop/purchase/Price.h"

namespace Quorvel {

COMPONENT(SpecialOfferGroup, OfferGroup,
          FIELDS(priceOverButtonText_, prices_, stockImage_, counter_, roomForStock_, roomForPrices_))

void SpecialOfferGroup::OnWake() {
  OfferGroup::OnWake();
  buttonPlace_ = UiRect::Of(BuyButton().Object())->AnchoredPosition();
  goodsPlace_ = UiRect::Of(Items().Object())->AnchoredPosition();
  badgePlace_ = UiRect::Of(badge_->Object())->AnchoredPosition();
  pricesPlace_ = prices_->AnchoredPosition();
}

// It is green whatever it costs.
void SpecialOfferGroup::UpdateBuyButton(const OfferData& data, const SolitaireProduct* product) {
  OfferGroup::UpdateBuyButton(data, product);
  BuyButton().SetLook(SharedLook().ButtonGreen(), SharedLook().GreenButtonNewFontMaterial());
  const auto price = GetPriceText(product);
  const bool isOnTop = price && data.offer->specialOffer && data.offer->specialOffer->priceOnTop;
  priceOverButtonText_->Object().SetActive(isOnTop);
  if (!isOnTop) return;
  priceOverButtonText_->SetText(*price);
  BuyButton().SetText(Translate("offer_take"));
}

void SpecialOfferGroup::SetBonusTags(const OfferData& data, const std::optional<BenefitLabel>& label) {
  OfferGroup::SetBonusTags(data, label);
  const bool showsPrices =
      priceOverButtonText_->Object().ActiveSelf() || (label && label->Type == BenefitLabelType::CrossedOut);
  UiRect::Of(badge_->Object())
      ->SetAnchoredPosition(badgePlace_ - glm::vec2(showsPrices ? roomForPrices_ : 0, 0));
  ShapeBadge(false);  // its skin brings one
  if (!label || !data.offer->specialOffer) return;
  const std::vector<std::string>& tags = data.offer->specialOffer->discountBadges;
  const auto place =
      data.offer->type == OfferType::Single ? 0 : static_cast<std::size_t>(Stocked().Index.Value());
  const std::string tag = place < tags.size() ? tags[place] : "";
  badge_->Object().SetActive(!tag.empty() || label->Type != BenefitLabelType::CrossedOut);
  badgeText_->SetText(tag.empty() ? label->Text
                                  : Extension::FormatWith(OfferText(tag), label->PercentageBonus));
}

// A single offer counts its own bundle, the others what is left of all that a player may take.
void SpecialOfferGroup::UpdateStockView(const OfferData& data) {
  OfferGroup::UpdateStockView(data);
  const QuorvelOffer& offer = *data.offer;
  const SpecialOffer special = offer.specialOffer.value_or(SpecialOffer());
  const bool isSingle = offer.type == OfferType::Single;
  const int total = isSingle                        ? Stocked().TotalStock.Value()
                    : offer.offeredProducts.empty() ? 0
                                                    : offer.offeredProducts.front().count,
            left = isSingle ? Stocked().Stock.Value() : total - data.offerSetting->CountSold();
  const bool showsStock = total > 0 && Now() == State::Open && data.offerSetting->ShowStock.Value();
  stockImage_->Object().SetActive(showsStock);
  const glm::vec2 lower(0, showsStock ? 0 : roomForStock_ / 2);
  UiRect::Of(Items().Object())->SetAnchoredPosition(goodsPlace_ - lower * 0.7f);
  UiRect::Of(BuyButton().Object())->SetAnchoredPosition(buttonPlace_ - lower);
  prices_->SetAnchoredPosition(pricesPlace_ - lower);
  counter_->Object().Parent()->SetActive(isSingle && !special.noThanks);
  if (total > 0) counter_->SetFillAmount(static_cast<float>(left) / static_cast<float>(total));
  std::string line = special.stockLine.empty() ? "" : Translate(special.stockLine);
  if (line == special.stockLine) line = Translate("genericOffers_StockAmount");  // it has no text of its own
  stockText_->SetText(Extension::FormatWith(line, left, total));
}

void SpecialOfferGroup::UpdateAddressableAssets(const OfferAddressable& skin) {
  skin.Replace(OfferPicture::PanelBG, Object().Get<UiImage>());
  if (const auto badge = skin.GetDiscountBadge(Stocked().Index.Value())) skin.Replace(*badge, badge_);
  skin.Replace(OfferPicture::StockBadge, stockImage_);
  if (counter_->Object().Parent()->ActiveSelf()) skin.Replace(OfferPicture::AmountPanel, stockImage_);
  skin.LoadFont(OfferFont::Bonus, badgeText_);
  skin.LoadFont(OfferFont::Price, oldPriceText_);
  skin.LoadFont(OfferFont::Price, priceOverButtonText_);
  skin.LoadFont(OfferFont::Timer, stockText_);
  for (const auto& item : Items().Items()) {
    skin.Replace(OfferPicture::Ray, item->Ray());
    skin.Replace(OfferPicture::ProductBackground, item->Background());
    skin.Replace(OfferPicture::ProductFrame, item->Frame());
    skin.LoadFont(OfferFont::ItemAmount, item->AmountText());
  }
}

}  // namespace Quorvel
