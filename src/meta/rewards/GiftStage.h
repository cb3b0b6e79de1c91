#pragma once

#include "engine/template/Template.h"
#include "engine/ui/UiControl.h"
#include "meta/rewards/GiftEffectBasic.h"
#include "presentation/flow/ShowQueue.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel {

// Where a popup's gifts land, lie, and are collected into the top bar. It also plays the rest of the popup's
// show, one step after another. The popup updates it in each frame.
class GiftStage : public Component {
  COMPONENT_BODY(GiftStage)
 public:
  void Clear();  // of gifts, and of what still waits to be played
  void Play(CommandCoroutine step) { show_.Play(std::move(step)); }
  void Hurry(bool isHurried = true) { show_.Hurry(isHurried); }
  // False when a step broke: the popup must close, as nothing else would come.
  [[nodiscard]] bool Update(const PopupBase& popup);

  // One after the other, until all lie there.
  CommandDelegate Land(const View::GiftEffectAnimValues& timings, const GoodList& gifts,
                       GiftShowOptions options = {});
  GiftEffect* Gold() const { return gifts_ ? gifts_->GetGoldGiftItem() : nullptr; }
  // The top bar comes to the popup, the gifts fly into it, and it goes.
  Routine Collect(Handle<PopupBase> popup, Handle<UiControl> button, GiftCollectOptions options = {});

 private:
  TemplateRef giftEffect_;
  std::shared_ptr<const PositionProvider> places_;
  glm::vec2 middle_{0};  // of the gifts, seen from here

  ShowQueue show_;
  Handle<GiftEffectBasic> gifts_;
  View::GiftEffectAnimValues timings_;
};

}  // namespace Quorvel
