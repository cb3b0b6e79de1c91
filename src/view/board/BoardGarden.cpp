/*
 * Plays hammers on ice, wind, seeds and vases, and their undoing. A hammer card stays on the board
 * from hit to hit until its strength is used up. Wind, seed and vase cards are taken out at the
 * start and announced; wind and seeds then move their effect from the card to the anchor's parent,
 * so that it outlives the card. Timed steps capture handles and check them when they run, because
 * views can go in between. Undoing ends in View::ShowReverseSpecial, except for the single hammer,
 * which ShowReverseDefreeze restores itself.
 */
#include "commands/ColorTweens.h"
#include "commands/CommandBehaviour.h"
#include "commands/Curves.h"
#include "commands/TransformTweens.h"
#include "core/extension/Extensions.h"
#include "core/types/Sounds.h"
#include "view/AssetProvider.h"
#include "view/board/BoardView.h"
#include "view/children/DefreezeCardView.h"
#include "view/children/IceCardView.h"
#include "view/children/SeedCardView.h"
#include "view/children/SeedConstraintCardView.h"
#include "view/children/VaseCardView.h"
#include "view/children/WindcardView.h"
#include "view/RecordGuard.h"

// Hammers on ice, wind against clouds, seeds that grow and vases that fill.
namespace Quorvel::View {
namespace {

// The blow lands after three quarters of HammerDuration, about 1.22 s, and the ice is redrawn
// IceBreaks later, at about 1.99 s.
constexpr double HammerDuration = 1.633, IceBreaks = 0.767;
constexpr double BetweenSeeds = 25.0 / 60, SeedFlight = 61.0 / 60;

}  // namespace

// --- hammers

Routine BoardView::ShowDefreeze(Record<Result::Defreeze> result) {
  const Handle<CardView> card = CardAt(result->DefreezeCard->Id), iced = CardAt(result->DefrozenCardId);
  const Handle<DefreezeCardView> hammerCard = card->GetChildView<DefreezeCardView>();
  if (!hammerCard) throw MissingView("the card has no hammer");
  co_yield Commands::Await(card->WaitForRevealWhenHidden());

  // Decides the end of the card: at zero it fades during this blow and is discarded below,
  // otherwise it is just redrawn with the strength that is left.
  const bool isUsedUp = result->DefreezeCardStrengthLeft == 0;
  const CommandDelegate changeHammerCard =
      isUsedUp ? Commands::Sequence(
                     Commands::Call(hammerCard, &DefreezeCardView::ShowUsedUp), Commands::WaitForSeconds(0.3),
                     Commands::Parallel(card->AlphaTo(0, 0.3f, false),
                                        Commands::ChangeTo(Ref<float>([] { return 1.f; },
                                                                      [hammerCard](const float& alpha) {
                                                                        if (hammerCard)
                                                                          hammerCard->SetAlpha(alpha);
                                                                      }),
                                                           0, 0.3, Ease::InOutSin())))
               : Commands::Do([=, this] {
                   if (card) assetProvider_->SetCardData(*card, *result->DefreezeCard, false);
                 });
  const CommandDelegate breakIce = Commands::Sequence(
      Commands::Do([=] {
        // Looked up when the blow lands, not when the commands are built.
        const Handle<IceCardView> ice = iced ? iced->GetChildView<IceCardView>() : nullptr;
        if (!ice) return;
        // With more than 1 left nothing breaks, and the card is just dressed for its new strength.
        if (result->DefrozenCardStrengthLeft == 1) ice->BreakSnow();
        if (result->DefrozenCardStrengthLeft == 0) ice->BreakIce();
      }),
      Commands::WaitForSeconds(IceBreaks),
      Commands::Do([=, this] { Dress(iced, *result->DefrozenCard, result->DefrozenCardStrengthLeft); }));
  // Only the first blow of a series is introduced this way; the following ones start at once.
  if (result->DefreezeIndex == 0) co_yield DrawBreath(*card);

  // Asked for after the waits above, during which the views may have gone.
  const Handle<SceneObject> hammer = hammerCard ? hammerCard->GetHammer() : nullptr;
  if (!hammer || !iced) throw MissingView("the hammer has nothing to hit");
  const glm::vec3 start = hammer->Position();
  glm::vec3 end = iced->Object().Position();
  // Keeps the hammer at its own depth during the whole swing.
  end.z = start.z;
  // A unit vector towards the target, turned by 20 degrees, that bends the path into an S. From
  // (0,0) to (4,0) it is about (0.94,0.34), which gives the control points (0.94,0.34) and
  // (3.06,-0.34).
  const glm::vec3 aside = FromEulerAngles({0, 0, 20}) * Extension::Normalized(end - start);
  // The hammer arrives after half of HammerDuration, about 0.82 s, and has turned upright after
  // about 0.61 s. It then stays over the target until the ice gives way.
  co_yield Commands::Parallel(
      Commands::SetActive(hammer, true), Commands::WaitForSeconds(HammerDuration), changeHammerCard,
      Commands::Sequence(Commands::WaitForSeconds(HammerDuration * 0.75), breakIce),
      Commands::RotateTo(hammer, glm::identity<glm::quat>(), HammerDuration * 0.75 * 0.5, Ease::OutSin()),
      Commands::Await(Commands::MoveAlongBezier(hammer, start + aside, end - aside, end,
                                                static_cast<float>(HammerDuration * 0.5), Ease::InOutSin())));
  // Hidden but kept, since the next blow uses the same hammer.
  if (hammer) hammer->SetActive(false);
  if (!isUsedUp) co_return;
  DiscardCard(result->DefreezeCard->Id);  // it has faded already
  if (hammer) hammer->Destroy();
}

// The model may be further ahead: the card is dressed for the strength that it has in this step.
void BoardView::Dress(Handle<CardView> view, Card& card, int iceStrength) {
  if (!view) return;
  // The card belongs to the model, so its strength is lent for this one call and put back right
  // after. If the model is at 0 already and this step leaves 1, the card is drawn with 1 and then
  // holds 0 again.
  const int strengthNow = std::exchange(card.IceStrength, iceStrength);
  assetProvider_->SetCardData(*view, card, false);
  card.IceStrength = strengthNow;
}

Routine BoardView::ShowReverseDefreeze(Record<Result::ReverseDefreeze> result) {
  co_yield Commands::Do([this, result] {
    const Card& hammer = *result->DefreezeCard;
    // With strength left the card has never gone from the board and is redrawn; at zero
    // ShowDefreeze had discarded it, so it has to be put back.
    if (result->DefreezeCardStrengthLeft != 0) {
      assetProvider_->SetCardData(CardAt(hammer.Id), hammer, false);
    } else {
      PutBack(hammer, hammer.Constraint || result->WasOpenBefore);
    }
    CardView& refrozen = CardAt(result->RefrozenCardId);
    assetProvider_->SetCardData(refrozen, *result->RefrozenCard, false);
    auto* ice = refrozen.GetChildViewOrDefault<IceCardView>();
    // The ice grows visibly only on a card that lies open.
    if (ice && refrozen.LiesOpen()) ice->TriggerIcing(true);
  });
}

Routine BoardView::ShowDefreezeGroup(Record<Result::DefreezeGroup> result) {
  // Just the special card goes here; the cards it acts on are not touched by this routine.
  co_yield Commands::Do([this, result] { Vanish(TakeOut(result->Location, *result->SpecialCard)); });
}
Routine BoardView::ShowReverseDefreezeGroup(Record<Result::ReverseDefreezeGroup> result) {
  co_yield View::ShowReverseSpecial(result, this, waste_);
}

// --- wind

Routine BoardView::ShowWind(Record<Result::Wind> result) {
  // Out of its location before the animation starts, so this routine owns the end of the card and
  // destroys it itself.
  const Handle<CardView> card = TakeOut(result->Location, *result->SpecialCard);
  co_yield Announce(*card);
  const Handle<WindcardView> wind = card->GetChildView<WindcardView>();
  if (!wind) throw MissingView("the card has no wind");
  const Handle<SceneObject> blowing = wind->Object(), table = anchor_->Parent();
  LetLoose(blowing);
  // The card fades in 5/60 s and is destroyed. The wind sets off at 0.4 s and reaches its goal at
  // 0.8 s, just before the clouds hide at 0.83 s. The last step removes it at about 2.57 s.
  co_yield Commands::Parallel(
      Commands::Sequence(Commands::Do([=] {
                           wind->ActivateWindEffect();
                           // Has to come before the card is destroyed, as the wind is still its
                           // child.
                           blowing->SetParent(table.Get());
                         }),
                         card->AlphaTo(0, 5.f / 60, false), Commands::Destroy(card->Object())),
      Commands::Sequence(Commands::WaitForSeconds(24.0 / 60),
                         Commands::MoveTo(blowing, glm::vec3(0), 0.4, Ease::InOutSin(), true)),
      Commands::Sequence(Commands::WaitForSeconds(50.0 / 60), Commands::Do([=, this] {
                           for (const int id : result->CloudsIdsToHide) CloudAt(id).HideClouds();
                           if (wind) wind->ActivateWindZone();
                         })),
      Commands::Sequence(Commands::WaitForSeconds(154.0 / 60), Commands::Destroy(blowing)));
}

Routine BoardView::ShowReverseWind(Record<Result::ReverseWind> result) {
  // ShowWind only hid these clouds, so their views are still in the map.
  for (const int id : result->HiddenCloudsIds) CloudAt(id).ShowClouds();
  co_yield View::ShowReverseSpecial(result, this, waste_);
}

// --- seeds

Routine BoardView::ShowSeeds(Record<Result::Seeds> result) {
  const Handle<CardView> card = TakeOut(result->Location, *result->SpecialCard);
  co_yield Announce(*card);
  const Handle<SeedCardView> sack = card->GetChildView<SeedCardView>();
  if (!sack) throw MissingView("the card has no seeds");
  const Handle<SceneObject> source = sack->Object(), table = anchor_->Parent();
  LetLoose(source);
  co_yield Commands::Sequence(Commands::Do([=] {
                                sack->BringToTop();
                                // The sack leaves the card first, because the card is destroyed at
                                // the end of this sequence and the seeds still start from the
                                // sack.
                                source->SetParent(table.Get());
                              }),
                              card->AlphaTo(0, 5.f / 60, false), Commands::Destroy(card->Object()));

  // A copy, so that sorting leaves the record's own order alone.
  std::vector<Card*> growing = result->SeedGrowCards;
  // From left to right, and within a column from the greater PosY to the smaller: (2,1), (1,0),
  // (1,3) becomes (1,3), (1,0), (2,1). Cards at the same place keep their order.
  std::ranges::stable_sort(growing, [](const Card* a, const Card* b) {
    return a->View.PosX != b->View.PosX ? a->View.PosX < b->View.PosX : a->View.PosY > b->View.PosY;
  });
  // The sack's own animation is the first entry, which is why the seeds below take size() - 1 as
  // their index: the first one gets 0. Seeds for vases go on counting after those for cards.
  CommandList throws{sack->ShowSeeds()};
  for (Card* target : growing) {
    const Handle<CardView> view = CardAt(target->Id);
    throws.push_back(ThrowSeed(source, view->Object(), static_cast<int>(throws.size()) - 1, [=, this] {
      if (view) GrowFlower(*view, *target);
    }));
  }
  for (const auto& [vaseId, count] : result->SeedsCountByDirectlyFilledVases) {
    const Handle<VaseCardView> vase = CardAt(vaseId).GetChildView<VaseCardView>();
    if (!vase) continue;
    for (int i = 0; i < count; ++i) {
      throws.push_back(ThrowSeed(source, vase->Object(), static_cast<int>(throws.size()) - 1, [vase] {
        if (!vase) return;
        // Here the vase is filled on impact, one seed at a time, unlike in CutFlower, where it
        // counts the flower before the flight.
        vase->Fill();
        vase->UpdateFilledState();
      }));
    }
  }
  co_yield Commands::Parallel(std::move(throws));
  // Not earlier, because each seed reads its starting point from the sack when it is thrown.
  if (source) source->Destroy();
}

// Builds the flight of one seed. The seed is created when its turn comes, and onImpact runs even
// if the target has gone, so the callbacks have to check their own views.
CommandDelegate BoardView::ThrowSeed(Handle<SceneObject> source, Handle<SceneObject> target, int index,
                                     std::function<void()> onImpact) {
  // Shared by the three steps: the first creates the seed, the others move and destroy it.
  const auto seed = std::make_shared<Handle<SceneObject>>();
  const CommandDelegate flight = Commands::Sequence(
      Commands::Do([=, this] {
        *seed = assetProvider_->FlyingSeedBlueprint()->Instantiate(anchor_.Get());
        LetLoose(*seed);
        PlayAudio(SoundEffectType::SeedSpawn, {.Index = index});
        if (source) (*seed)->SetPosition(source->Position());
      }),
      Commands::Defer([=] {
        // Decided at take-off, with the position that the target has then. If the seed or the
        // target is missing, the impact follows at once.
        return *seed && target ? Commands::MoveTo(*seed, target->Position(), SeedFlight) : Commands::None();
      }),
      Commands::Do([=] {
        onImpact();
        PlayRandomAudio(SoundEffectType::SeedHit);
        if (*seed) (*seed)->Destroy();
        IAudio* audio = Service<IAudio>::Get();
        if (index == 0 && audio) audio->ResetIndexOn(SoundEffectType::SeedGrassFlowerPop);
      }));
  // Seed 3 starts after 3 * 25/60 = 1.25 s and lands about 1.02 s later. Several seeds are thus in
  // the air at the same time.
  return index > 0 ? Commands::Delayed(index * BetweenSeeds, flight) : flight;
}

void BoardView::GrowFlower(CardView& view, const Card& card) {
  if (!card.Constraint) return;  // cut already: the model is ahead
  // This comes first, since the flower view fetched below belongs to the constraint that is
  // assigned here.
  assetProvider_->AssignConstraintCardAssets(view, *card.Constraint);
  auto* flower = view.GetChildView<SeedConstraintCardView>();
  if (!flower) return;
  flower->Unlock(true);
  const bool showsBack = view.ShowsBack();
  // On a card that lies face down the grass is shown, and the particles then hang on the card's
  // holder instead of the flower's.
  if (showsBack) {
    view.ActivateGrass(true);
    flower->SpeedUpGrass();
  }
  assetProvider_->SeedsParticlesBlueprint()->Instantiate(
      (showsBack ? view.SeedsHolder() : flower->SeedsHolder()).Get());
}

Routine BoardView::ShowReverseSeeds(Record<Result::ReverseSeeds> result) {
  co_yield Commands::None();
  for (const Card* card : result->SeedGrowCards) {
    CardView& view = CardAt(card->Id);
    view.UpdateDepth(0.8f, true);
    // The old flower goes before the constraint in the model is dressed; if the card has none now,
    // it simply stays without a flower.
    view.RemoveChildView<SeedConstraintCardView>();
    if (card->Constraint) assetProvider_->AssignConstraintCardAssets(view, *card->Constraint);
    view.ActivateGrass(false);
  }
  for (const auto& [vaseId, flowersLeft] : result->FlowersLeft) {
    // Takes the count from the record instead of emptying the vase seed by seed.
    if (auto* vase = CardAt(vaseId).GetChildView<VaseCardView>()) vase->ReverseFill(flowersLeft);
  }
  co_yield View::ShowReverseSpecial(result, this, waste_);
}

// --- vases

Routine BoardView::ShowFlowerVase(Record<Result::FlowerVase> result) {
  const Handle<CardView> card = TakeOut(result->Location, *result->SpecialCard);
  co_yield Announce(*card);
  auto* vase = card->GetChildView<VaseCardView>();
  if (!vase) throw MissingView("the card has no vase");
  // The card starts to fade after about 1.83 s and is gone at about 2.08 s, while the vase plays
  // its completion under the anchor's parent.
  co_yield Commands::Await(card->WithBringingUpFront(
      Commands::Parallel(
          vase->Complete(anchor_->Parent()),
          Commands::Sequence(Commands::WaitForSeconds(110.0 / 60), card->AlphaTo(0, 0.25f, false))),
      true, {}));
  // TakeOut has already removed the card from its location, so destroying the object is all that
  // is left.
  if (card) card->Object().Destroy();
}

Routine BoardView::ShowReverseVase(Record<Result::ReverseFlowerVase> result) {
  co_yield Commands::None();
  // A completed vase changes no other card in ShowFlowerVase, so nothing but the special card has
  // to return.
  co_yield View::ShowReverseSpecial(result, this, waste_);
}

}  // namespace Quorvel::View
