#include "presentation/popups/FadeWhenCovered.h"

#include "commands/TransformTweens.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {
namespace {

bool IsCovered(const PopupBase& popup) {
  PopupBase* top = PopupManager::Instance().GetCurrentPopup();
  if (!top || top == &popup || !top->Object().IsActive()) return false;
  Animator* coming = top->PopupAnimator();
  return !coming || coming->CurrentState().Name != "MoveIn";
}

// Its own routine: it ends with the show.
Routine Fade(PopupBase* popup) {
  while (!IsCovered(*popup)) co_yield nullptr;
  CanvasGroup* stage = popup->PopupCanvasGroup();
  const Ref<float> alpha([stage] { return stage->Alpha(); },
                         [stage](float value) { stage->SetAlpha(value); });
  if (stage) co_yield Commands::ChangeTo(alpha, 0, 0.2);
}

}  // namespace

void FadeWhenCovered(PopupBase& popup) { popup.StartRoutine(Fade(&popup)); }

}  // namespace Quorvel
