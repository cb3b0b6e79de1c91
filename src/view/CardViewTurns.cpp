#include "commands/Curves.h"
#include "view/CardView.h"
#include "view/children/CoupleCards.h"
#include "view/children/DestroyerCardView.h"
#include "view/children/HiddenCardView.h"
#include "view/children/IceCardView.h"

// Turning a card over.
namespace Quorvel::View {
namespace {

glm::quat HalfTurn(bool isForward) {  // the sign says which way round
  return glm::angleAxis(glm::radians(isForward ? 180.f : -180.f), glm::vec3(0, 1, 0));
}

}  // namespace

void CardView::ShowShowCard(bool canShowBack) {
  Drive(&CardView::interruptableQueue_, {});
  const bool isTurned = std::exchange(liesOpen_, !canShowBack) == !canShowBack;
  if (isAlwaysOneSide_) {
    ActivateContent(CardViewRenderMode::Front);
    if (auto* ice = GetChildViewOrDefault<IceCardView>()) ice->TriggerIcing(true);
    DoCommandInterruptable(SetCurrencyOnCard(true));
    return;
  }
  if (isTurned) return;
  const Ref<float> yRef = ToPositionYRef(Object(), true);
  const float throwDuration =
      Commands::GetDurationForPhysicsThrow(defaultPosition_.y, defaultPosition_.y, showCard_v0_, showCard_g_)
          .Total;
  DoSequence({canShowBack ? ShowCardBack(yRef, HalfTurn(false), throwDuration, false)
                          : ShowCardFront(yRef, HalfTurn(true), throwDuration, false)});
  HideCardContentBehindCurtain(*this);
}

Routine CardView::ShowReverseShowCard(bool canShowFront) {
  const bool isTurned = std::exchange(liesOpen_, canShowFront) == canShowFront;
  if (isAlwaysOneSide_) {
    ActivateContent(CardViewRenderMode::Front);
    SetOneSidedCardRendererMode(CardViewRenderMode::Back);
    co_return;
  }
  if (isTurned) co_return;
  const Handle<CardView> card = this;
  const Ref<float> yRef = ToPositionYRef(Object(), true);
  const float throwDuration = Commands::GetDurationForPhysicsThrow(defaultPosition_.y, defaultPosition_.y,
                                                                   reverseShowCard_v0_, reverseShowCard_g_)
                                  .Total;
  co_yield DoParallel({canShowFront ? ShowCardFront(yRef, HalfTurn(true), throwDuration, true)
                                    : ShowCardBack(yRef, HalfTurn(false), throwDuration, true)});
  if (card) HideCardContentBehindCurtain(*this);
}

CommandDelegate CardView::ShowCardFront(Ref<float> yRef, glm::quat rotateValue, float throwDuration,
                                        bool isReverse) {
  const Handle<CardView> card = this;
  return Commands::Parallel(
      Commands::Call(card, &CardView::ActivateContent, CardViewRenderMode::Back),
      Commands::PhysicsThrowY(yRef, defaultPosition_.y, defaultPosition_.y,
                              isReverse ? reverseShowCard_v0_ : showCard_v0_,
                              isReverse ? reverseShowCard_g_ : showCard_g_),
      Commands::RotateBy(ToRotationRef(Object(), true), rotateValue, throwDuration, Ease::InOutSin()),
      Commands::Sequence(Commands::WaitForSeconds(throwDuration * 0.5),
                         Commands::Call(card, &CardView::TurnToFront, throwDuration * 0.5f)));
}

void CardView::TurnToFront(float remainingTime) {
  ActivateContent(CardViewRenderMode::Front);
  DoCommandInterruptable(SetCurrencyOnCard(true));  // a card that can be read can be played
  if (auto* curtain = GetChildViewOrDefault<HiddenCardView>()) curtain->TriggerRollOut(remainingTime);
  if (auto* ice = GetChildViewOrDefault<IceCardView>()) ice->TriggerIcing(false);
  if (auto* destroyer = GetChildViewOrDefault<DestroyerCardView>()) destroyer->SetYRotation();
}

CommandDelegate CardView::ShowCardBack(Ref<float> yRef, glm::quat rotateValue, float throwDuration,
                                       bool isReverse) {
  const auto activate = [card = Handle<CardView>(this)](CardViewRenderMode mode) {
    return Commands::Call(card, &CardView::ActivateContent, mode);
  };
  return Commands::Parallel(
      SetCurrencyOnCard(false), activate(CardViewRenderMode::Front),
      Commands::PhysicsThrowY(yRef, defaultPosition_.y, defaultPosition_.y,
                              isReverse ? reverseShowCard_v0_ : showCard_v0_,
                              isReverse ? reverseShowCard_g_ : showCard_g_),
      Commands::RotateBy(ToRotationRef(Object(), true), rotateValue, throwDuration, Ease::InOutSin()),
      Commands::Sequence(Commands::WaitForSeconds(throwDuration * 0.5), activate(CardViewRenderMode::Back)));
}

void CardView::AppearOpen() {
  liesOpen_ = true;
  Object().SetActive(true);
  ActivateContent(CardViewRenderMode::Front);
  Object().SetLocalEulerAngles({0, 180, -RestingLean()});
  if (auto* ice = GetChildViewOrDefault<IceCardView>()) ice->TriggerIcing(true);
  if (auto* destroyer = GetChildViewOrDefault<DestroyerCardView>()) destroyer->SetYRotation();
  DoCommand(SetCurrencyOnCard(true));
}

void CardView::HideCardContentBehindCurtain(CardView& card) {
  auto* figure = card.GetChildViewOrDefault<BearCardView>();
  const auto* curtain = card.GetChildViewOrDefault<HiddenCardView>();
  if (figure && curtain && !curtain->IsRemoved()) figure->ScaleDownBunny();
}

}  // namespace Quorvel::View
