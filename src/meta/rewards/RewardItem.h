#pragma once

#include "core/types/Bundle.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "presentation/goods/GoodAssetProvider.h"

namespace Quorvel {

// One reward in a row of them: its picture, "x3", and what kind of pack it is. Template: rewards/RewardItem.
class RewardItem : public Component {
  COMPONENT_BODY(RewardItem)
 public:
  static constexpr int ItemTextOffset = 40;  // the width that a digit of the amount needs

  void Set(const GoodKind& good, int amount);
  void SetSize(std::optional<int> width, std::optional<int> height = {});
  // Wide enough for its amount.
  static int WidthFor(int amount, int least);

 private:
  Handle<UiImage> rewardIcon_;
  Handle<Label> rewardAmount_, infoText_;
  Handle<UiRect> itemRect_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
};

}  // namespace Quorvel
