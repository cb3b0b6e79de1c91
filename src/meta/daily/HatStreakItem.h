#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "presentation/goods/GoodAssetProvider.h"

namespace Quorvel {

struct Bundle;

// One of the seven days: what it brings, and a mark once it was had. The last one brings a key, too.
class HatStreakItem : public Component {
  COMPONENT_BODY(HatStreakItem)
 public:
  void SetContent(int day, const Bundle* reward, bool isCompleted, bool hasKey);
  Routine RunComplete(double delay);

 private:
  void ShowPanel(bool isCompleted);

  Handle<Label> dayText_;
  Handle<UiImage> panel_, icon_;
  Handle<SceneObject> completedSign_, key_;
  Color activePanel_, completedPanel_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
};

}  // namespace Quorvel
