#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "ui/map/VisualProgress.h"

namespace Quorvel {
class PlayerImage;
}

// Progress that belongs to no single container of the map: rewards of a level fly there.
namespace Quorvel {

// The stars of a world that is completed with stars.
class ProgressMapVisualProgress : public BaseVisualProgress {
  COMPONENT_BODY(ProgressMapVisualProgress)
 public:
  static constexpr float MinProgress = 29, FullProgress = 344;  // widths of the meter, empty and full
  static float WidthFor(float share);
  void Refresh(int amount) override;
  void UpdateWith(int amount) override;

 private:
  Handle<UiImage> fillMeter_, fillMeterNew_;
  Handle<Label> starsCounter_;
};

// The gold of the level's screen.
class GameGoldBarVisualProgress : public BaseVisualProgress {
  COMPONENT_BODY(GameGoldBarVisualProgress)
 public:
  void Refresh(int amount) override;
  void UpdateWith(int amount) override { UpdateWith(amount, 0); }
  void UpdateWith(int amount, int heldAmount) override;

 private:
  void Show(int gold);
  Handle<Label> goldText_;
  bool useCoinString_ = true;
};

// The player's own picture, to which bonus rewards fly that have no counter.
class PlayerImageVisualProgress : public BaseVisualProgress, public IVisualProgressContainer {
  COMPONENT_BODY(PlayerImageVisualProgress)
 public:
  void UpdatePlayerImage();
  BaseVisualProgress* VisualProgress() const override { return const_cast<PlayerImageVisualProgress*>(this); }

 private:
  Handle<PlayerImage> playerImage_;
};

class ProgressMapAnimator : public Component {
  COMPONENT_BODY(ProgressMapAnimator)
 public:
  ::Quorvel::Animator* Animator() const { return animator_.Get(); }

 private:
  Handle<::Quorvel::Animator> animator_;
};

}  // namespace Quorvel
