/*
 * Takes a sale from the tap to its outcome. BuyBundle turns a bundle into an order, Purchase
 * passes that to Buy while the popup is held open with its controls off, and one of the two
 * handlers then hears how it ended. Purchase is static and reaches the popup through a handle, so
 * it runs to its end even when the popup is gone.
 */
#include "meta/shop/purchase/PopupPurchaseBase.h"

#include "core/Assert.h"
#include "core/services/Localization.h"
#include "framework/MainThreadDispatcher.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/rewards/HeldGoods.h"
#include "player/Bundles.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "sdk/common/UUID.h"

namespace Quorvel {

COMPONENT(PopupPurchaseBase, PopupBase, FIELDS(), METHODS(OnBuyButtonClicked))

namespace {

// What costs gold or nothing is bought at once, and not twice by one finger.
constexpr double doubleTap = 0.3;

// Gold that still has to fly shows in no counter, from the frame on in which it is credited.
auto HoldGold(decltype(PurchaseOrder::mark) mark, const std::weak_ptr<Busy>& held) {
  // The link is weak because a mark can outlive the routine that made it. Once Purchase has ended,
  // the lock fails and late gold shows in the counters at once.
  return [mark = std::move(mark), held](const Bundle& bought, const std::string& transactionId) {
    if (mark) mark(bought, transactionId);
    const int gold = AmountOf(bought, GoodTypes::Gold);
    if (const auto show = held.lock(); show && gold > 0) *show = HoldBack({{GoodTypes::Gold, gold}});
  };
}

}  // namespace

void PopupPurchaseBase::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  PopupCanvasGroup()->SetInteractable(true);
  Assert::IsNotNull(PurchaseData(), "data != null");
  // During a purchase the popup may not close, so the price under the finger stays as it was
  // tapped; Purchase refreshes afterwards if nothing was bought.
  pricesChanged_ = MicroEventsManager::Instance().MicroEventUpdated.Subscribe([this] {
    if (MayClose()) Refresh();
  });
}

void PopupPurchaseBase::OnBuyButtonClicked() {
  Assert::IsNotNull(bundle_, "bundle != null");
  if (bundle_) BuyBundle(bundle_);
}

void PopupPurchaseBase::BuyBundle(std::shared_ptr<const Bundle> bundle, double goldFactor,
                                  const Bundles& bonusBundles) {
  // A running purchase holds the popup open, so a second tap ends here.
  if (!MayClose() || !bundle) return;
  PurchaseOrder order{.bundle = std::move(bundle), .reason = PurchaseReason(), .endTime = endPurchaseTime_};
  order.context.flowId = Kelvora::UUID::Create().ToString();
  order.context.productId = order.bundle->productId;
  order.context.bundleId = order.bundle->id;
  order.context.goldFactor = goldFactor;
  for (const auto& bonus : bonusBundles) {
    if (bonus) order.context.bonusBundleIds.push_back(bonus->id);
  }
  // Outside a level there is no game state, and both card counts stay empty.
  if (const auto* data = PurchaseData(); data && data->gameState) {
    order.context.boardCards = data->gameState->boardCards;
    order.context.stockCards = data->gameState->stockCards;
  }
  // Comes last, so that an override finds the order filled in and may change it.
  CompleteOrder(order);
  RunBeyondScreen(Purchase(this, std::move(order)), RoutineTime::Unscaled);
}

Busy PopupPurchaseBase::SwitchControlsOff() {
  PopupCanvasGroup()->SetInteractable(false);
  // A handle, because the group may be destroyed before the hold ends.
  return Busy([group = Handle<CanvasGroup>(PopupCanvasGroup())] {
    if (group) group->SetInteractable(true);
  });
}

Routine PopupPurchaseBase::Purchase(Handle<PopupPurchaseBase> self, PurchaseOrder order) {
  // The same popup may be closed and shown again while the store is busy; the number tells the two
  // showings apart.
  const int show = self->ShowNumber();
  const Answer<PurchaseOutcome> answer;
  const auto held = std::make_shared<Busy>();
  order.mark = HoldGold(std::move(order.mark), held);
  {
    // All three end with this block, before a handler runs: after TooLate the handler closes the
    // popup, which a hold would prevent.
    const Busy open = self->HoldOpen(), buying = self->buying_.Hold(), controls = self->SwitchControlsOff();
    co_yield Commands::MayFail("a purchase",
                               Commands::Coroutine([order, answer] { return Buy(order, answer); }));
    co_yield Commands::WaitForSeconds(doubleTap);
  }
  // If Buy ended without an answer, this is Failed with an empty bundle.
  const PurchaseOutcome outcome = answer.Get() ? *answer.Get() : PurchaseOutcome{};
  // Stands before the check below, so goods are synced also when nobody is left to show them.
  if (outcome.end == PurchaseEnd::Bought) Lookups::UserData().SyncWithServer();
  if (!self || self->ShowNumber() != show || !self->IsOpen()) co_return;
  held->End();  // who shows the gold now holds it, too
  if (outcome.end == PurchaseEnd::Bought) {
    self->HandlePurchaseSuccess(outcome.bought);
  } else {
    self->Refresh();  // what has changed meanwhile
    self->HandlePurchaseFail(outcome.end);
  }
}

void PopupPurchaseBase::HandlePurchaseFail(PurchaseEnd end) {
  if (end == PurchaseEnd::Cancelled) return;  // he knows
  auto error = std::make_shared<ErrorData>();
  if (end == PurchaseEnd::TooLate) {
    error->headerText = "";
    error->messageText = Translate(OfferExpiredLocTag);
  } else if (end == PurchaseEnd::Offline) {
    error->headerText = Translate(ServerUnreachableTitleLocTag);
    error->messageText =
        ComposedErrorCode(LambdaErrorType::Error, static_cast<int>(ErrorCodes::internetIsUnreachable))
            .Localize(true);
  } else {
    error->headerText = Translate(PurchaseFailLocTag);
    error->messageText =
        Translate(end == PurchaseEnd::TooPoor ? TooFewDiamondsLocTag : PurchaseFailMessageLocTag);
  }
  PopupManager::Instance().ShowPopupSafe<PopupError>(error, {.enforceShow = true});
  if (end == PurchaseEnd::TooLate) OnCloseButtonClicked();
}

void PopupPurchaseBase::OnFrame() {
  // An offer that runs out during its purchase stays open until the holds end, then closes on a
  // following frame.
  if (endPurchaseTime_ && UtcNow() > *endPurchaseTime_ && MayClose()) OnCloseButtonClicked();
}

}  // namespace Quorvel
