#pragma once

#include "meta/economy/rewards/RewardPopupData.h"
#include "presentation/goods/GoodItem.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel {

// Several goods that were received, each on a tile.
class PopupGoodsReceived : public PopupBase {
  COMPONENT_BODY(PopupGoodsReceived)
 public:
  void SetData(const PopupData& popupData) override;

 private:
  glm::vec2 normalPosition_{0};
  Handle<Label> headerTextField_, messageTextField_;
  TemplateRef goodItemTemplate_;
  Handle<UiRect> goodItemAnchor_;
  std::shared_ptr<const PositionProvider> positionProvider_;
  std::vector<Handle<GoodItem>> goodItems_;
};

// A short notice with one good.
class PushGoodsReceived : public PushBase {
  COMPONENT_BODY(PushGoodsReceived)
 public:
  void SetData(const PopupData& popupData) override;

 private:
  Handle<Label> pushText_;
  Handle<GoodItem> pushGoodItem_;
};

}  // namespace Quorvel
