#include "meta/rewards/GiftStage.h"

#include "engine/Engine.h"
#include "presentation/flow/WaitFor.h"
#include "ui/topbar/TopBar.h"

namespace Quorvel {

COMPONENT(GiftStage, Component, FIELDS(giftEffect_, places_, middle_))

void GiftStage::Clear() {
  show_.Clear();
  if (gifts_) gifts_->Object().Destroy();
}

bool GiftStage::Update(const PopupBase& popup) {
  return show_.Update(GetEngine().DeltaTime(), popup.Class().Name);
}

CommandDelegate GiftStage::Land(const View::GiftEffectAnimValues& timings, const GoodList& gifts,
                                GiftShowOptions options) {
  gifts_ = giftEffect_->Instantiate(&Object()).Get<GiftEffectBasic>();
  timings_ = timings;
  options.offset += middle_;
  return gifts_ ? gifts_->PlayShow(timings, gifts, *places_, options) : Commands::None();
}

Routine GiftStage::Collect(Handle<PopupBase> popup, Handle<UiControl> button, GiftCollectOptions options) {
  Busy shown = TopBar::ShowPlayerBar(popup->Object(), {button.Get()});
  if (const Handle<GiftEffectBasic> gifts = gifts_) {
    co_yield gifts->PlayCollect(timings_, std::move(options));
    constexpr double longestFlight = 5;
    co_yield WaitFor([gifts] { return !gifts || gifts->HasFinished(); }, longestFlight);
  }
  co_yield TopBar::HidePlayerBar(std::move(shown));
}

}  // namespace Quorvel
