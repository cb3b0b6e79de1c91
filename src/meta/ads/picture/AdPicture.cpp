#include "meta/ads/picture/AdPicture.h"

#include "engine/Engine.h"
#include "engine/input/InputSystem.h"
#include "engine/ui/Canvas.h"

namespace Quorvel {

COMPONENT(AdPicture, Component, FIELDS(animator_, ring_), METHODS(OnFadedOut))

void AdPicture::OnWake() {
  constexpr int aboveAll = std::numeric_limits<int>::max();
  backKey_ = GetEngine().System<InputSystem>().ListenToBack(aboveAll, [] { return true; });
}

void AdPicture::OnFrame() {
  time_ += GetEngine().UnscaledDeltaTime();
  ring_->SetFillAmount(static_cast<float>(std::min(time_ / Duration, 1.0)));
  if (time_ < Duration) return;
  if (const auto onSeen = std::exchange(OnSeen, {})) onSeen();
}

void AdPicture::End() {
  OnSeen = {};
  backKey_.End();
  Object().Get<CanvasGroup>()->SetBlocksTaps(false);
  animator_->SetTrigger("End");
}

void AdPicture::OnFadedOut() { Object().Destroy(); }

}  // namespace Quorvel
