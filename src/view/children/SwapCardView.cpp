/*
 * Shows a card with two values, turned so that the one that counts stands upright. UpdateContent
 * puts sprites, covers and rotation in place at once, all following useFirstSide_. SwapRotation
 * flips that flag and then animates covers and rotation to the other side. Value() reads the flag
 * too, so it gives the new value before the turn is seen.
 */
#include "view/children/SwapCardView.h"

#include "commands/ColorTweens.h"
#include "commands/Commands.h"
#include "commands/TransformTweens.h"
#include "core/types/Sounds.h"

namespace Quorvel::View {

COMPONENT(SwapCardView, ChildCardView<>,
          FIELDS(frontRenderer_, suitRenderer1_, number1_, suitRenderer2_, number2_, swapCover1_,
                 swapCover2_))

void SwapCardView::SetAlpha(float alpha) {
  // The covers are left out, because their alpha tells which value counts and a fade would
  // overwrite it.
  SetAlphas({frontRenderer_, suitRenderer1_, suitRenderer2_, number1_, number2_}, alpha);
}

void SwapCardView::ChangeRenderMode(CardViewRenderMode renderMode) {
  SetShown({frontRenderer_, suitRenderer1_, suitRenderer2_, number1_, number2_, swapCover1_, swapCover2_},
           renderMode == CardViewRenderMode::Front);
}

void SwapCardView::UpdateContent(const SwapCardViewContent& content) {
  useFirstSide_ = content.useFirstSide;
  values_ = content.values;
  TakeSprite(frontRenderer_, content.frontSprite);
  TakeSprite(suitRenderer1_, content.suitSprite1);
  TakeSprite(suitRenderer2_, content.suitSprite2);
  if (content.suitOnly) {
    // Without numbers the suits are what counts, and stand in their places.
    for (const auto& [suit, number] : {std::pair(suitRenderer1_, number1_), {suitRenderer2_, number2_}}) {
      if (!suit || !number) continue;
      suit->Object().SetLocalPosition(number->Object().LocalPosition());
      suit->Object().SetLocalScale(glm::vec3(1.4f));
    }
  } else {
    TakeSprite(number1_, content.number1);
    TakeSprite(number2_, content.number2);
  }
  // Exactly one cover is opaque: swapCover1_ while the first value counts, swapCover2_ otherwise.
  SetAlphas({swapCover1_}, useFirstSide_ ? 1.0f : 0.0f);
  SetAlphas({swapCover2_}, useFirstSide_ ? 0.0f : 1.0f);
  // Else a card made anew with its second value would show that one upside down.
  Object().SetLocalRotation(glm::angleAxis(useFirstSide_ ? 0 : glm::pi<float>(), glm::vec3(0, 0, 1)));
}

Routine SwapCardView::SwapRotation(Handle<SceneObject> shadow) {
  using namespace Commands;
  // The lift and the landing take a sixth of the turn's time each, so the whole swap lasts about
  // 0.67 seconds.
  constexpr double time = 0.5, lift = time / 6;
  const Handle<SceneObject> self = Object();
  // The turn is relative and goes the same way each time. Half a turn backwards ends where the
  // half turn forwards in UpdateContent does, so both agree on how the second value stands.
  const glm::quat halfTurn = glm::angleAxis(glm::radians(-180.0f), glm::vec3(0, 0, 1));
  useFirstSide_ = !useFirstSide_;
  // Read after the flip, so it is the cover's target: going from the first value to the second,
  // swapCover1_ fades to 0 and swapCover2_ to 1.
  const float cover1 = useFirstSide_ ? 1.0f : 0.0f;

  co_yield Parallel(ScaleTo(shadow, 1.2f, lift, Ease::InOutSin()),
                    ScaleTo(self, 1.2f, lift, Ease::InOutSin()));
  co_yield Parallel(PlayAudio(SoundEffectType::SwitchCardRotate, {.Volume = 0.7f}),
                    RotateBy(self, halfTurn, time, Ease::InOutSin(), true),
                    RotateBy(shadow, halfTurn, time, Ease::InOutSin(), true),
                    AlphaTo(swapCover1_, cover1, time, Ease::OutCubic()),
                    AlphaTo(swapCover2_, 1 - cover1, time, Ease::OutCubic()));
  // Both end at scale 1, whatever scale they had before the lift.
  co_yield Parallel(ScaleTo(shadow, 1, lift, Ease::InOutSin()), ScaleTo(self, 1, lift, Ease::InOutSin()));
}

}  // namespace Quorvel::View
