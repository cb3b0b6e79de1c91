#include "meta/offers/SnakeLadderOfferGroup.h"

#include "commands/ObjectRefs.h"
#include "commands/TransformTweens.h"
#include "meta/offers/OfferAddressable.h"
#include "meta/offers/OfferBundleLayoutProvider.h"
#include "meta/offers/OfferData.h"
#include "meta/offers/OfferSetting.h"
#include "meta/shop/purchase/Price.h"

namespace Quorvel {

COMPONENT(SnakeLadderOfferGroup, OfferGroup,
          FIELDS(animator_, lockGO_, checkMark_, panelBackground_, stockPanelImage_, lockTop_, lockBottom_,
                 checkMarkImage_),
          METHODS(AfterUnlock))

// A locked one says what it will cost.
void SnakeLadderOfferGroup::UpdateStockView(const OfferData& data) {
  animator_->Play("Rest");  // gives back what the last show has moved
  OfferGroup::UpdateStockView(data);
  const bool isUnlocked = Now() != State::Locked;
  lockGO_->SetActive(!isUnlocked);
  checkMark_->SetActive(false);
  BuyButton().Object().SetActive(true);
  BuyButton().Object().SetLocalScale(glm::vec3(1));
  SetBuyButtonSprite(isUnlocked);
  if (!isUnlocked) BuyButton().SetInteractable(false);
  const bool showsStock = data.offerSetting->ShowStock.Value() && Stocked().TotalStock.Value() > 0;
  stockPanelImage_->Object().SetActive(showsStock);
  stockText_->Object().SetActive(showsStock);
}

void SnakeLadderOfferGroup::SetBuyButtonSprite(bool isUnlocked) {
  const OfferBundleLayoutProvider& look = SharedLook();
  BuyButton().SetIgnoreDisabledSprite(true);
  BuyButton().SetLook(isUnlocked ? look.BuyButtonGreenUnlock() : look.BuyButtonGreenlock(),
                      look.GreenButtonNewFontMaterial());
}

void SnakeLadderOfferGroup::ShowLight(bool isUnlocked) {
  using enum OfferPicture;
  skin_->Replace(isUnlocked ? PanelGold : Panel, panelBackground_);
  skin_->Replace(isUnlocked ? GoldTag : PurpleTag, stockPanelImage_);
}

void SnakeLadderOfferGroup::AfterUnlock() {
  SetBuyButtonSprite(true);
  BuyButton().SetInteractable(true);
  if (skin_) ShowLight(true);
}

void SnakeLadderOfferGroup::UpdateAddressableAssets(const OfferAddressable& skin) {
  skin_ = &skin;
  ShowLight(Now() != State::Locked);
  skin.Replace(OfferPicture::LockTop, lockTop_);
  skin.Replace(OfferPicture::LockBottom, lockBottom_);
  skin.Replace(OfferPicture::CheckMark, checkMarkImage_);
  skin.LoadFont(OfferFont::Bonus, stockText_);
}

CommandDelegate SnakeLadderOfferGroup::Complete() {
  using namespace Commands;
  return Sequence(Do([this] {
                    stockPanelImage_->Object().SetActive(false);
                    checkMark_->SetActive(true);
                    checkMark_->SetLocalScale(glm::vec3(0));
                  }),
                  Parallel(ScaleTo(BuyButton().Object(), 0, 0.2), ScaleTo(*checkMark_, 1, 0.2),
                           label_ ? ScaleTo(*label_, 0, 0.2) : None()),
                  WaitForSeconds(0.3), ScaleTo(Object(), 0, 0.4));
}

CommandDelegate SnakeLadderOfferGroup::Move(const glm::vec2& finalPosition, bool unLock) {
  const auto open = [this] { animator_->SetTrigger(CompleteTrigger); };
  return Commands::Parallel(
      Commands::ChangeTo(ToAnchorRef(UiRect::Of(Object())), finalPosition, 0.3),
      unLock ? Commands::Sequence(Commands::Do(open), Commands::WaitForSeconds(0.9)) : Commands::None());
}

CommandDelegate SnakeLadderOfferGroup::MoveToFront(const glm::vec2& finalPosition) {
  return Commands::Sequence(Commands::Do([this, finalPosition] {
                              Object().SetActive(true);
                              Object().SetLocalScale(glm::vec3(0));
                              UiRect::Of(Object())->SetAnchoredPosition(finalPosition);
                            }),
                            Commands::ScaleTo(Object(), 1, 0.4));
}

}  // namespace Quorvel
