#include "view/children/CardMotion.h"

#include "commands/Commands.h"
#include "core/types/Sounds.h"

namespace Quorvel::View {

CommandDelegate SwellTo(SceneObject& card, double delay, double duration, float scale, double amplitude,
                        double period) {
  return Commands::Delayed(
      delay, Commands::ScaleTo(card, scale, duration, Ease::OutEase(Ease::Elastic(amplitude, period))));
}

CommandDelegate ComeBack(CardView& card, CommandEase turnEase) {
  using namespace Commands;
  SceneObject& object = card.Object();
  return Parallel(
      MoveTo(object, card.DefaultPosition(), 0.5, Ease::OutSin(), true),
      RotateTo(card.LeanRef(), card.RestingLean(), 0.5, std::move(turnEase)),
      Sequence(ScaleTo(object, 1, 0.7, Ease::OutEase(Ease::Elastic(1, 0.3))), WaitForSeconds(0.3)));
}

CommandDelegate ShowOneByOne(const std::vector<Handle<Animator>>& cards, int count, double between,
                             const NextCard& showNextCard) {
  using namespace Commands;
  const std::size_t shown = std::min(cards.size(), static_cast<std::size_t>(std::max(count, 0)));
  return ForEachParallelWithDelay(
      std::span(cards).first(shown),
      [&](const Handle<Animator>& card, int index) {
        return Sequence(PlayAudio(SoundEffectType::AddCard, {.Index = index}),
                        Coroutine([=] { return showNextCard(index, card); }));
      },
      between);
}

}  // namespace Quorvel::View
