/*
 * Plays the farewell to an ended album: after a tap, the stickers of each set come out of the
 * book, and those the player found fly into the chest. Fill prepares the popup and keeps the
 * album; the tap starts Play, which OnFrame drives forward. Play goes through the sets one by one,
 * runs the rewards routine if it was given one, and closes the popup. The effects of one set are
 * destroyed before the next begins, because PutIntoChest finds them by card position.
 */
#include "meta/collectables/PopUpCollectablesEventEnd.h"

#include "commands/extension/SceneObjectExtension.h"
#include "commands/RectTweens.h"
#include "commands/Shakes.h"
#include "commands/time/TimeSkipManager.h"
#include "core/services/Music.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "meta/collectables/AlbumAddressables.h"
#include "meta/collectables/CollectablesSetting.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/flow/WaitFor.h"

namespace Quorvel {

COMPONENT(PopUpCollectablesEventEnd, PopupBase,
          FIELDS(getRewardsButton_, logo_, header_, pivot_, book_, chest_, stage_, fireworks_, cardEffect_,
                 positionProvider_, animProvider_),
          METHODS(OnGetRewardsButtonClicked, OnHurried, OnBookVanished))

void PopUpCollectablesEventEnd::PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) {
  const auto* data = dynamic_cast<const PopupCollectablesEventEndData*>(popupData.get());
  // The callback has to run here too, or whoever waits for the pictures would wait on without an
  // album.
  if (!data || !data->cachedCollectables) return onComplete();
  AlbumSprites::PrewarmSpritesForCollectables(std::move(onComplete), data->cachedCollectables.get());
}
void PopUpCollectablesEventEnd::ReleaseAssets() {
  if (album_) AlbumSprites::ReleaseCollectablesSprites(album_.get());
}

void PopUpCollectablesEventEnd::Fill(const PopupCollectablesEventEndData& data) {
  // Comes first, so that nothing of an earlier show is left when the popup is filled again.
  Restore();
  album_ = data.cachedCollectables;
  showRewards_ = data.showRewards;
  getRewardsButton_->Object().SetActive(true);
  FadeMusicTo(MusicType::CollectablesOverStart, false);
}

void PopUpCollectablesEventEnd::Restore() {
  // The show is dropped before the effects, since its routines hold references to them.
  show_.Clear();
  Extension::DestroyAll(collectableEffects_);
  logo_->Object().SetActive(false);
  header_->SetLocalScale(glm::vec3(1));
}
void PopUpCollectablesEventEnd::OnFrame() {
  if (!show_.Update(GetEngine().DeltaTime(), "PopUpCollectablesEventEnd")) PopupBase::OnCloseButtonClicked();
}

void PopUpCollectablesEventEnd::OnGetRewardsButtonClicked() {
  // The hidden button also marks a show that has begun, so a second tap can't start another one.
  if (!MayClose() || !getRewardsButton_->Object().ActiveSelf()) return;
  getRewardsButton_->Object().SetActive(false);
  show_.Play([this] { return Play(); });
}

Routine PopUpCollectablesEventEnd::Play() {
  // Lives in the routine's frame, so it is held until the whole show is over.
  const Busy speed = RestoreSpeed();
  FadeMusicTo(MusicType::CollectablesOverProcess, false);
  PlayAudio(SoundEffectType::StickersOverBookFly);
  stage_->SetTrigger("Begin");
  co_yield Commands::ScaleTo(header_, 0, 0.15, Ease::InOutSin());
  if (auto* skip = Service<TimeSkipManager>::Get()) skip->AllowTimeSkip(SkipType::Stickers, false);
  co_yield Commands::WaitForSeconds(0.45);
  // Without an album the loop is skipped, but the rewards still follow and the popup still closes.
  for (int i = 0; album_ && i < album_->Sets.Count(); ++i) co_yield ShowSet(i);
  PlayAudio(SoundEffectType::StickersOverBookFly);
  stage_->SetTrigger("End");
  co_yield Commands::WaitForSeconds(1.4);
  if (showRewards_) co_yield showRewards_();
  FadeMusicTo(MusicType::Menu, true);
  PopupBase::OnCloseButtonClicked();
}

Routine PopUpCollectablesEventEnd::LoadLogo(int set) {
  // The copies in both callbacks and the wait below share one answer, so loading and failing alike
  // end the wait.
  const Answer<bool> logo;
  const CollectableThemeAddressable theme(EventAddressable(album_->EventMotivesId.Value()), set);
  const auto show = WhileAlive(*this, [this, logo](const SpriteRef& sprite) {
    if (sprite) logo_->SetSprite(sprite);
    logo.Give(true);
  });
  Lookups::Assets().LoadAddressableAsset<SpriteRef>(theme.LogoSpriteAddress(), show,
                                                    [logo] { logo.Give(false); });
  // After five seconds the set goes on without its logo, as it does after a failed load.
  co_yield WaitFor(logo, 5);
  logo_->Object().SetActive(logo.Get() && *logo.Get());
  // Scaled to nothing in the same step that switches it on, so it isn't seen before ShowSet lets
  // it grow.
  logo_->Object().SetLocalScale(glm::vec3(0));
}

Routine PopUpCollectablesEventEnd::ShowSet(int set) {
  co_yield LoadLogo(set);
  PlayAudio(SoundEffectType::StickersOverShowSet);
  const auto logoScale = ToScaleRef(logo_->Object());

  const auto* saved = album_->Sets.Find(set);
  // A position without a saved set has no cards, so only the logo comes and goes.
  const int count = saved ? saved->Cards.Count() : 0;
  const PositionProvider::Positions places = positionProvider_->PositionsFor(count);
  const auto& timings = animProvider_->CollectablesOpenEffectValues();
  CommandList reveals{
      Commands::Delayed(1.0 / 6, Commands::ScaleSquashAndStretchTo(logoScale, glm::vec3(1), 1.2f, 1))};
  for (int i = 0; i < count; ++i) {
    auto& effect = *cardEffect_->Instantiate(pivot_.Get()).Get<CollectableCardEffect>();
    // Every card starts at the book with no size; PlayReveal moves it to its place and scales it
    // up.
    effect.Object().SetPosition(book_->Position());
    effect.Object().SetLocalScale(glm::vec3(0));
    // Has to come before PlayReveal, which decides by the absent mark whether to fade the card in.
    effect.SetData(*album_, set, i, true);
    collectableEffects_.emplace_back(effect);
    // The cards start one after another but run side by side: with a delay of 0.1 seconds the
    // third one starts at 0.2.
    reveals.push_back(Commands::Sequence(Commands::WaitForSecondsSafe(timings.DelayBetweenReveal() * i),
                                         effect.PlayReveal(places.Item(i), places.Scale().x)));
  }
  co_yield Commands::Parallel(std::move(reveals));
  co_yield Commands::WaitForSeconds(0.7);

  // The effects are children of the pivot and fly in its space, so the chest's position is
  // converted into it.
  const glm::vec2 target(pivot_->InverseTransformPoint(chest_->Position()));
  // The logo starts to shrink after 0.6 seconds and is gone at 0.9, while the cards fly.
  CommandList flights{Commands::Delayed(0.6, Commands::ScaleTo(logo_->Object(), 0, 0.3, Ease::InBack()))};
  for (int i = 0; i < count; ++i) {
    flights.push_back(Commands::Sequence(Commands::WaitForSecondsSafe(timings.DelayBetweenCollect() * i),
                                         PutIntoChest(i, target)));
  }
  co_yield Commands::Parallel(std::move(flights));
  // Done only when all flights are over. It also empties the places for the next set, whose cards
  // count from 0 again.
  Extension::DestroyAll(collectableEffects_);
}

Routine PopUpCollectablesEventEnd::PutIntoChest(int index, glm::vec2 place) {
  CollectableCardEffect& effect = *collectableEffects_[static_cast<std::size_t>(index)];
  constexpr float durationScale = 0.8f;
  const float duration = animProvider_->CollectablesOpenEffectValues().CollectMovementTime() * durationScale;
  // A sticker that was never found doesn't fly: it fades where it lies, without a sound or a stir
  // of the chest.
  if (effect.IsAbsent()) {
    co_yield effect.HideAbsentCard();
    co_return;
  }
  PlayAudio(SoundEffectType::StickersOverStickerCollected, {.Index = index});
  // Both sides use the same scaled duration. With a movement time of 1 second the flight takes
  // 0.8, and the sound and the chest's highlight begin at 0.64, shortly before the card arrives;
  // the highlight lasts 0.32.
  co_yield Commands::Parallel(effect.PlayCollect(place, durationScale),
                              Commands::Sequence(Commands::WaitForSeconds(duration * 0.8),
                                                 Commands::PlayAudio(SoundEffectType::StickersOverIntoChest),
                                                 Commands::PlayScaleHighlight(chest_, duration * 0.4f)));
}

}  // namespace Quorvel
