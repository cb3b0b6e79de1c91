#include "view/children/CoupleCards.h"

#include "commands/Curves.h"
#include "core/types/Sounds.h"
#include "view/children/CardMotion.h"

namespace Quorvel::View {

COMPONENT(BearCardView, ChildCardView<>, FIELDS(paper_, bunny_, skeletonAnimation_))
COMPONENT(HoneyCardView, ChildCardView<>,
          FIELDS(paper_, hat_, hatGroup_, skeletonAnimation_, burstParticle_, dustParticle_))

namespace {

// Where they meet, side by side, and where they leave to, out of sight on a tablet, too.
constexpr float halfCard = 0.765f;
constexpr glm::vec3 away{-10, 8, 0};

CommandDelegate GoTo(SceneObject& card, const glm::vec3& place) {
  return Commands::Parallel(Commands::RotateTo(ToSignedEulerRef(card, &glm::vec3::z), 0, 0.4, Ease::InSin()),
                            Commands::MoveOnCurve(card, place, 0.4f, false, Ease::InSin(),
                                                  card.LocalPosition().y > 0 ? 1 : -1, true));
}

CommandDelegate Leave(SceneObject& card, const glm::vec3& place) {
  using namespace Commands;
  return Sequence(Parallel(SwellTo(card, 0.1, 0.4, 1.6f, 1.2, 0.3),
                           RotateTo(ToSignedEulerRef(card, &glm::vec3::z), -360, 0.5, {}, RotationType::Left),
                           MoveTo(card, place, 0.8, Ease::OutSin(), true)),
                  SetActive(card, false));
}

template <class View>
CommandDelegate ShowAgain(View& view, CardView& card) {
  card.BringDownToDefault();
  return Commands::Sequence(Commands::SetActive(card.Object(), true),
                            Commands::Do([view = Handle<View>(view), card = Handle<CardView>(card)] {
                              // It may have been turned down meanwhile: what covered it comes back, too.
                              if (view && !(card && card->ShowsBack())) view->ShowCard();
                            }),
                            ComeBack(card, Ease::InSin()));
}

CommandDelegate Play(Handle<SkeletalAnimation> figure, std::string name, double startTime = 0) {
  return Commands::Do([=] {
    if (figure) figure->Set(0, name, false).SetStartTime(startTime);
  });
}

template <class View>
CommandDelegate Hide(View& view) {
  return Commands::Call(Handle<View>(view), &View::HideCard);
}

}  // namespace

// --- the one who jumps

void BearCardView::ChangeRenderMode(CardViewRenderMode renderMode) {
  const bool isFront = renderMode == CardViewRenderMode::Front;
  SetShown({paper_}, isFront);
  isFront ? ShowCard() : HideCard();
}

void BearCardView::ShowCard() {
  if (!bunny_ || !skeletonAnimation_) return;
  bunny_->SetActive(true);
  skeletonAnimation_->Set(0, "Wating", true);
  StartBlinking();
}

void BearCardView::HideCard() {
  if (bunny_) bunny_->SetActive(false);
  StopRoutines();
}

void BearCardView::OnEnabled() {
  if (bunny_ && bunny_->ActiveSelf()) StartBlinking();
}

void BearCardView::StartBlinking() {
  StopRoutines();
  if (IsOn()) StartRoutine(Blink(4, 65));
}

Routine BearCardView::Blink(float interval, int chance) {
  while (true) {
    if (Random::Shared().Next(1, 101) < chance && skeletonAnimation_)
      skeletonAnimation_->Set(1, "Blink", false);
    co_yield Commands::WaitForSeconds(interval);
  }
}

void BearCardView::ScaleDownBunny() {
  if (!bunny_) return;
  bunny_->SetLocalScale(glm::vec3(0.8f));
  bunny_->SetLocalPosition({bunny_->LocalPosition().x, -1.26f, bunny_->LocalPosition().z});
}

void BearCardView::ResetBunnyTransform() {
  if (!bunny_) return;
  bunny_->SetLocalScale(glm::vec3(1));
  bunny_->SetLocalPosition({bunny_->LocalPosition().x, -1.56f, bunny_->LocalPosition().z});
}

CommandDelegate BearCardView::ShowCardMoveToCenter(CardView& card,
                                                   const SceneObject& honeyCardViewTransform) {
  using namespace Commands;
  card.BringUpFront();
  StopRoutines();
  return Sequence(GoTo(card.Object(), {-halfCard, 0, honeyCardViewTransform.LocalPosition().z - 0.1f}),
                  Play(skeletonAnimation_, "Idle"), WaitForSeconds(1.9),
                  Parallel(Delayed(0.6, PlayAudio(SoundEffectType::CoupleCardRabbitJump)),
                           Play(skeletonAnimation_, "Jump", 1), WaitForSeconds(1.93)),
                  Hide(*this));
}

CommandDelegate BearCardView::ShowCardRemovedFromBoard(CardView& card) { return Leave(card.Object(), away); }

CommandDelegate BearCardView::ReverseShowCardRemovedFromBoard(CardView& card) {
  return ShowAgain(*this, card);
}

// --- what the other jumps into

void HoneyCardView::ChangeRenderMode(CardViewRenderMode renderMode) {
  const bool isFront = renderMode == CardViewRenderMode::Front;
  SetShown({paper_}, isFront);
  isFront ? ShowCard() : HideCard();
}

void HoneyCardView::ShowCard() {
  if (!hat_ || !hatGroup_ || !skeletonAnimation_) return;
  hat_->SetActive(true);
  hatGroup_->SetFree(false);
  skeletonAnimation_->Set(0, "Waiting", true);
}

void HoneyCardView::HideCard() {
  if (hat_) hat_->SetActive(false);
}

CommandDelegate HoneyCardView::ShowCardMoveToCenter(CardView& card,
                                                    const SceneObject& bearCardViewTransform) {
  using namespace Commands;
  card.BringUpFront();
  if (hatGroup_) hatGroup_->SetFree(true);
  const auto emit = [](Handle<ParticleSystem> particles, int count) {
    return Call(particles, &ParticleSystem::Emit, count);
  };
  const auto comeForward =
      Do([own = Handle<SceneObject>(card.Object()), bear = Handle<const SceneObject>(bearCardViewTransform)] {
        if (!own || !bear) return;
        const glm::vec3 position = own->Position();
        own->SetPosition({position.x, position.y, bear->Position().z - 0.1f});
      });
  return Sequence(GoTo(card.Object(), {halfCard, 0, card.Object().LocalPosition().z}), WaitForSeconds(0.9),
                  Parallel(PlayAudio(SoundEffectType::CoupleCardTurnHat), Play(skeletonAnimation_, "Jump"),
                           WaitForSeconds(2.43)),
                  emit(burstParticle_, 50), WaitForSeconds(0.4), comeForward, emit(dustParticle_, 150),
                  WaitForSeconds(0.1), Hide(*this));
}

CommandDelegate HoneyCardView::ShowCardRemovedFromBoard(CardView& card) {
  card.BringUpFront();
  return Leave(card.Object(), away + glm::vec3(0, 1.2f, 0));
}

CommandDelegate HoneyCardView::ReverseShowCardRemovedFromBoard(CardView& card) {
  return ShowAgain(*this, card);
}

}  // namespace Quorvel::View
