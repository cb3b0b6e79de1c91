#pragma once

#include "core/types/GoodTypes.h"
#include "engine/text/Label.h"
#include "meta/microevents/ActiveMicroEventData.h"

// What the three buy buttons of a level show: the price of the next help or how many of it the player owns,
// and an old price with a badge while there is a discount.
namespace Quorvel {

// The price label of a buy button.
class BuyBarTextBehaviour : public Component {
  COMPONENT_BODY(BuyBarTextBehaviour)
 public:
  static constexpr Color GreenColor{0, 0.8f, 0, 1};  // of what is free

  // The background comes with the coin in front of the number.
  void SetCost(int cost, bool textBackgroundActive);

 private:
  Handle<Label> textField_;
  Handle<UiRect> rectTransform_;
  Handle<UiGraphic> textFiledBackground_;
};

// How many of a good the player owns; it hides itself at 0.
class StockBarTextBehaviour : public Component {
  COMPONENT_BODY(StockBarTextBehaviour)
 public:
  int StockAmount() const { return stockAmount_; }
  void SetStockAmount(int amount);

 private:
  Handle<Label> textField_;
  int stockAmount_ = 0;
};

// A button that sells one kind of help.
class IEffectView {
 public:
  virtual ~IEffectView() = default;
  virtual bool IsFTUERunning() const = 0;  // its tutorial runs: the next one is free
  virtual GoodTypes GoodType() const = 0;  // what it takes out of the wallet
  virtual BuyBarTextBehaviour* ButtonText() const = 0;
  virtual StockBarTextBehaviour* ButtonStockText() const = 0;
  virtual MicroEvent::Effect MicroEventEffect() const = 0;  // its discount
  virtual const ActiveMicroEvents& MicroEventData() const = 0;
  virtual int GetFinalCost() const = 0;  // in gold, to pay now
  virtual int GetCost() const = 0;       // without a discount
};

// The old price and the badges beside a buy button. The map's Play button has one, too.
class DiscountEffectView : public Component {
  COMPONENT_BODY(DiscountEffectView)
 public:
  // Each help is dearer than the one before, up to the last price of the list.
  static int PriceAfter(int boughtBefore, const std::vector<int>& prices, float spendFactor);
  static int GetFinalCost(const ActiveMicroEvents& events, int cost, MicroEvent::Effect effect,
                          bool isFtueRunning);
  static bool GetMicroEventState(const ActiveMicroEvents& events, MicroEvent::Effect effect);

  void UpdateDiscountText(bool isActive, int cost);
  // Brings everything that a button shows up to date.
  void UpdateEffectView(const IEffectView& view);

 private:
  Handle<Label> strikeCostText_;
  Handle<SceneObject> discountImage_, discountBackground_;
};

}  // namespace Quorvel
