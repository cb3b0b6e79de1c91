/*
 * Keeps the addresses of the ads still waited for and shows the button as long as there are some;
 * a tap empties the list, which makes TimeOutReached true for each of them.
 */
#include "meta/ads/AdTimeOutHelper.h"

namespace Quorvel {

COMPONENT(AdTimeOutHelper, Component, FIELDS(timeOutCanvas_), METHODS(OnTimeOutButtonClicked))

void AdTimeOutHelper::StartListeningForTimeOut(const void* ad) {
  activeTimeOuts_.push_back(ad);
  timeOutCanvas_->SetActive(true);
}

void AdTimeOutHelper::Deactivate(const void* ad) {
  const auto found = std::ranges::find(activeTimeOuts_, ad);
  // After a tap the ad is no longer listed, so an end that comes late changes nothing.
  if (found == activeTimeOuts_.end()) return;
  // Removes one entry only: an ad added twice must be deactivated twice.
  activeTimeOuts_.erase(found);
  if (activeTimeOuts_.empty()) timeOutCanvas_->SetActive(false);
}

void AdTimeOutHelper::OnTimeOutButtonClicked() {
  activeTimeOuts_.clear();
  timeOutCanvas_->SetActive(false);
}

}  // namespace Quorvel
