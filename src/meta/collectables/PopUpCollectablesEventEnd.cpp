#include "meta/collectables/PopUpCollectablesEventEnd.h"

#include "commands/RectTweens.h"
#include "core/services/Music.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "framework/DataFramework.h"
#include "meta/collectables/AlbumAddressables.h"
#include "meta/collectables/CollectablesSetting.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/flow/WaitFor.h"

namespace Quorvel {

COMPONENT(PopUpCollectablesEventEnd, PopupBase,
          FIELDS(getRewardsButton_, logo_, pivot_, book_, chest_, stage_, cardEffect_, positionProvider_,
                 animProvider_),
          METHODS(OnGetRewardsButtonClicked, OnHurried))

namespace {

void FadeMusicTo(MusicType music, bool startOnLastPosition) {
  if (auto* player = Service<IMusic>::Get()) player->CrossFadeMusicTo(music, startOnLastPosition, 0.5);
}

}  // namespace

void PopUpCollectablesEventEnd::PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) {
  const auto* data = dynamic_cast<const PopupCollectablesEventEndData*>(popupData.get());
  if (!data || !data->cachedCollectables) return onComplete();
  AlbumSprites::PrewarmSpritesForCollectables(std::move(onComplete), data->cachedCollectables.get());
}
void PopUpCollectablesEventEnd::ReleaseAssets() {
  if (album_) AlbumSprites::ReleaseCollectablesSprites(album_.get());
}

void PopUpCollectablesEventEnd::Fill(const PopupCollectablesEventEndData& data) {
  Restore();
  album_ = data.cachedCollectables;
  getRewardsButton_->Object().SetActive(true);
  FadeMusicTo(MusicType::CollectablesOverStart, false);
}

void PopUpCollectablesEventEnd::Restore() {
  show_.Clear();
  ClearCards();
  logo_->Object().SetActive(false);
}
void PopUpCollectablesEventEnd::ClearCards() {
  for (const Handle<CollectableCardEffect>& effect : std::exchange(collectableEffects_, {})) {
    if (effect) effect->Object().Destroy();
  }
}

void PopUpCollectablesEventEnd::OnFrame() {
  if (!show_.Update(GetEngine().DeltaTime(), "PopUpCollectablesEventEnd")) PopupBase::OnCloseButtonClicked();
}

void PopUpCollectablesEventEnd::OnGetRewardsButtonClicked() {
  if (!MayClose() || !getRewardsButton_->Object().ActiveSelf()) return;
  getRewardsButton_->Object().SetActive(false);
  show_.Play([this] { return Play(); });
}

Routine PopUpCollectablesEventEnd::Play() {
  FadeMusicTo(MusicType::CollectablesOverProcess, false);
  PlayAudio(SoundEffectType::StickersOverBookFly);
  stage_->SetTrigger("Begin");
  co_yield Commands::WaitForSeconds(0.6);
  for (int i = 0; album_ && i < album_->Sets.Count(); ++i) co_yield ShowSet(i);
  PlayAudio(SoundEffectType::StickersOverBookFly);
  stage_->SetTrigger("End");
  co_yield Commands::WaitForSeconds(1);
  FadeMusicTo(MusicType::Menu, true);
  PopupBase::OnCloseButtonClicked();
}

Routine PopUpCollectablesEventEnd::ShowSet(int set) {
  const Answer<bool> logo;
  const CollectableThemeAddressable theme(EventAddressable(album_->EventMotivesId.Value()), set);
  DataFramework::Instance()->Addressable().LoadAddressableAsset<SpriteRef>(
      theme.LogoSpriteAddress(),
      WhileAlive(*this,
                 [this, logo](const SpriteRef& sprite) {
                   if (sprite) logo_->SetSprite(sprite);
                   logo.Give(true);
                 }),
      [logo] { logo.Give(false); });
  co_yield WaitFor(logo, 5);
  logo_->Object().SetActive(logo.Get() && *logo.Get());
  PlayAudio(SoundEffectType::StickersOverShowSet);

  const auto* saved = album_->Sets.Find(fmt::format("{}", set));
  const int count = saved ? saved->Cards.Count() : 0;
  const PositionProvider::Positions places = positionProvider_->PositionsFor(count);
  const auto& timings = animProvider_->CollectablesOpenEffectValues();
  CommandList reveals{Commands::SwitchState(logo_->Object(), false, 0.4f)}, flights;
  for (int i = 0; i < count; ++i) {
    auto& effect = *cardEffect_->Instantiate(pivot_.Get()).Get<CollectableCardEffect>();
    effect.Object().SetPosition(book_->Position());
    effect.Object().SetLocalScale(glm::vec3(0));
    effect.SetData(*album_, set, i, true);
    collectableEffects_.emplace_back(effect);
    reveals.push_back(Commands::Sequence(Commands::WaitForSecondsSafe(timings.DelayBetweenReveal() * i),
                                         effect.PlayReveal(places.Item(i), places.Scale().x)));
  }
  co_yield Commands::Parallel(std::move(reveals));
  co_yield Commands::WaitForSeconds(0.7);

  const glm::vec2 target(pivot_->InverseTransformPoint(chest_->Position()));
  for (int i = 0; i < count; ++i) {
    CollectableCardEffect& effect = *collectableEffects_[static_cast<std::size_t>(i)];
    flights.push_back(Commands::Sequence(
        Commands::WaitForSecondsSafe(timings.DelayBetweenCollect() * i),
        effect.IsAbsent() ? CommandDelegate(effect.HideAbsentCard()) : effect.PlayCollect(target, i, 0.8f)));
  }
  flights.push_back(Commands::SwitchState(logo_->Object(), true, 0.4f, 0.3f));
  co_yield Commands::Parallel(std::move(flights));
  PlayAudio(SoundEffectType::StickersOverIntoChest);
  ClearCards();
}

}  // namespace Quorvel
