#pragma once

#include <functional>
#include <set>
#include <string>

#include "core/services/Service.h"

namespace Quorvel {

struct AdvertisingIdAnswer {
  std::string Id;  // may be there in spite of an error
  bool TrackingEnabled = false;
  std::string Error;
};

// The device's own identifier for advertisers. An implementation provides itself as
// Service<IAdvertisingIdProvider>, and may answer on any thread; without one the identifier is empty.
class IAdvertisingIdProvider {
 public:
  virtual ~IAdvertisingIdProvider() = default;
  virtual void RequestAdvertisingId(std::function<void(AdvertisingIdAnswer)> answer) = 0;
};

// Asks for that identifier and keeps the latest answer. For the main thread.
class AdvertisingId {
 public:
  using Callback = std::function<void(const AdvertisingIdAnswer&)>;
  AdvertisingId();
  ~AdvertisingId();
  AdvertisingId(const AdvertisingId&) = delete;

  void SetAdditionalCallback(Callback callback) {
    additionalCallback_ = std::move(callback);
  }  // for all answers
  void RequestAdvertisingIdentifier();
  static void ForceRequestAdvertisingIdentifiers();  // all of them

  const std::string& Id() const { return id_; }
  bool IsTrackingEnabled() const { return isTrackingEnabled_; }  // not before the device has said so
  bool IsReady() const { return isReady_; }

 private:
  inline static std::set<AdvertisingId*> allAdvertisingIds_;
  Callback additionalCallback_;
  std::string id_;
  bool isReady_ = false, isTrackingEnabled_ = false;
  bool hasFailed_ = false;  // which is told once: each return to the game asks again
};

}  // namespace Quorvel
