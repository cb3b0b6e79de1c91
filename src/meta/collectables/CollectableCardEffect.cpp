/*
 * Flies a sticker card along Bezier curves: out of a pack, out of the book, or into a target where
 * it shrinks away. SetData comes first, because it decides whether the card is absent or new, and
 * the routines branch on that. PlayShow brings a card that lies on its back and flips it, while
 * PlayReveal brings one whose front is already up. An absent card is faded in and out by its
 * alpha, so PlayReveal and HideAbsentCard belong together.
 */
#include "meta/collectables/CollectableCardEffect.h"

#include "commands/Curves.h"
#include "core/types/Sounds.h"
#include "meta/collectables/CollectablesSetting.h"
#include "presentation/flow/WaitFor.h"

namespace Quorvel {

RECORD(CollectableCardEffect::BezierValues, additionalMaxY, firstRelativeCheckpoint, secondRelativeCheckpoint)
COMPONENT(CollectableCardEffect, Component, FIELDS(card_, showCurve_, collectCurve_, animProvider_))

namespace {

constexpr float absentAlpha = 0.55f;
// A place at x = 500 leans the card by -6 degrees, one at x = -500 by 6.
constexpr float degreesPerUnit = -0.012f;  // they lie like a fan

CommandDelegate Fade(const Handle<CollectableCard>& card, float from, float to, double duration) {
  return Commands::Duration(
      [=](double t) {
        // The command may outlive the card, so the handle is checked at every step.
        if (card) card->SetTransparent(from + (to - from) * static_cast<float>(t));
      },
      duration, Ease::InOutSin());
}

}  // namespace

void CollectableCardEffect::SetData(const CollectablesSetting& album, int set, int card, bool useFront) {
  const auto* saved = album.FindCard(set, card);
  // Only a card shown with its front up can be absent. A place that was never stored counts like
  // one with an amount of 0.
  isAbsent_ = useFront && (!saved || saved->Amount.Value() == 0);
  isNew_ = saved && saved->IsNewAtThePackOpenStage;
  // Dressed without a count or a new mark; PlayShow passes the mark on with the flip. SetCard ends
  // with the front up, so ShowBack has to follow it.
  card_->SetCard(album, set, card, 0, false);
  if (!useFront) card_->ShowBack();
  if (isAbsent_) card_->SetTransparent(0);
}

// The way rises to its highest point first or last.
Routine CollectableCardEffect::MoveTo(glm::vec2 end, BezierValues curve, bool isFirstPointHigher,
                                      float duration) {
  // The shares count back from the end. From (0, 0) to (100, 200), a first share of 0.25 and an
  // additional height of 300 put the high point at (75, 300); second shares of 0.5 put the middle
  // one at (50, 100).
  const glm::vec2 start(Object().LocalPosition()), way = end - start;
  const glm::vec3 high(end.x - curve.firstRelativeCheckpoint.x * way.x, start.y + curve.additionalMaxY, 0);
  const glm::vec3 middle(end - curve.secondRelativeCheckpoint * way, 0);
  co_yield Commands::MoveAlongBezier(Object(), isFirstPointHigher ? high : middle,
                                     isFirstPointHigher ? middle : high, glm::vec3(end, 0), duration,
                                     Ease::OutSin(), true);
}

Routine CollectableCardEffect::PlayShow(glm::vec2 place, float scale, int totalCount, int index) {
  PlayAudio(SoundEffectType::CollectableFlyToCenter, {.Index = index});
  const float duration = animProvider_->CollectablesOpenEffectValues().ShowMovementTime();
  const float lean = place.x * degreesPerUnit;
  co_yield Commands::Parallel(
      MoveTo(place, showCurve_, false, duration),
      Commands::RotateTo(Object(), glm::angleAxis(glm::radians(lean), glm::vec3(0, 0, 1)), duration),
      Commands::ScaleTo(Object(), scale, duration, Ease::OutSin()));
  // Grows with the size of the pack and not with the index: 0.4 seconds for five cards, 0.8 for
  // ten.
  co_yield Commands::WaitForSecondsSafe(totalCount * 0.4 / 5);
  card_->FlipCard(isNew_);
  if (isNew_) {
    co_yield Commands::WaitForSeconds(34.0 / 60);
    PlayAudio(SoundEffectType::NewCollectable, {.Index = index});
  }
  co_yield Commands::WaitForSeconds(0.25);
  // A clip that doesn't finish holds the pack up for three seconds at most, and a destroyed card
  // ends the wait at once.
  constexpr double longestFlip = 3;
  co_yield WaitFor([card = card_] { return !card || card->IsCurrentAnimationFinished(); }, longestFlip);
}

Routine CollectableCardEffect::PlayReveal(glm::vec2 place, float scale) {
  const float duration = animProvider_->CollectablesOpenEffectValues().ShowMovementTime() * 0.9f;
  // Starts late in the flight: with a duration of 1 second the card stays invisible for 0.7 and is
  // pale at 0.98.
  const auto appear =
      isAbsent_ ? Commands::Delayed(duration * 0.7, Fade(card_, 0, absentAlpha, 0.28)) : Commands::None();
  co_yield Commands::Parallel(MoveTo(place, showCurve_, false, duration),
                              Commands::ScaleTo(Object(), scale, duration, Ease::OutSin()), appear);
}

Routine CollectableCardEffect::HideAbsentCard() {
  constexpr double duration = 0.12;
  // Both branches take the same time, so a caller needn't know which one ran.
  co_yield isAbsent_ ? Fade(card_, absentAlpha, 0, duration) : Commands::WaitForSeconds(duration);
}

Routine CollectableCardEffect::PlayCollect(glm::vec2 target, float durationScale) {
  const auto& timings = animProvider_->CollectablesOpenEffectValues();
  // The lower bound keeps a scale of 0 from making the flight take no time.
  const float duration = timings.CollectMovementTime() * std::max(durationScale, 0.1f);
  // Shrinking starts after 70% of the flight and takes the other 30%, so the card vanishes just as
  // it arrives.
  co_yield Commands::Parallel(
      MoveTo(target, collectCurve_, true, duration),
      Commands::RotateBy(Object(), glm::angleAxis(glm::radians(-25.0f), glm::vec3(0, 0, 1)),
                         duration * timings.RotationRelativeTime()),
      Commands::Delayed(duration * 0.7, Commands::ScaleTo(Object(), 0.0f, duration * 0.3)));
}

}  // namespace Quorvel
