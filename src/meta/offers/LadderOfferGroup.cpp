#include "meta/offers/LadderOfferGroup.h"

#include "base/Random.h"
#include "commands/extension/SceneObjectExtension.h"
#include "commands/TransformTweens.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "meta/offers/OfferData.h"
#include "meta/offers/OfferSetting.h"
#include "meta/shop/purchase/Price.h"

namespace Quorvel {

RECORD(LadderOfferGroup::TierAssets, panel, frame, completion, curtain, curtainIconBack, curtainIcon)
COMPONENT(LadderOfferGroup, OfferGroup,
          FIELDS(coveredGO_, uncoveredGO_, locksGO_, unlockedPanelGO_, lockNewGO_, arrow_, chainedArrow_,
                 nextTierRectTransform_, buyButtonRect_, keysParent_, lockedPriceGO_, keyTemplate_,
                 bundleKeyItemTemplate_, tierText_, unlockPanelText_, lockedPriceText_, animator_,
                 contentPanel_, curtainIconBackImage_, curtainIconImage_, curtainImage_, frameImage_,
                 soldImage_, lockedPanel_, tierAssets_, keyItemSprite_, lockedPanelSprite_,
                 freeLockedPanelSprite_, assetProvider_))

namespace {

void Show(UiImage& image, const SpriteRef& sprite) {
  image.SetEnabled(sprite != nullptr);
  if (sprite) image.SetSprite(sprite);
}

}  // namespace

void LadderOfferGroup::OnWake() {
  OfferGroup::OnWake();
  heightWithArrows_ = UiRect::Of(Object())->Size().y;
  goodsPlace_ = UiRect::Of(Items().Object())->AnchoredPosition();
  goodsScale_ = Items().Object().LocalScale();
}

// --- filling

void LadderOfferGroup::SetContent(PopupBaseOffer& popup, const OfferData& data, const std::string& bundleId,
                                  const OfferAddressable* skin) {
  isNewLadder_ = data.offer->type == OfferType::NewLadder;
  if (const StockedBundleSetting* tier = data.offerSetting->Find(bundleId)) {
    isLast_ = tier->Index.Value() + 1 == std::ssize(data.offerSetting->InOrder());
    covered_ = tier->IsCovered.Value() && tier->Index.Value() > 0;
  }
  OfferGroup::SetContent(popup, data, bundleId, skin);
}

BundleStyle LadderOfferGroup::StyleOf(const OfferData& data) const {
  BundleStyle style = OfferGroup::StyleOf(data);
  if (isLast_ || Stocked().TotalStock.Value() < 1 || isNewLadder_) return style;
  style.extraGoods.push_back(
      {.itemTemplate = bundleKeyItemTemplate_, .iconSprite = keyItemSprite_, .onCreated = [this](auto& item) {
         if (auto* key = dynamic_cast<GenericBundleKeyItem*>(&item))
           key->Setup([self = Handle<const LadderOfferGroup>(*this)] {
             return self ? self->FirstEmptyKey() : nullptr;
           });
       }});
  return style;
}

void LadderOfferGroup::UpdateBuyButton(const OfferData& data, const SolitaireProduct* product) {
  constexpr float wide = 480, usual = 311, narrowGoods = 0.8f;
  const bool isWide = data.offer->useWideActiveButton;
  buyButtonRect_->SetSize(0, isWide ? wide : usual);
  UiRect::Of(Items().Object())
      ->SetAnchoredPosition(goodsPlace_ - glm::vec2(isWide ? (wide - usual) / 2 : 0, 0));
  Items().Object().SetLocalScale(goodsScale_ * (isWide ? narrowGoods : 1));
  OfferGroup::UpdateBuyButton(data, product);
  lockedPriceText_->SetText(GetPriceText(product).value_or("…"));
  const bool isFree = GetPriceKind(product) == PriceKind::Free;
  lockedPanel_->SetSprite(isFree && freeLockedPanelSprite_ ? freeLockedPanelSprite_ : lockedPanelSprite_);
}

void LadderOfferGroup::SetBonusTags(const OfferData& data, const std::optional<BenefitLabel>& label) {
  OfferGroup::SetBonusTags(data, Stocked().Stock.Value() > 0 ? label : std::nullopt);
  if (label_ && covered_) label_->SetActive(false);
}

void LadderOfferGroup::UpdateStockView(const OfferData& data) {
  animator_->Play("Rest");  // gives back what the last show has moved
  OfferGroup::UpdateStockView(data);
  const bool isSoldOut = Now() == State::SoldOut;
  coveredGO_->SetActive(covered_);
  uncoveredGO_->SetActive(!covered_);
  nextTierRectTransform_->Object().SetActive(!isLast_);
  UiRect::Of(Object())->SetSize(1, heightWithArrows_ - (isLast_ ? ArrowExtraHeight : 0));
  locksGO_->SetActive(!isSoldOut && !isNewLadder_);
  unlockedPanelGO_->SetActive(isSoldOut);
  ShowKeys();
  UpdateTierArt();
  ShowStyle();
}

void LadderOfferGroup::ShowKeys() {
  Extension::DestroyAll(offerKeys_);
  const int total = Stocked().TotalStock.Value(), sold = total - Stocked().Stock.Value();
  constexpr int mostKeys = 100;  // far more than there is room for; the number comes from outside
  for (int i = 0; i < std::min(total, mostKeys); ++i) {
    offerKeys_.emplace_back(*keyTemplate_->Instantiate(keysParent_.Get()).Get<LadderOfferKey>());
    offerKeys_.back()->SetIsFilled(i < sold);
  }
}

LadderOfferKey* LadderOfferGroup::FirstEmptyKey() const {
  const auto key = std::ranges::find_if(offerKeys_, [](const auto& one) { return one && !one->IsFilled(); });
  return key == offerKeys_.end() ? nullptr : key->Get();
}

void LadderOfferGroup::UpdateTierArt() {
  if (tierAssets_.empty()) return;
  const auto frame = static_cast<std::size_t>(std::max(0, Stocked().FrameType.Value()));
  const TierAssets &art = tierAssets_[std::min(frame, tierAssets_.size() - 1)], &first = tierAssets_.front();
  Show(*curtainIconBackImage_, art.curtainIconBack);
  Show(*curtainIconImage_, art.curtainIcon);
  Show(*curtainImage_, art.curtain);
  Show(*frameImage_, art.frame);
  Show(*contentPanel_, art.panel ? art.panel : first.panel);
  Show(*soldImage_, art.completion ? art.completion : first.completion);
  const int number = Stocked().Index.Value() + 1;
  tierText_->SetText(Extension::FormatWith(Translate("ladderOffer_tier"), number));
  unlockPanelText_->SetText(Extension::FormatWith(Translate("ladderOffer_tierComplete"), number + 1));
}

void LadderOfferGroup::ShowStyle() {
  arrow_->SetActive(!isNewLadder_);
  chainedArrow_->SetActive(isNewLadder_);
  keysParent_->SetActive(!isNewLadder_);
  lockNewGO_->SetActive(isNewLadder_ && Now() == State::Locked);
  curtainIconBackImage_->Object().SetActive(!isNewLadder_);  // the lock hangs there
  constexpr glm::vec2 onCurtain(0, -10), onPrice(398, -62);
  UiRect::Of(*lockNewGO_)->SetAnchoredPosition(covered_ ? onCurtain : onPrice);
  if (isNewLadder_ && Now() == State::Locked) contentPanel_->SetEnabled(false);  // dark
  oldPriceText_->SetStyle(Now() == State::Locked ? "muted" : "price old");       // on a dark panel
  constexpr Color faded(0.7f, 0.7f, 0.7f, 1);
  constexpr Color inTheDusk(0.36f, 0.56f, 0.66f, 1);
  contentPanel_->SetTint(isNewLadder_ && Now() == State::SoldOut   ? faded
                         : !isNewLadder_ && Now() == State::Locked ? inTheDusk
                                                                   : Color());
}

// --- playing

void LadderOfferGroup::Play(const char* trigger) {
  idleLockQueue_ = std::make_unique<CommandQueue>();
  isPlaying_ = true;
  animator_->SetTrigger(trigger);
}

CommandDelegate LadderOfferGroup::End() {
  return Commands::Do([this] { isPlaying_ = false; });
}

CommandDelegate LadderOfferGroup::Complete() {
  using namespace Commands;
  return Sequence(
      Do([this] { Play(isNewLadder_ ? CompleteNewTrigger : CompleteTrigger); }),
      Parallel(WaitForSeconds(isNewLadder_ ? 2 : 3.3333333), label_ ? SwitchState(*label_, true) : None(),
               Delayed(0.5, Do([this] { Items().PutBack(); }))),  // they fade in, below the seal
      End());
}

void LadderOfferGroup::Reveal() {
  uncoveredGO_->SetActive(true);
  SceneObject& cloud = assetProvider_->MagicCloudDisappear()->Instantiate(&Object());
  cloud.SetPosition(coveredGO_->Position());
  cloud.SetLocalScale(glm::vec3(100));
  coveredGO_->SetActive(false);
}

CommandDelegate LadderOfferGroup::Unlock(CommandDelegate scrollCommands) {
  using namespace Commands;
  const auto showButton = [this] {
    BuyButton().Object().SetActive(true);
    return SwitchState(BuyButton().Object());
  };
  return Sequence(
      Do([this] {
        contentPanel_->SetEnabled(true);
        contentPanel_->SetTint({});  // its light goes on
        Play(isNewLadder_ ? UnlockNewTrigger : covered_ ? UncoverTrigger : UnlockTrigger);
      }),
      isNewLadder_ ? Delayed(1.8333333, Do([this] { Reveal(); })) : None(),
      Parallel(
          Defer(showButton), SwitchState(*lockedPriceGO_, true), WaitForSeconds(covered_ ? 3.2 : 1.9166666),
          Delayed(covered_ ? 1.2833333 : 0,
                  Sequence(std::move(scrollCommands), label_ && covered_ ? SwitchState(*label_) : None()))),
      End());
}

// The lock on the way behind the open step reminds of what it keeps.
void LadderOfferGroup::OnFrame() {
  if (idleLockQueue_->HasWork()) {
    idleLockQueue_->Update(GetEngine().DeltaTime());
    return;
  }
  if (isPlaying_ || isNewLadder_ || Now() != State::Open || isLast_) return;
  using namespace Commands;
  idleLockQueue_->Enqueue(WaitForSeconds(Random::Shared().Range(3.0f, 5.0f)),
                          Do([this] { animator_->SetTrigger(LockShakeTrigger); }), WaitForSeconds(1.5));
}

}  // namespace Quorvel
