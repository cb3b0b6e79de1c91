#pragma once

#include "commands/TransformTweens.h"
#include "engine/animation/Animator.h"
#include "view/CardView.h"

// Ways in which several decorations move cards.
namespace Quorvel::View {

// Grows to `scale` with a swing, after a moment.
CommandDelegate SwellTo(SceneObject& card, double delay, double duration, float scale, double amplitude,
                        double period);
// Back to its place on the board, at its turn and size.
CommandDelegate ComeBack(CardView& card, CommandEase turnEase);

// Turns a card that flies out of another one into a real card of the stock. The object that flies is the
// parent of the animator's own.
using NextCard = std::function<Routine(int index, Handle<Animator> animatedCard)>;
// The first `count` of the cards leave one after the other, `between` seconds apart.
CommandDelegate ShowOneByOne(const std::vector<Handle<Animator>>& cards, int count, double between,
                             const NextCard& showNextCard);

}  // namespace Quorvel::View
