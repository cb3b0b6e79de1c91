#pragma once

#include "presentation/popups/PopupBase.h"

namespace Quorvel {

// The store's own question for a rating, on devices that have one. An implementation provides itself as
// Service<IReviewManager>. It tells that the player is done, never what he answered.
class IReviewManager {
 public:
  enum class ErrorCode { NoError, ErrorRequestingFlow, ErrorLaunchingFlow, PlayStoreNotFound };
  using ReviewInfo = std::shared_ptr<const void>;  // a ticket for asking once
  virtual ~IReviewManager() = default;
  virtual void RequestReviewFlow(std::function<void(ErrorCode, ReviewInfo)> onEnd) = 0;
  virtual void LaunchReviewFlow(const ReviewInfo& reviewInfo, std::function<void(ErrorCode)> onEnd) = 0;
};

// Keeps the ticket between its request and its use.
class GoogleReviewManager {
 public:
  static bool CanLaunchReviewFlow();
  static void RequestReviewFlowAsync();
  static void LaunchReviewFlowAsync();
};

// Asks whether the game is worth five stars, and leads those who think so to the store. Only an answer counts
// as asked: who closes the question gets it again.
class PopupRateMe : public PopupBase {
  COMPONENT_BODY(PopupRateMe)
 public:
  virtual bool IsLite() const { return false; }
  void Init(PopupManager* popupManager) override;
  void OnFiveStarsPressed();
  void OnNotFiveStarsPressed();

 private:
  void HandleRated(int stars, bool sentToStore);
  void OpenRateMeURL();
};

// The same question, counted apart.
class PopupRateMeLite : public PopupRateMe {
  COMPONENT_BODY(PopupRateMeLite)
 public:
  bool IsLite() const override { return true; }
};

}  // namespace Quorvel
