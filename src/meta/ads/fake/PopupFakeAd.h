#pragma once

#include "presentation/popups/PopupOf.h"
#include "ui/widgets/Button.h"

namespace Quorvel {

struct FakeAdData : PopupBaseData {
  std::function<void(const std::string& result)> callback;  // by the result's name
  std::function<void()> openTimeout, closeTimeout;
};

// In the place of an ad: the developer lets it end as it should, lines up other results, or lets the network
// fall silent. Each button of the queue bears the name of its result.
class PopupFakeAd : public PopupOf<FakeAdData> {
  COMPONENT_BODY(PopupFakeAd)
 public:
  static constexpr std::size_t MaxNumberOfCallbacks = 30;

  void EnqueueCallback(const std::string& result);
  void OnOpenTimeOutBehaviourButton();
  void OnCustomBehaviourButton();  // all that stand in the queue
  void OnCloseTimeOutBehaviourButton();
  void OnNormalBehaviourButton();

 protected:
  void OnWake() override;
  virtual std::vector<std::string> NormalResults() const { return {"Closed"}; }

 private:
  void Fill(const FakeAdData& data) override;
  void UpdateQueueText();

  Handle<CanvasGroup> queueButtonsCanvasGroup_;
  Handle<Label> currentQueueText_;
  Handle<UiButton> customBehaviourButton_;
  std::vector<std::string> callbackQueue_;
  std::vector<Subscription> clicks_;
};

class PopupFakeInterstitialAd : public PopupFakeAd {
  COMPONENT_BODY(PopupFakeInterstitialAd)
};

class PopupFakeRewardedAd : public PopupFakeAd {
  COMPONENT_BODY(PopupFakeRewardedAd)
 protected:
  std::vector<std::string> NormalResults() const override { return {"Rewarded", "Closed"}; }
};

}  // namespace Quorvel
