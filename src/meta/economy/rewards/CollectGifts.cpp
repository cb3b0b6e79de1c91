#include "meta/economy/rewards/CollectGifts.h"

#include "engine/ui/UiRect.h"
#include "presentation/flow/WaitFor.h"
#include "ui/topbar/TopBar.h"

namespace Quorvel {

Routine CollectGifts(Handle<Component> popup, Handle<GiftEffectBasic> gifts,
                     const View::GiftEffectAnimValues& timings, GiftCollectOptions options,
                     Handle<UiControl> button) {
  const Handle<TopBar> bar = TopBar::Instance();
  SceneObject& owner = popup->Object();
  if (bar) bar->ShowPlayerBar(owner, *UiRect::Of(*owner.Parent()), button.Get());
  if (gifts) {
    co_yield gifts->PlayCollect(timings, std::move(options));
    constexpr double longestFlight = 5;
    co_yield WaitFor([gifts] { return !gifts || gifts->HasFinished(); }, longestFlight);
  }
  if (bar) bar->HidePlayerBar(button.Get());
}

}  // namespace Quorvel
