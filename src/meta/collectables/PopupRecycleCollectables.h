#pragma once

#include "engine/template/Template.h"
#include "engine/ui/UiImage.h"
#include "meta/collectables/AlbumPayouts.h"
#include "presentation/flow/ShowQueue.h"
#include "presentation/popups/MessagePopups.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

class GoodAssetProvider;

// Spare stickers, what they are worth in stars, and the meter that they fill: each full one is a free play.
class PopupRecycleCollectables : public PopupOf<RecycleData> {
  COMPONENT_BODY(PopupRecycleCollectables)
 public:
  void OnRecycle();
  UiButton& RecycleButton() const { return *recycleButton_; }
  void Restore() override { show_.Clear(); }

 protected:
  void OnFrame() override;

 private:
  void Fill(const RecycleData& data) override;
  void SetRecycleCounters();
  void ShowSpares(std::size_t rarity, int count, bool isForced);
  void ShowMeter(float stars, int target);
  Routine Play(AlbumPayouts::Recycling recycling);
  CommandDelegate CountDownSpares(const OrderedMap<CollectablesModel::Rarity, int>& spares);
  CommandDelegate FillMeter(float from, float to, AlbumPayouts::Recycling recycling, double duration,
                            CommandEase ease);
  Routine FlyFreePlay();

  std::vector<Handle<Indicator>> recycleByStarsCounter_;  // by rarity
  std::vector<Handle<UiImage>> pictures_;                 // the piles; pale without any
  Handle<Label> recycleTotalStarsCounter_, recycleCounter_;
  Handle<UiImage> recycleFillBar_;
  Handle<UiRect> recycleRewardRoot_;
  TemplateRef recycleReward_;
  Handle<UiButton> recycleButton_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;

  ShowQueue show_;
  std::function<void()> onRecycle_;
  bool startedRecycle_ = false;
  float shownTotal_ = 0;
};

}  // namespace Quorvel
