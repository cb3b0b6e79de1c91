#pragma once

#include "meta/collectables/CollectableCard.h"
#include "presentation/flow/Busy.h"
#include "presentation/goods/GoodItem.h"

namespace Quorvel {

// A theme's page: its stickers and empty places, how many there are, and what a full page brings. A tap lifts
// a sticker to look at it; the next one puts it back.
class AlbumSetPage : public Component {
  COMPONENT_BODY(AlbumSetPage)
 public:
  // Stickers that are new show it this once.
  void Show(int set);
  void ShowReward();
  bool IsExaminingCard() const { return examined_ != nullptr; }
  void LowerCard();    // in its own time
  void PutCardBack();  // at once

  std::function<Busy()> HoldPopup;  // while a sticker is lifted

 protected:
  void OnFrame() override;
  void OnDisabled() override { PutCardBack(); }

 private:
  void LayOutCards(int count);
  void OnCardClicked(CollectableCard& card);
  void StepLift(double deltaTime);

  Handle<UiImage> themeOverlay_, logo_, meterFillBar_, veil_;
  Handle<Label> mainCounter_;
  Handle<SceneObject> completionBar_, rewardedSet_, cards_;
  Handle<UiRect> goodItemAnchor_;
  TemplateRef card_, goodItem_;
  std::shared_ptr<const PositionProvider> positionProvider_;

  std::vector<Handle<CollectableCard>> views_;
  std::vector<Subscription> taps_;
  std::vector<Handle<GoodItem>> goodItems_;
  int set_ = 0;

  Handle<CollectableCard> examined_;
  Busy examining_;
  glm::vec2 place_{0};  // where the lifted one belongs
  float scale_ = 1;
  std::size_t order_ = 0;
  bool isGoingBack_ = false;
  double lift_ = 0, stand_ = 0;  // how far up it is, from 0 to 1, and for how long
};

}  // namespace Quorvel
