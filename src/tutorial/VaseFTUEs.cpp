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
  const CardList playable = Model().Board().PlayableCards(), matches = Model().Board().Matches();
  Covered found;
  for (const Card* card : Model().Board().AllCards()) {
    if (!Is<SeedCard>(*card) || card->BlockingMyselfCardIds.size() != 1) continue;
    const int cover = card->BlockingMyselfCardIds.front();
    const View::CardView* seed = ViewOf(*card);
    if (!seed || !Contains(playable, cover) || !views.HasCard(cover)) continue;
    const bool fits = Contains(matches, cover);
    if (!fits && !showsAllSeeds_) continue;
    found.Seeds.push_back(seed->GetHighlightable());
    found.Covers.push_back(views.GetCard(cover)->GetHighlightable());
    if (fits) found.Targets.emplace_back(views.GetCard(cover));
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
  co_yield WaitForMoment([this] { return !FindCoveredSeeds().Targets.empty(); });
  if (IsLevelOver()) co_yield Manager().Stop("the level is over");
  {
    const Busy blocked = Manager().BlockGame();
    co_yield WaitUntilTableRests();
    const Covered found = FindCoveredSeeds();
    InterceptionTargets first = found.Targets;
    if (first.size() > 1) first.resize(1);
    co_yield ShowPopupAndWaitForInterception(
        first_, found.Targets, {.Tint = magenta, .PointsUp = true, .interceptionTargetsWithArrows = first},
        {{.Tint = limeGreen, .What = found.Seeds}, {.Tint = {}, .What = found.Covers}});
    co_yield WaitUntilTableRests();  // the flowers have grown
  }
  co_yield WaitForMoment([this] { return FindFlower() != nullptr; });
  if (IsLevelOver()) co_return;  // the seeds have been seen
  const Busy blocked = Manager().BlockGame();
  co_yield WaitUntilTableRests();
  co_yield Commands::WaitForSeconds(1);
  co_yield Manager().ShowPopupAndWaitForAnyTouch(second_, {});
  const Card* flower = FindFlower();
  if (!flower) co_return;
  co_yield Manager().WaitForInterceptionAny({ViewOf(*flower)}, {.Tint = magenta},
                                            {{.Tint = limeGreen, .What = VaseFor(*flower)}, TopOfWaste()});
}

}  // namespace Quorvel
