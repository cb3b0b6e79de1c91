/*
 * Shows a chest that drops in and a sum of gold that coins count up. Added gold waits in counter_,
 * OnFrame takes it out in portions, and each portion flies as one coin that raises the sum on its
 * way. Gold taken back skips the coins and lowers the sum at once. The counts behind IsUpdating
 * cover gold that waits, is queued or flies.
 */
#include "level/othermeters/ChestView.h"

#include "commands/ColorTweens.h"
#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "view/RecordGuard.h"

namespace Quorvel {

COMPONENT(ChestView, ViewCore,
          FIELDS(goldChestGO_, goldChestOutAnchor_, goldTextCanvas_, goldTextField_, goldCoin_,
                 goldCoinAnchor_, goldCoinTarget_))

void ChestView::SetConstraints(GameConstraints constraints) {
  BaseView::SetConstraints(constraints);
  Object().SetActive(!Has(constraints, GameConstraints::NoChestView));
}

void ChestView::Reset() {
  // Comes first, since a coin still running would lower isShowingGoldCount_ below 0 after it is
  // zeroed here.
  StopRoutines();
  counter_ = {};
  isAddingGoldCount_ = isShowingGoldCount_ = 0;
  Object().SetActive(true);
  goldChestGO_->SetLocalPosition(goldChestOutAnchor_->LocalPosition());
  currentTextGold_ = 0;
  goldTextField_->SetText("0");
  goldTextCanvas_->SetAlpha(0);
}

Routine ChestView::Show(std::shared_ptr<const Result::ChestResult> result) {
  if (Has(gameConstraints_, GameConstraints::NoChestView)) return Commands::EmptyCoroutine();
  return View::PlayRecord<4, &ChestView::ShowInitChest, &ChestView::ShowAddGold,
                          &ChestView::ShowReverseAddGold>(*this, result);
}

Routine ChestView::ShowInitChest(std::shared_ptr<const Result::InitChest>) {
  co_yield Commands::Parallel(Commands::PlayAudio(SoundEffectType::ShowChest),
                              Commands::MoveTo(goldChestGO_, glm::vec3(0), 0.3, Ease::OutBounce(), true),
                              Commands::PulsateScale(ToScaleRef(goldChestGO_), -0.1f, 0.3));
}

Routine ChestView::ShowAddGold(std::shared_ptr<const Result::AddGold> result) {
  // Raised before the wait and lowered in the step that queues the gold, so IsUpdating sees no gap
  // between the two. The wait runs beside this routine, which itself ends at once.
  ++isAddingGoldCount_;
  Commands::RunOn(
      Commands::Sequence(WaitUntilCounted(result), Commands::Do([this, added = result->addedGold] {
                           --isAddingGoldCount_;
                           counter_.Queued += added;
                         })),
      *this);
  co_return;
}

Routine ChestView::ShowReverseAddGold(std::shared_ptr<const Result::ReverseAddGold> result) {
  ChangeGold(-result->removedGold);
  co_return;
}

void ChestView::OnFrame() {
  counter_.Count(GetEngine().DeltaTime(), [this](int gold) {
    // One sound for a shower: a coin that starts while others fly adds none.
    if (isShowingGoldCount_++ == 0) PlayRandomAudio(FireSoundEffectType::AddChestGold);
    Commands::RunOn(ShowGoldCoin(gold), *this);
  });
}

CommandDelegate ChestView::ShowGoldCoin(int gold) {
  // Added to both ends of the flight, so coins scatter but fly side by side.
  const glm::vec3 aside(random_.Next(-10, 10), random_.Next(-10, 10), 0);
  const Handle<SceneObject> coin = goldCoin_->Instantiate(goldCoinAnchor_.Get());
  coin->SetLocalPosition(coin->LocalPosition() + aside);
  return Commands::Sequence(
      Commands::Parallel(
          Commands::MoveTo(coin, goldCoinTarget_->LocalPosition() + aside, 0.3, Ease::InOutSin(), true),
          Commands::DelayedAction(0.1, [this, gold] { ChangeGold(gold); })),
      Commands::Destroy(coin), Commands::Do([this] { --isShowingGoldCount_; }));
}

void ChestView::ChangeGold(int gold) {
  currentTextGold_ += gold;
  goldTextField_->SetText(std::to_string(currentTextGold_));
  // Each change begins the fading anew: with gold at 0 s and 1 s, the sum starts to go at 3.2 s.
  fading_.Stop();
  fading_ = Commands::RunOn(
      Commands::Sequence(Commands::AlphaTo(goldTextCanvas_, 1, 0.2), Commands::WaitForSeconds(2),
                         Commands::AlphaTo(goldTextCanvas_, 0, 0.2)),
      *this);
}

}  // namespace Quorvel
