#include "player/device/ScreenObserver.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"

namespace Quorvel {

COMPONENT(ScreenObserver, Component)

void ScreenObserver::OnWake() {
  sceneSubscription_ = GetEngine().OnActiveSceneChanged.Subscribe(
      [this](const std::string&, const std::string& name) { SetCurrentSceneName(name); });
  SetCurrentSceneName(GetEngine().ActiveScene());
}

void ScreenObserver::SetCurrentSceneName(const std::string& name) {
  if (name == currentSceneName_) return;
  const std::string old = std::exchange(currentSceneName_, name);
  ActiveSceneChanged.Raise(old, name);
  auto* analytics = Service<AnalyticsDataDispatcher>::Get();
  if (!analytics) return;
  auto data = std::make_shared<AnalyticsNavigationData>();
  data->SetScreenName(name);
  analytics->FireScreenViewed(data);
}

}  // namespace Quorvel
