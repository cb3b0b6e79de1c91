#include "meta/offers/PopupSnakeLadderOffer.h"

#include "commands/ObjectRefs.h"
#include "commands/TransformTweens.h"
#include "core/types/Sounds.h"
#include "meta/offers/OfferAddressable.h"
#include "meta/offers/OfferBundleLayoutProvider.h"
#include "meta/offers/OfferSetting.h"
#include "meta/shop/purchase/Price.h"

namespace Quorvel {

COMPONENT(SnakeLadderOfferGroup, OfferGroup,
          FIELDS(animator_, lockGO_, checkMark_, panelBackground_, stockPanelImage_, lockTop_, lockBottom_,
                 checkMarkImage_),
          METHODS(AfterUnlock))
COMPONENT(PopupSnakeLadderOffer, PopupBaseOffer, FIELDS(arrows_))

// --- a step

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
                  Parallel(ScaleTo(BuyButton().Object(), 0, 0.2), ScaleTo(*checkMark_, 1, 0.2)),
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

// --- the path

// One more than there are places waits, unseen, behind the last of them.
std::vector<std::string> PopupSnakeLadderOffer::ShownBundles() const {
  std::vector<std::string> ids = PopupBaseOffer::ShownBundles();
  std::erase_if(ids,
                [this](const std::string& id) { return Data().offerSetting->Find(id)->Stock.Value() < 1; });
  if (ids.size() > Places().size() + 1) ids.resize(Places().size() + 1);
  return ids;
}

void PopupSnakeLadderOffer::RebuildView() {
  PopupBaseOffer::RebuildView();
  for (std::size_t i = 0; i < List().Count(); ++i) {
    List()[i].SetLocalScale(glm::vec3(1));
    if (i >= Places().size()) List()[i].SetActive(false);
  }
  for (std::size_t i = 0; i < arrows_.size(); ++i) {
    arrows_[i]->Object().SetActive(i + 1 < List().Count());
    arrows_[i]->Object().SetLocalScale(glm::vec3(1));
  }
}

void PopupSnakeLadderOffer::ShowSkin(const OfferAddressable& skin) {
  PopupBaseOffer::ShowSkin(skin);
  for (const auto& arrow : arrows_) skin.Replace(OfferPicture::Arrow, arrow);
}

// The steps still show how it was before the purchase.
Routine PopupSnakeLadderOffer::AfterPurchase() {
  const bool isOver = !Data().offerSetting->IsActive(*Data().offer);
  const StockedBundleSetting* first = isOver ? nullptr : Data().offerSetting->Find(Step(0).BundleId());
  if (isOver || !first || first->Stock.Value() < 1) {
    CommandList goes{Step(0).Complete()};
    for (const auto& arrow : arrows_)  // the steps come through there
      goes.push_back(Commands::Delayed(0.6, Commands::ScaleTo(arrow->Object(), 0, 0.2, Ease::InBack())));
    co_yield Commands::Parallel(std::move(goes));
    if (List().Count() > 1) PlayAudio(SoundEffectType::LadderOfferLockOpen);
    CommandList moves;
    for (std::size_t place = 0; place + 1 < List().Count(); ++place) {
      SnakeLadderOfferGroup& step = Step(place + 1);
      moves.push_back(Commands::Delayed(MoveDelay * static_cast<double>(place),
                                        place + 1 == Places().size()
                                            ? step.MoveToFront(Places()[place])
                                            : step.Move(Places()[place], place == 0)));
    }
    co_yield Commands::Parallel(std::move(moves));
  }
  if (!isOver) RebuildView();
}

}  // namespace Quorvel
