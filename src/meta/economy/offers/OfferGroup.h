#pragma once

#include "commands/Commands.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiRect.h"

namespace Quorvel {

class BundleGroup;
class PopupBaseOffer;
class PriceButton;
struct OfferData;

// A bundle of an offer: what it holds, what it saves, how many are left, and the button that buys it. On a
// ladder it is open, waits behind a lock for the one before, or is bought.
class OfferGroup : public Component {
  COMPONENT_BODY(OfferGroup)
 public:
  enum class State { Open, Locked, SoldOut };

  void SetContent(PopupBaseOffer& popup, const OfferData& data, const std::string& bundleId);
  const std::string& BundleId() const { return bundleId_; }
  State Now() const { return state_; }
  // Its goods fly into the top bar, and others take their place while there are more of them.
  CommandDelegate Collect(UiRect& safeAreaParent, bool hasMore);
  CommandDelegate Complete();  // sold out, it gets its tick
  CommandDelegate Unlock();    // its lock shakes and falls away
  void OnBuyButtonClicked();
  void ShowPackInfo();  // what its sticker packs hold, if there are any

 private:
  void ShowState(const OfferData& data);
  void ShowBenefit(const OfferData& data);

  Handle<BundleGroup> bundle_;
  Handle<PriceButton> buyButton_;
  Handle<SceneObject> badge_, oldPrice_, lock_, soldOut_;
  Handle<Label> badgeText_, oldPriceText_, stockText_;
  Handle<CanvasGroup> content_;
  Handle<SceneObject> openPanel_;  // lies below it while it is open

  Handle<PopupBaseOffer> popup_;
  std::string bundleId_;
  State state_ = State::Open;
};

}  // namespace Quorvel
