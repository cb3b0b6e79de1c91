#include "presentation/goods/GoodItem.h"

#include "core/extension/Extensions.h"

namespace Quorvel {

COMPONENT(GoodItem, Component,
          FIELDS(goodRect_, goodImage_, goodAmountsRect_, goodAmountTextField_, amountCounter_, claimedMark_,
                 goodAssetProvider_))
RECORD(PositionProvider::Positions, positions, scale)
DATA_ASSET(PositionProvider, FIELDS(giftPositionsByGiftAmount_))

void GoodItem::UpdateContent(GoodTypes good, int goodAmount, float indicatorScale, bool claimed) {
  UpdateContent(goodAssetProvider_->GetGoodSprite(good), goodAmount, good == GoodTypes::Gold, indicatorScale,
                claimed);
}

void GoodItem::UpdateContent(const SpriteRef& goodSprite, int goodAmount, bool hasBottomIndicator,
                             float indicatorScale, bool claimed) {
  if (!defaultSize_) defaultSize_ = goodAmountsRect_->Size();
  goodImage_->Object().SetActive(true);
  goodImage_->SetSprite(goodSprite);
  goodImage_->SetNativeSize();
  UiRect& image = *UiRect::Of(goodImage_->Object());
  if (goodSprite) image.SetPivot(goodSprite->Pivot);
  image.SetAnchoredPosition({0, 0});
  goodRect_->SetSize({image.Size().x, 1});

  goodAmount_ = goodAmount;
  claimedMark_->SetEnabled(claimed);
  const bool showsText = !claimed && hasBottomIndicator, showsBadge = !claimed && !hasBottomIndicator;
  goodAmountTextField_->SetText(showsText ? Extension::AsGoldString(goodAmount) : "");
  amountCounter_->SetAmount(showsBadge ? goodAmount : 0, true);
  if (!showsBadge) amountCounter_->ForceHide();
  amountCounter_->ForceUpdateText();
  amountCounter_->Object().SetLocalScale(glm::vec3(indicatorScale));

  constexpr float margin = 28;
  const float wanted = goodAmountTextField_->PreferredSize().x + margin;
  goodAmountsRect_->SetSize({std::max(defaultSize_->x, wanted), defaultSize_->y});
}

const PositionProvider::Positions* PositionProvider::GetPositions(int giftCount) const {
  const auto found = std::ranges::find(giftPositionsByGiftAmount_, giftCount, &Positions::Count);
  return found == giftPositionsByGiftAmount_.end() ? nullptr : &*found;
}

PositionProvider::Positions PositionProvider::PositionsFor(int giftCount) const {
  if (const Positions* known = GetPositions(giftCount)) return *known;
  constexpr int columns = 3;
  constexpr glm::vec2 cell(300, 320);
  const int rows = (giftCount + columns - 1) / columns;
  Positions made{.scale = glm::vec2(rows > 3 ? 3.0f / static_cast<float>(rows) : 1)};
  for (int i = 0; i < giftCount; ++i) {
    const int row = i / columns, inRow = std::min(columns, giftCount - row * columns);
    const glm::vec2 place(static_cast<float>(i % columns) - static_cast<float>(inRow - 1) / 2,
                          static_cast<float>(rows - 1) / 2 - static_cast<float>(row));
    made.positions.push_back(place * cell * made.scale);
  }
  return made;
}

}  // namespace Quorvel
