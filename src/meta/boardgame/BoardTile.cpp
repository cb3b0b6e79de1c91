#include "meta/boardgame/BoardTile.h"

#include "core/services/Audio.h"
#include "core/types/Sounds.h"
#include "meta/boardgame/BoardProgressionItemUI.h"
#include "meta/rewards/ShortRewardTransition.h"
#include "player/Bundles.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(BoardTile, Component,
          FIELDS(tile_, tileShadow_, overlay_, reward_, rewardShadow_, rewardHolder_, animator_, coins_,
                 cupParticles_, goodAssetProvider_),
          METHODS(PlayRewardBeamSound))

namespace {

using enum BoardPath::Style;
using SkinPicture = BoardGameAddressable::Picture;

// The stones that are passed sound as a melody, which begins anew with each figure.
constexpr int rewardsBeamSoundSequence[] = {1, 2, 3, 4, 2, 1, 3};
std::size_t beamSound = 0;

// The amounts from which on gold has its three pictures.
constexpr int goldPictures[] = {1, 2, 4};

}  // namespace

void BoardTile::OnWake() { animator_->SetKeepsStateWhileDisabled(true); }

void BoardTile::SetStyleValues(std::shared_ptr<const BoardGameAddressable> skin, BoardPath::Style style,
                               int chapter, bool isFinish) {
  skin_ = std::move(skin);
  style_ = style;
  chapter_ = chapter;
  isFinish_ = isFinish;
}

std::string BoardTile::TileKey() const {
  switch (style_) {
    case StartUp:
    case StartLeft:
      return skin_->TileStartLeft(chapter_);
    case StartDown:
    case StartRight:
      return skin_->TileStartDown(chapter_);
    case End:
      return skin_->KeyOf(SkinPicture::TileEnd);
    case FinishLineVertical:
    case FinishLineHorizontal:
      return skin_->KeyOf(SkinPicture::TileFinishLine);
    default:
      break;
  }
  if (isFinish_) return skin_->KeyOf(SkinPicture::TileFinish);
  switch (color_) {
    case RewardColor::Regular:
      return skin_->KeyOf(SkinPicture::TileRewardRegular);
    case RewardColor::Medium:
      return skin_->KeyOf(SkinPicture::TileRewardMedium);
    case RewardColor::Top:
      return skin_->KeyOf(SkinPicture::TileRewardTop);
    case RewardColor::None:
      break;
  }
  return skin_->TileEmpty(chapter_);
}
bool BoardTile::IsMirrored() const {
  return style_ == StartUp || style_ == StartRight || style_ == FinishLineHorizontal;
}

void BoardTile::UpdateImage(bool isReward) {
  const std::string key = TileKey();
  const Handle<UiImage> image = isReward ? overlay_ : tile_;
  image->Object().SetLocalScale({IsMirrored() ? -1 : 1, 1, 1});
  if (isReward) usedAddress_ = key;
  Lookups::Assets().LoadOnImage(
      key, image,
      [self = Handle(*this), image, isReward](const std::string& address, const SpriteRef& sprite) {
        if (!self || (isReward && address != self->usedAddress_)) return false;
        image->SetSprite(sprite);
        image->SetNativeSize();
        return true;
      });
  // That of a line would fall on the stone behind it.
  if (style_ == FinishLineVertical || style_ == FinishLineHorizontal) return tileShadow_->SetEnabled(false);
  const bool isBig = style_ == StartUp || style_ == StartLeft || style_ == StartDown ||
                     style_ == StartRight || style_ == End;
  const auto show = [shadow = tileShadow_](const SpriteRef& sprite) {
    shadow->SetSprite(sprite);
    shadow->SetNativeSize();
  };
  const SkinPicture picture = isBig ? SkinPicture::TileBigShadow : SkinPicture::TileShadow;
  Lookups::Assets().LoadOnImage(skin_->KeyOf(picture), tileShadow_, show);
}

// --- what lies on it

void BoardTile::ShowRewardSprite(const SpriteRef& sprite, float scale) {
  for (const Handle<UiImage>& image : {reward_, rewardHolder_}) {
    image->SetSprite(sprite);
    image->Object().SetLocalScale(glm::vec3(scale));
  }
  reward_->SetEnabled(true);
}
void BoardTile::SetRewardAlpha(float alpha) {
  reward_->SetAlpha(alpha);
  rewardShadow_->SetAlpha(alpha);
}

bool BoardTile::PlaceReward(const Bundle& bundle, RewardColor color, bool isNew) {
  isGold_ = false;
  color_ = RewardColor::None;
  UpdateImage(false);
  const GoodList goods = ShownGoods(bundle);
  if (goods.empty()) return false;

  color_ = color;
  UpdateImage(true);
  overlay_->SetAlpha(color == RewardColor::None || isNew ? 0.0f : 1.0f);
  dollarValue_ = static_cast<float>(DollarValueOf(bundle).ToDouble());
  const auto& [good, amount] = goods.front();
  realAmount_ = amount;
  isGold_ = good == GoodKind(GoodTypes::Gold);
  const SpritePair sprites = goodAssetProvider_->GetBoardGameAssets(
      good, isGold_ ? goldPictures[GoodAssetProvider::GoldSizeOf(dollarValue_)] : amount);
  singleAsset_ = goodAssetProvider_->GetBoardGameAssets(good, 1).first;
  showAsParticleItems_ = sprites.first != singleAsset_;
  ShowRewardSprite(sprites.first, sprites.second ? 1.0f : 0.6f);
  rewardShadow_->SetSprite(sprites.second);
  rewardShadow_->SetEnabled(sprites.second != nullptr);
  SetRewardAlpha(overlay_->Tint().A);
  return true;
}

void BoardTile::PlaceFinishCup(bool isNew) {
  const auto show = [self = Handle(*this)](const SpriteRef& sprite) {
    if (self) self->ShowRewardSprite(sprite, 1);
  };
  Lookups::Assets().LoadOnImage(skin_->TileEndCup(chapter_), reward_, show);
  Lookups::Assets().LoadOnImage(skin_->TileEndCupShadow(chapter_), rewardShadow_);
  SetRewardAlpha(isNew ? 0.0f : 1.0f);
  isFinishCup_ = true;
  cupParticles_->SetActive(true);
}

bool BoardTile::ShouldShowReward() const { return HasPrize() && reward_->Tint().A <= 0; }

void BoardTile::ShowColor() { overlay_->SetAlpha(color_ == RewardColor::None ? 0.0f : 1.0f); }
void BoardTile::ShowReward() {
  if (!ShouldShowReward()) return;
  ShowColor();
  SetRewardAlpha(1);
  animator_->SetTrigger(isFinishCup_ ? "BeamTrophy" : "BeamReward");
}

CommandDelegate BoardTile::TakeReward(Handle<BoardProgressionItemUI> cupTarget,
                                      Handle<SceneObject> customTarget, std::function<void()> onCustomHit) {
  dollarValue_ = 0;
  reward_->SetEnabled(false);
  rewardShadow_->SetEnabled(false);
  color_ = RewardColor::None;
  SceneObject& object = goodAssetProvider_->GetShortRewardTransitionPrefab()->Instantiate(&Object());
  object.SetPosition(reward_->Object().Position());
  auto* flying = object.Get<ShortRewardTransition>();
  flying->SetRewardSprite(reward_->GetSprite());
  UpdateImage(false);
  animator_->SetTrigger("Collect");
  if (isGold_) {
    overlay_->SetAlpha(0);
    return flying->CollectGoldReward(realAmount_, -1.15f);
  }
  const Handle<SceneObject> target = cupTarget ? Handle(cupTarget->Object()) : customTarget;
  auto onHit = [self = Handle(*this), cupTarget, onCustomHit = std::move(onCustomHit)] {
    if (cupTarget) cupTarget->SetActive(true, true);
    if (self) self->overlay_->SetAlpha(0);
    if (onCustomHit) onCustomHit();
  };
  if (isFinishCup_ || !showAsParticleItems_) return flying->CollectReward(true, target, std::move(onHit));
  return flying->CollectRewardsCloud(realAmount_, singleAsset_, reward_->Object().Position(), target,
                                     std::move(onHit), 0.65f);
}

// --- how it moves

void BoardTile::Jump() {
  const bool isHidden = ShouldShowReward();
  if (isHidden) ShowColor();
  animator_->SetTrigger(!isHidden ? "Jump" : isFinishCup_ ? "TileFlipRound" : "TileFlip");
}
void BoardTile::Bounce(bool start, bool high) {
  animator_->SetTrigger(high ? start ? "JumpStartReward" : "JumpEndReward" : start ? "JumpStart" : "JumpEnd");
}
void BoardTile::SpawnTile(bool active) {
  Object().SetActive(true);
  animator_->SetTrigger(active ? "Spawn" : "Despawn");
}
void BoardTile::Activate() {
  Object().SetActive(true);
  animator_->Play("Rest");
}
void BoardTile::FinishGlow() { animator_->SetTrigger("FinishGlow"); }
void BoardTile::ShowPlayerSpawn() {
  animator_->SetTrigger("PlayerSpawn");
  beamSound = 0;
}

void BoardTile::PlayRewardBeamSound() {
  PlayAudio(SoundEffectType::BGTilePriceLanding, {.Index = rewardsBeamSoundSequence[beamSound]});
  beamSound = (beamSound + 1) % std::size(rewardsBeamSoundSequence);
}

void BoardTile::BurstGold(int amount) {
  coins_->Object().SetActive(true);
  coins_->Emit(amount);
}

}  // namespace Quorvel
