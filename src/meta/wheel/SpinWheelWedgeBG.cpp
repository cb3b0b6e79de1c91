/*
 * Dresses one wedge from its bundle and lights it when it wins. SetWedge takes the first of the
 * shown goods as kind and amount, and the picture, texts and queries such as IsGold follow from
 * these. Highlight and flight come later; another SetWedge brings the reward canvas back from its
 * flight.
 */
#include "meta/wheel/SpinWheelWedgeBG.h"

#include "core/extension/Extensions.h"
#include "meta/wheel/LuckyWheelAddressable.h"
#include "player/Bundles.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(SpinWheelWedgeBG, Component,
          FIELDS(rewardCanvas_, highlight_, rays_, background_, glow_, rewardImage_, raysBack_, wedgeJackpot_,
                 rewardText_, jackpotText_, animator_, goodAssetProvider_),
          METHODS(SetWhiteWedge, FadeOutReward, ShowHighlight, FlyAwayReward))

void SpinWheelWedgeBG::OnEnabled() { highlight_->Object().SetActive(false); }

void SpinWheelWedgeBG::SetWedge(LuckyWheel::WedgeType wedgeType, const Bundle& bundle,
                                const LuckyWheelAddressable* skin) {
  const GoodList goods = ShownGoods(bundle);
  // Must be set before IsGold and PictureOf are used below. A bundle with nothing to show counts
  // as 0 gold.
  std::tie(goodType_, amount_) = goods.empty() ? std::pair(GoodKind(GoodTypes::Gold), 0) : goods.front();
  rewardCanvas_->SetSorting({});
  rewardCanvas_->SetFree(false);
  if (skin) {
    using enum LuckyWheelAddressable::Picture;
    auto& assets = Lookups::Assets();
    assets.LoadOnImage(skin->KeyOf(Rays_Back), raysBack_);
    assets.LoadOnImage(skin->KeyOf(LuckyWheelAddressable::Picture::WedgeJackpot), wedgeJackpot_);
    assets.LoadOnImage(skin->KeyOf(WedgeGlow), glow_);
  }
  const bool isWhite = wedgeType == LuckyWheel::WedgeType::White;
  rewardImage_->SetSprite(PictureOf(bundle));
  rewardImage_->Object().SetActive(!isWhite);
  jackpotText_->Object().SetActive(isWhite && IsGold());
  // IsJackpot reads whether jackpotText_ is active, so this has to follow the line above. A white
  // wedge without gold keeps this text, though its picture is hidden.
  rewardText_->Object().SetActive(!IsJackpot());
  const std::string amount = Extension::AsGoldString(amount_);
  jackpotText_->SetText(amount);
  rewardText_->SetText(IsGold() ? amount : amount + "x");
}

SpriteRef SpinWheelWedgeBG::PictureOf(const Bundle& bundle) const {
  const std::vector<SpriteRef>& sprites = goodAssetProvider_->GetLuckyWheelSprites(goodType_);
  if (sprites.empty()) return nullptr;
  if (!IsGold()) return sprites.front();
  const std::size_t size = GoodAssetProvider::GoldSizeOf(DollarValueOf(bundle).ToDouble());
  // Sizes beyond the last picture share it: with four pictures, size 6 takes index 3.
  return sprites[std::min(size, sprites.size() - 1)];
}

void SpinWheelWedgeBG::SetWidth(float factor) {
  // The highlight is scaled along, so that it still covers the ground.
  for (SceneObject* ground : {&background_->Object(), &highlight_->Object()})
    ground->SetLocalScale({factor, 1, 1});
}

void SpinWheelWedgeBG::ShowHighlight(bool withRays) {
  Object().SetAsLastSibling();
  highlight_->Object().SetActive(true);
  rays_->SetActive(withRays);
  highlight_->SetAlpha(withRays ? 1 : NormalRewardHighlightAlpha);
}

void SpinWheelWedgeBG::FlyAwayReward() {
  rewardCanvas_->SetSorting({.SortingLayer = "Top", .Order = 30100});
  rewardCanvas_->SetFree(true);
  animator_->Play(SWRewardFlyTrigger);
}

}  // namespace Quorvel
