#pragma once

#include "meta/collectables/ThemeTab.h"

namespace Quorvel {

// The album's first page: its themes, how much of it is there, and what the whole of it brings.
class AlbumFrontPage : public Component {
  COMPONENT_BODY(AlbumFrontPage)
 public:
  void Refresh();
  void ShowReward(bool isRewarded);
  Event<int> ThemeChosen;

 protected:
  void OnWake() override;

 private:
  std::vector<Handle<ThemeCounter>> themesFrontPage_;
  Handle<Label> totalCounter_, mainReward_;
  Handle<UiImage> totalMeterFill_;
  Handle<SceneObject> mainCompletionBar_, rewardedTotal_;
  std::vector<Subscription> taps_;
};

}  // namespace Quorvel
