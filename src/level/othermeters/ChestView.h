#pragma once

#include "base/Random.h"
#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "level/ChestViewNew.h"

namespace Quorvel {

// The smaller chest, which knows gold alone: coins drop into it, and the sum shows only as long as it
// changes. Levels show ChestViewNew.
class ChestView : public View::BaseView<Result::ChestResult> {
  COMPONENT_BODY(ChestView)
 public:
  void SetConstraints(GameConstraints constraints) override;
  void Reset() override;
  Routine Show(std::shared_ptr<const Result::ChestResult> result) override;
  bool IsUpdating() const { return isAddingGoldCount_ > 0 || isShowingGoldCount_ > 0 || counter_.Queued > 0; }

 protected:
  void OnFrame() override;

 private:
  Routine ShowInitChest(std::shared_ptr<const Result::InitChest> result);
  Routine ShowAddGold(std::shared_ptr<const Result::AddGold> result);
  Routine ShowReverseAddGold(std::shared_ptr<const Result::ReverseAddGold> result);
  CommandDelegate ShowGoldCoin(int gold);
  void ChangeGold(int gold);

  Handle<SceneObject> goldChestGO_, goldChestOutAnchor_;  // the chest, and where it drops in from
  Handle<CanvasGroup> goldTextCanvas_;
  Handle<Label> goldTextField_;
  TemplateRef goldCoin_;
  Handle<SceneObject> goldCoinAnchor_, goldCoinTarget_;

  GoldCounter counter_;
  RoutineHandle fading_;  // of the sum, when nothing has changed for a while
  Random random_;
  int currentTextGold_ = 0, isAddingGoldCount_ = 0, isShowingGoldCount_ = 0;
};

}  // namespace Quorvel
