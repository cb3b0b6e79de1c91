#include "player/device/GoogleBackButtonManager.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"
#include "engine/input/InputSystem.h"

namespace Quorvel {

COMPONENT(GoogleBackButtonManager, Component)

void GoogleBackButtonManager::OnWake() {
  keySubscription_ = GetEngine().System<InputSystem>().OnBackHandled.Subscribe([] {
    auto* analytics = Service<AnalyticsDataDispatcher>::Get();
    if (!analytics) return;
    auto data = std::make_shared<AnalyticsUserInputData>();
    data->SetAction("Google back button pressed");
    data->SetTouchPos("Back button pos");
    data->SetComponentPath("The phone");
    analytics->FireUITouched(data);
  });
}

}  // namespace Quorvel
