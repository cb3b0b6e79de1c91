#pragma once

#include "core/services/Service.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// The way back into the game when an ad has gone and its network doesn't say so: a button over everything but
// ads. It lies under the ad itself while that can still be seen.
class AdTimeOutHelper : public Component {
  COMPONENT_BODY(AdTimeOutHelper)
 public:
  // An ad is known by its address; one tap frees all of them.
  void StartListeningForTimeOut(const void* ad);
  bool TimeOutReached(const void* ad) const { return !std::ranges::count(activeTimeOuts_, ad); }
  void Deactivate(const void* ad);  // it has ended in the usual way
  void OnTimeOutButtonClicked();

 private:
  Handle<SceneObject> timeOutCanvas_;
  std::vector<const void*> activeTimeOuts_;
  Service<AdTimeOutHelper> service_{*this};
};

}  // namespace Quorvel
