#include "backend/privacy/AdvertisingId.h"

#include "backend/OutsideAnswer.h"
#include "base/Log.h"

namespace Quorvel {

AdvertisingId::AdvertisingId() {
  allAdvertisingIds_.insert(this);
  RequestAdvertisingIdentifier();
}
AdvertisingId::~AdvertisingId() { allAdvertisingIds_.erase(this); }

void AdvertisingId::RequestAdvertisingIdentifier() {
  isReady_ = false;
  const std::function answer = [this](AdvertisingIdAnswer answer) {
    if (!allAdvertisingIds_.contains(this)) return;
    if (!answer.Error.empty() && !std::exchange(hasFailed_, true)) Log::Error("Failed to get advertisingId");
    isReady_ = true;
    id_ = answer.Id;
    isTrackingEnabled_ = answer.TrackingEnabled;
    if (additionalCallback_) additionalCallback_(answer);
  };
  if (auto* provider = Service<IAdvertisingIdProvider>::Get()) {
    provider->RequestAdvertisingId(OnceOnMainThread(answer));
  } else {
    answer({});
  }
}

void AdvertisingId::ForceRequestAdvertisingIdentifiers() {
  const auto all = allAdvertisingIds_;
  for (AdvertisingId* one : all) one->RequestAdvertisingIdentifier();
}

}  // namespace Quorvel
