#pragma once

#include "engine/ui/UiImage.h"
#include "presentation/goods/GoodAssetProvider.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

// One good with its amount: below the picture for gold, in a badge for all others. Template: ui/GoodItem.
class GoodItem : public Component {
  COMPONENT_BODY(GoodItem)
 public:
  // A claimed one shows a mark and no amount.
  void UpdateContent(GoodTypes good, int goodAmount, float indicatorScale = 1, bool claimed = false);
  void UpdateContent(const SpriteRef& goodSprite, int goodAmount, bool hasBottomIndicator,
                     float indicatorScale = 1, bool claimed = false);
  void HideIt() { goodImage_->Object().SetActive(false); }
  int GoodAmount() const { return goodAmount_; }
  const GoodAssetProvider& Assets() const { return *goodAssetProvider_; }
  SceneObject& Picture() const { return goodImage_->Object(); }

 private:
  Handle<UiRect> goodRect_;
  Handle<UiImage> goodImage_;
  Handle<UiRect> goodAmountsRect_;
  Handle<Label> goodAmountTextField_;
  Handle<Indicator> amountCounter_;
  Handle<UiImage> claimedMark_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
  std::optional<glm::vec2> defaultSize_;
  int goodAmount_ = 0;
};

// Where a number of gifts stand on the screen.
class PositionProvider : public DataAsset {
  COMPONENT_BODY(PositionProvider)
 public:
  struct Positions {
    std::vector<glm::vec2> positions;
    glm::vec2 scale{1};
    int Count() const { return static_cast<int>(positions.size()); }
    const glm::vec2& Item(int index) const { return positions.at(static_cast<std::size_t>(index)); }
    const glm::vec2& Scale() const { return scale; }
  };
  const Positions* GetPositions(int giftCount) const;  // none when no layout has that many
  // That layout, or rows of three that hold them all.
  Positions PositionsFor(int giftCount) const;

 protected:
  std::vector<Positions> giftPositionsByGiftAmount_;
};

}  // namespace Quorvel
