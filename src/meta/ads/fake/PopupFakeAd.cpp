#include "meta/ads/fake/PopupFakeAd.h"

namespace Quorvel {

COMPONENT(PopupFakeAd, PopupBase, FIELDS(queueButtonsCanvasGroup_, currentQueueText_, customBehaviourButton_),
          METHODS(OnOpenTimeOutBehaviourButton, OnCustomBehaviourButton, OnCloseTimeOutBehaviourButton,
                  OnNormalBehaviourButton))
COMPONENT(PopupFakeInterstitialAd, PopupFakeAd)
COMPONENT(PopupFakeRewardedAd, PopupFakeAd)

void PopupFakeAd::OnWake() {
  for (UiButton* button : queueButtonsCanvasGroup_->Object().AllBelow<UiButton>(true)) {
    clicks_.push_back(
        button->Clicked.Subscribe([this, result = button->Object().Name()] { EnqueueCallback(result); }));
  }
}

void PopupFakeAd::Fill(const FakeAdData&) {
  callbackQueue_.clear();
  queueButtonsCanvasGroup_->SetInteractable(true);
  customBehaviourButton_->SetInteractable(false);
  UpdateQueueText();
}

void PopupFakeAd::EnqueueCallback(const std::string& result) {
  callbackQueue_.push_back(result);
  customBehaviourButton_->SetInteractable(true);
  if (callbackQueue_.size() >= MaxNumberOfCallbacks) queueButtonsCanvasGroup_->SetInteractable(false);
  UpdateQueueText();
}

void PopupFakeAd::UpdateQueueText() {
  std::string queue;
  for (const std::string& result : callbackQueue_) queue += result + ", ";
  currentQueueText_->SetText(fmt::format("<b>Current queue ({}/{}):</b>\n<size=60%>{}</size>",
                                         callbackQueue_.size(), MaxNumberOfCallbacks,
                                         queue.empty() ? "Empty" : queue));
}

void PopupFakeAd::OnCustomBehaviourButton() {
  if (callbackQueue_.empty()) return customBehaviourButton_->SetInteractable(false);
  const auto* data = DataAs<FakeAdData>();
  for (const std::string& result : callbackQueue_) {
    if (data && data->callback) data->callback(result);
  }
  OnCloseButtonClicked();
}

void PopupFakeAd::OnOpenTimeOutBehaviourButton() {
  if (const auto* data = DataAs<FakeAdData>()) data->openTimeout();
  OnCustomBehaviourButton();
}

void PopupFakeAd::OnCloseTimeOutBehaviourButton() {
  if (const auto* data = DataAs<FakeAdData>()) data->closeTimeout();
  OnCustomBehaviourButton();
}

void PopupFakeAd::OnNormalBehaviourButton() {
  callbackQueue_ = NormalResults();
  OnCustomBehaviourButton();
}

}  // namespace Quorvel
