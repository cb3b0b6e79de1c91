#include "view/children/IceCardView.h"

#include "core/services/Audio.h"
#include "core/types/Sounds.h"

namespace Quorvel::View {

COMPONENT(IceCardView, ChildCardView<>, FIELDS(iceRenderer_, snow_, iceAnimator_))

void IceCardView::SetAlpha(float alpha) {
  SetAlphas({iceRenderer_}, alpha);
  for (const SpriteRendererRef& renderer : snow_) SetAlphas({renderer}, alpha);
}

void IceCardView::ChangeRenderMode(CardViewRenderMode renderMode) {
  renderMode_ = renderMode;
  Refresh();
}

void IceCardView::UpdateContent(const IceCardViewContent& content) {
  iceLevel_ = content.iceLevel;
  viewEnabled_ = content.viewEnabled;
  Refresh();
}

void IceCardView::Refresh() {
  if (iceAnimator_) {
    iceAnimator_->Object().SetActive(viewEnabled_ && renderMode_ == CardViewRenderMode::Front);
  }
}

void IceCardView::SetDimming(float alpha) {
  std::vector<SpriteRendererRef> all{iceRenderer_};
  all.insert(all.end(), snow_.begin(), snow_.end());
  Dim(all, alpha);
}

void IceCardView::Freeze(const std::string& state, const std::string& trigger, bool immediate) {
  if (!iceAnimator_) return;
  for (const char* hit : {"IceDeSnow", "IceBreak"}) iceAnimator_->ResetTrigger(hit);  // undone unseen
  if (immediate) {
    iceAnimator_->Play(state, -1, 1);
  } else {
    iceAnimator_->SetTrigger(trigger);
  }
}

void IceCardView::SetSmallIce(bool immediate) { Freeze("IceCard Frost 0", "IceFreeze1", immediate); }
void IceCardView::SetBigIce(bool immediate) { Freeze("IceCard Frost", "IceFreeze2", immediate); }

void IceCardView::BreakSnow() {
  if (iceAnimator_) iceAnimator_->SetTrigger("IceDeSnow");
}
void IceCardView::BreakIce() {
  if (iceAnimator_) iceAnimator_->SetTrigger("IceBreak");
}

void IceCardView::TriggerIcing(bool immediate) {
  if (!immediate && viewEnabled_) PlayAudio(SoundEffectType::IceCardShow);
  if (iceLevel_ == 1) SetSmallIce(immediate);
  if (iceLevel_ == 2) SetBigIce(immediate);
}

}  // namespace Quorvel::View
