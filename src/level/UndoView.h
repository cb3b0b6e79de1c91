#pragma once

#include "commands/CommandQueue.h"
#include "engine/ui/UiControl.h"
#include "engine/ui/UiImage.h"
#include "level/PricedHelp.h"
#include "view/LevelViews.h"

namespace Quorvel {

// The undo button with its price, which grows with each undo. It sleeps while a long process runs on this
// view: the last record that came meanwhile shows when all of them have ended.
class UndoView : public View::UndoView, public PricedHelp {
  COMPONENT_BODY(UndoView)
 public:
  void InitInput(View::IInputHandler* inputHandler) override { inputHandler_ = inputHandler; }
  void SetConstraints(GameConstraints constraints) override;
  void Reset() override;
  Routine Show(std::shared_ptr<const Result::UndoResult> result) override;
  void SetIsBlockedForLongProcess(bool isBlocked) override;
  void ShowHint() override;  // the player missed a card that could have been played
  void OnButtonClicked();

  UiButton* UndoButton() const { return undoButton_.Get(); }
  int UndoCount() const { return undoCount_; }
  void SetIsUndoFtueRunning(bool isRunning) { SetIsFTUERunning(isRunning); }
  void UpdateUndoOffer(bool isActive) { UpdateOffer(isActive); }

  GoodTypes GoodType() const override { return GoodTypes::Undo; }
  BuyBarTextBehaviour* ButtonText() const override { return undoButtonText_.Get(); }
  StockBarTextBehaviour* ButtonStockText() const override { return undoButtonStockText_.Get(); }
  MicroEvent::Effect MicroEventEffect() const override { return MicroEvent::Effect::DiscountUndo; }
  int GetCost() const override;

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void OnFrame() override;

 private:
  void Refresh() override;
  void ShowState();

  Handle<UiButton> undoButton_;
  Handle<UiImage> undoButtonImage_;
  Handle<BuyBarTextBehaviour> undoButtonText_;
  Handle<StockBarTextBehaviour> undoButtonStockText_;
  Handle<DiscountEffectView> effectView_;

  View::IInputHandler* inputHandler_ = nullptr;
  CommandQueue queue_;  // of the hint
  Subscription walletChanges_;
  int undoCount_ = 0;  // undos made in this level
  bool isAllowed_ = false, isEndGame_ = false;
};

}  // namespace Quorvel
