#include "tutorial/VaseFTUEs.h"

#include "level/GameController.h"
#include "model/cards/SpecialCards.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

COMPONENT(VaseFTUE, GameFTUEBehaviour, FIELDS(first_, second_))
COMPONENT(FTUE_FeatureVaseCard, VaseFTUE)
COMPONENT(FTUE_FeatureMultiColorVaseCard, VaseFTUE)

bool VaseFTUE::CanStartWithDefinition(const GameDefinition& definition) const {
  return definition.Board && std::ranges::any_of(definition.Board->Cards, [](const auto& card) {
           return Is<VaseCardDefinition>(*card);
         });
}

VaseFTUE::Covered VaseFTUE::FindCoveredSeeds() const {
  const View::BoardView& views = Level().View().Board();
  const CardList playable = Model().Board().PlayableCards();
  Covered found;
  for (const Card* card : Model().Board().AllCards()) {
    if (!Is<SeedCard>(*card) || card->BlockingMyselfCardIds.size() != 1) continue;
    const int cover = card->BlockingMyselfCardIds.front();
    const View::CardView* seed = ViewOf(*card);
    if (!seed || !Contains(playable, cover) || !views.HasCard(cover)) continue;
    found.Seeds.push_back(seed->GetHighlightable());
    found.Covers.emplace_back(views.GetCard(cover));
    if (!showsAllSeeds_) break;
  }
  return found;
}

const Card* VaseFTUE::FindFlower() const {
  for (const Card* card : Model().Board().Matches()) {
    if (Is<SeedConstraint>(card->Constraint) && ViewOf(*card)) return card;
  }
  return nullptr;
}

Highlightables VaseFTUE::VaseFor(const Card& flower) const {
  const SeedColors color = static_cast<const SeedConstraint&>(*flower.Constraint).Color;
  for (const Card* card : Model().Board().PlayableCards()) {
    const auto* vase = Cast<const VaseCard>(card);
    const View::CardView* view = vase && vase->Color == color ? ViewOf(*card) : nullptr;
    if (view) return {view->GetHighlightable()};
  }
  return {};
}

// What is to be tapped glows magenta here, and what is explained green.
Routine VaseFTUE::Run() {
  co_yield WaitUntilLevelShows();
  co_yield WaitForMoment([this] { return !FindCoveredSeeds().Covers.empty(); });
  if (IsLevelOver()) co_yield Manager().Stop("the level is over");
  {
    const Busy blocked = Manager().BlockGame();
    const Covered found = FindCoveredSeeds();
    InterceptionTargets first = found.Covers;
    if (first.size() > 1) first.resize(1);
    co_yield ShowPopupAndWaitForInterception(
        first_, found.Covers, {.Tint = magenta, .PointsUp = true, .interceptionTargetsWithArrows = first},
        {{.Tint = limeGreen, .What = found.Seeds}});
    co_yield Commands::WaitForSeconds(secondsToGrow_);
  }
  co_yield WaitForMoment([this] { return FindFlower() != nullptr; });
  if (IsLevelOver()) co_return;  // the seeds have been seen
  const Busy blocked = Manager().BlockGame();
  co_yield Commands::WaitWhile([this] { return !Level().IsMainQueueDone(); });
  co_yield Commands::WaitForSeconds(1);
  co_yield Manager().ShowPopupAndWaitForAnyTouch(second_, {});
  const Card* flower = FindFlower();
  if (!flower) co_return;
  co_yield Manager().WaitForInterceptionAny({ViewOf(*flower)}, {.Tint = magenta},
                                            {{.Tint = limeGreen, .What = VaseFor(*flower)}, TopOfWaste()});
}

}  // namespace Quorvel
