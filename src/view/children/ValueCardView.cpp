/*
 * Draws an ordinary card face with a front, a suit and two number renderers. UpdateContent fills
 * them, ChangeRenderMode shows them for the front side alone, and SetAlpha fades them together.
 * AnimatedAlphaSetter instead takes the alpha from another renderer on every frame.
 */
#include "view/children/ValueCardView.h"

namespace Quorvel::View {

COMPONENT(ValueCardView, ChildCardView<>,
          FIELDS(frontRenderer_, suitRenderer_, smallNumberText_, bigNumberText_))
COMPONENT(ValueCardView::AnimatedAlphaSetter, Component,
          FIELDS((source_, MayBeUnbound), (targets_, MayBeUnbound)))

void ValueCardView::SetAlpha(float alpha) {
  SetAlphas({frontRenderer_, suitRenderer_, smallNumberText_, bigNumberText_}, alpha);
}

void ValueCardView::ChangeRenderMode(CardViewRenderMode renderMode) {
  SetShown({frontRenderer_, suitRenderer_, smallNumberText_, bigNumberText_},
           renderMode == CardViewRenderMode::Front);
}

void ValueCardView::UpdateContent(const ValueCardViewContent& content) {
  // The suit's picture goes into the front renderer here; the suit and number renderers keep what
  // they had.
  if (content.isSuitOnly) {
    TakeSprite(frontRenderer_, content.suitSprite);
    return;
  }
  TakeSprite(frontRenderer_, content.frontSprite);
  TakeSprite(suitRenderer_, content.suitSprite);
  TakeSprite(smallNumberText_, content.numberSmall);
  TakeSprite(bigNumberText_, content.numberBig);
}

ValueCardView::AnimatedAlphaSetter& ValueCardView::AnimatedAlphaSetter::Create(SceneObject& parent,
                                                                               Handle<SpriteRenderer> source,
                                                                               ValueCardView& target) {
  AnimatedAlphaSetter& setter = parent.Add<AnimatedAlphaSetter>();
  setter.source_ = source;
  for (SpriteRenderer* renderer : target.Object().AllBelow<SpriteRenderer>(true)) {
    // Renderers that get switched off below are targets too, so their alpha follows the source as
    // well.
    setter.targets_.push_back(renderer);
    renderer->SetEnabled(target.frontRenderer_ == renderer || target.bigNumberText_ == renderer ||
                         target.smallNumberText_ == renderer || target.suitRenderer_ == renderer);
  }
  return setter;
}

void ValueCardView::AnimatedAlphaSetter::OnFrame() {
  // Once the source is gone the targets keep the last alpha they were given.
  if (!source_) return;
  for (const SpriteRendererRef& target : targets_) SetAlphas({target}, source_->Tint().A);
}

}  // namespace Quorvel::View
