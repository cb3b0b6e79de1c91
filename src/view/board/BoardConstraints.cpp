/*
 * Plays a waste card that is spent on a constraint of a board card, and the undoing of it.
 * ShowUpdateConstraint lets the card finish its own flight, has the waste prepare it for the cut
 * and sends it to the owner. Shortly before it arrives GiveWay starts the effect for the kind of
 * constraint, and CutFlower sends a flower on to its vase. These effects run on the board by
 * themselves, while the routine goes on to dress the owner and clear the tools away.
 */
#include "commands/CommandBehaviour.h"
#include "core/Assert.h"
#include "core/types/Sounds.h"
#include "model/Cast.h"
#include "view/AssetProvider.h"
#include "view/board/BoardView.h"
#include "view/children/CoupleCards.h"
#include "view/children/HiddenCardView.h"
#include "view/children/RopeCardView.h"
#include "view/children/SeedConstraintCardView.h"
#include "view/children/VaseCardView.h"
#include "view/effects/SeedFlyingFlowerView.h"
#include "view/RecordGuard.h"

// Ropes, curtains and flowers on cards: a card of the waste flies to them and cuts them.
namespace Quorvel::View {
namespace {

constexpr float EagerTime = 0.05f;     // the constraint gives way a little before the card arrives
// The wait for EagerTime is part of it: 0.417 s in all, of which 0.05 s pass before the owner is
// dressed and about 0.367 s after.
constexpr double CutTime = 25.0 / 60;  // from then on until everything is tidy again
constexpr double FlowerLands = 55.0 / 60;

}  // namespace

Routine BoardView::ShowUpdateConstraint(Record<Result::UpdateConstraint> result) {
  const int playedId = result->OtherCard->Id;
  Handle<CardView> played = waste_->GetCard(playedId);
  if (!played) throw MissingView(fmt::format("the waste has no card {}", playedId));
  // A card that was drawn meanwhile may cover it: then it sleeps with the end of its flight still before it.
  co_yield Commands::WaitWhile(
      [played] { return played && played->Object().IsActive() && played->IsUpdating(); });
  if (!played) co_return;
  // Whatever is left of the flight is completed before the card is woken and prepared, so that old
  // movements do not mix with the cut.
  played->FinishQueuesIfNeeded();
  played->Object().SetActive(true);

  const CardView::CuttingTools tools = waste_->PrepareForCut(playedId);
  const Handle<CardView> owner = CardAt(result->Constraint->Owner->Id);
  // Stays empty when the constraint belongs to no chain; the check at the end of the cut relies on
  // that.
  const Handle<ConnectedCardsRopeView> chain = result->ChainId ? &ChainAt(*result->ChainId) : nullptr;
  // The commands are built here but run later, so they capture handles and check them again.
  // GiveWay is called from within the card's movement: if there is no card to move, it is not
  // called either.
  const CommandDelegate cut = Commands::Sequence(
      Commands::PlayAudio(SoundEffectType::RopeFlyTo), Commands::Coroutine([=, this] {
        return tools.card ? tools.card->ShowMoveToConstraint(owner, tools, EagerTime,
                                                             [=, this] { GiveWay(*result, owner); })
                          : Commands::EmptyCoroutine();
      }),
      Commands::WaitForSeconds(EagerTime), Commands::Do([=, this] {
        if (owner) assetProvider_->AssignConstraintCardAssets(*owner, *result->Constraint);
      }),
      Commands::WaitForSeconds(CutTime - EagerTime), Commands::Do([=] {
        if (tools.cut) tools.cut->Destroy();
        if (tools.tool) tools.tool->Destroy();  // and the card, which hangs on it
        if (chain) chain->BringToDefault();
      }));
  co_yield Commands::Parallel(Commands::Call(chain, &ConnectedCardsRopeView::BringToFront),
                              Commands::Await(owner->WithBringingUpFront(cut, true, {})));
}

// Views may be missing: the card was dressed when the rules were ahead of this record.
void BoardView::GiveWay(const Result::UpdateConstraint& result, Handle<CardView> owner) {
  const auto& constraint = result.Constraint;
  // Called back in the middle of a flight, when the owner may have gone.
  if (!owner || !constraint) return;
  if (Is<ChainConstraint>(constraint)) {
    if (auto* rope = owner->GetChildViewOrDefault<RopeCardView>()) rope->TriggerRopeEffect();
  } else if (const auto* curtain = Cast<LockConstraint>(constraint.get())) {
    PlayAudio(FireSoundEffectType::DestroyCurtain, {.Index = -1});
    if (auto* cloth = owner->GetChildViewOrDefault<HiddenCardView>()) cloth->SplitCurtain(*curtain);
    const Handle<BearCardView> bear = owner->GetChildViewOrDefault<BearCardView>();
    // The bear is reset only when the last layer of the curtain goes, and 0.15 s later, so the
    // handle is checked once more.
    if (result.Completed && bear) {
      Commands::RunOn(Commands::DelayedAction(0.15,
                                              [bear] {
                                                if (bear) bear->ResetBunnyTransform();
                                              }),
                      *this);
    }
  } else if (const auto* seed = Cast<SeedConstraint>(constraint.get())) {
    CutFlower(*seed, *owner, result.VaseId);
  }
}

void BoardView::CutFlower(const SeedConstraint& seed, CardView& owner, std::optional<int> vaseId) {
  // A missing flower does not stop the rest: the vase is still filled.
  if (auto* flower = owner.GetChildViewOrDefault<SeedConstraintCardView>())
    Commands::RunOn(flower->Cut(anchor_), *this);
  Assert::IsTrue(vaseId.has_value(), "result.VaseId.HasValue");
  if (!vaseId) return;
  const Handle<VaseCardView> vase = CardAt(*vaseId).GetChildView<VaseCardView>();
  if (!vase) return;
  SceneObject& object = assetProvider_->FlyingFlowerBlueprint()->Instantiate(anchor_.Get());
  LetLoose(object);
  object.SetPosition(owner.Object().Position());
  auto* flying = object.Get<SeedFlyingFlowerView>();
  flying->UpdateContent(seed.Color);
  // Fill counts the flower at once and its result picks the sound, but the vase changes its look
  // only after FlowerLands. Flowers cut in quick succession therefore get the right count before
  // the earlier ones have landed.
  PlayAudio(SoundEffectType::SeedFlowerCut, {.Index = vase->Fill()});
  // Not awaited by the caller. The flying flower is destroyed after both the flight and the
  // delayed update are over.
  Commands::RunOn(Commands::Sequence(Commands::Parallel(flying->FlyTo(vase->Object()),
                                                        Commands::DelayedAction(FlowerLands,
                                                                                [vase] {
                                                                                  if (vase)
                                                                                    vase->UpdateFilledState();
                                                                                })),
                                     Commands::Destroy(object)),
                  *this);
}

Routine BoardView::ShowReverseUpdateConstraint(Record<Result::ReverseUpdateConstraint> result) {
  // The card has to be in the waste again before it can be shown flying back from the owner.
  const Handle<CardView> played = waste_->CreateCard(*result->OtherCard);
  const Handle<CardView> owner = CardAt(result->Constraint->Owner->Id);
  // Dressed before the flower is looked up below, so that RevertCut finds the view of the restored
  // constraint.
  assetProvider_->AssignConstraintCardAssets(*owner, *result->Constraint);
  co_yield Commands::None();
  // A vase in the record means that a flower had been cut, so vase and flower are turned back
  // together.
  if (result->VaseId) {
    if (auto* vase = CardAt(*result->VaseId).GetChildView<VaseCardView>()) {
      vase->ReverseFill(result->FlowersLeft);
    }
    if (auto* flower = owner->GetChildViewOrDefault<SeedConstraintCardView>()) flower->RevertCut();
  }
  if (played) co_yield Commands::Await(played->ShowReverseMoveToConstraint(owner, waste_));
}

}  // namespace Quorvel::View
