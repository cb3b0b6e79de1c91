#include "tutorial/CardFeatureFTUE.h"

#include "base/Contains.h"
#include "level/GameController.h"
#include "model/cards/SpecialCards.h"
#include "tutorial/CardLessons.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

COMPONENT(CardFeatureFTUE, GameFTUEBehaviour, FIELDS(popup_))
#define ENTER(Type, Feature) COMPONENT(Type, CardFeatureFTUE)
CARD_FTUES(ENTER)
#undef ENTER
COMPONENT(FTUE_FeatureSuitOnly, CardFeatureFTUE)
COMPONENT(IceFTUE, CardFeatureFTUE, FIELDS(highlightableSprite_))
COMPONENT(FTUE_FeatureIce, IceFTUE)
COMPONENT(FTUE_FeatureIceTwo, IceFTUE)
COMPONENT(FTUE_FeatureCardDeck, CardFeatureFTUE)

CardFeatureFTUE::CardFeatureFTUE(CardFeatures feature) : lesson_(CardLesson::Of(feature)) {}

CardFeatures CardFeatureFTUE::CardFeature() const { return lesson_.Feature; }
std::optional<int> CardFeatureFTUE::PlannedLevelNumber() const { return lesson_.PlannedLevel; }
bool CardFeatureFTUE::CanStartWithDefinition(const GameDefinition& definition) const {
  return definition.Board && lesson_.IsInLevel(*definition.Board);
}

CardViews CardFeatureFTUE::FindCards() const {
  CardViews views;
  for (const Card* card : lesson_.Find(Model().Board())) {
    if (View::CardView* view = ViewOf(*card)) views.emplace_back(view);
  }
  return views;
}

Highlightables CardFeatureFTUE::LightsOf(const CardViews& cards) {
  Highlightables lights;
  for (const auto& card : cards) lights.push_back(card->GetHighlightable());
  return lights;
}

std::vector<Busy> CardFeatureFTUE::Lift(const CardViews& cards) const {
  std::vector<int> ids;
  for (const auto& card : cards) ids.push_back(card->CardId());
  std::vector<Busy> lifted;
  for (std::size_t i = 0; i < ids.size(); ++i) {
    const Card* card = Model().Board().FindCard(ids[i]);
    const View::CardView* view = card ? ViewOf(*card) : nullptr;
    if (!view) continue;
    lifted.push_back(Manager().Lift(view->Object()));
    for (const int above : card->BlockingMyselfCardIds) {
      if (!Contains(ids, above)) ids.push_back(above);
    }
  }
  return lifted;
}

Routine CardFeatureFTUE::Run() {
  co_yield WaitUntilLevelShows();
  co_yield Commands::WaitForSeconds(0.1);
  co_yield WaitForMoment([this] { return !FindCards().empty(); });
  if (IsLevelOver()) co_yield Manager().Stop("the level is over");
  const Busy blocked = Manager().BlockGame();
  const CardViews cards = FindCards();
  co_yield WaitUntilTableRests();
  co_yield Show(cards);
}

Routine CardFeatureFTUE::Show(CardViews cards) {
  if (lesson_.How == CardLesson::Guide) {
    co_yield ShowPopupAndWaitForInterception(popup_, {cards.begin(), cards.end()}, {.Tint = limeGreen},
                                             {TopOfWaste()});
  } else {
    const std::vector<Busy> lifted = Lift(cards);
    Manager().AddHighlighting(LightsOf(cards), limeGreen);
    co_yield Manager().ShowPopupAndWaitForAnyTouch(popup_, {});
  }
}

Routine IceFTUE::Show(CardViews cards) {
  std::vector<Busy> held;
  for (const auto& light : LightsOf(cards)) {
    held.emplace_back([&] { light->ChangeHighlightSprite(highlightableSprite_); },
                      [light, sprite = light->HighlightSprite()] {
                        if (light) light->ChangeHighlightSprite(sprite);
                      });
  }
  CardViews hammers;
  if (CardFeature() == CardFeatures::Ice) {
    for (const Card* card : Model().Board().AllCards()) {
      if (View::CardView* view = Is<DefreezeCard>(*card) ? ViewOf(*card) : nullptr)
        hammers.emplace_back(view);
    }
  }
  const std::vector<Busy> lifted = Lift(hammers);
  Manager().AddHighlighting(LightsOf(hammers), limeGreen);
  co_yield Manager().ShowPopupAndWaitForAnyTouch(popup_, LightsOf(cards));
}

Routine FTUE_FeatureCardDeck::Show(CardViews cards) {
  std::vector<HighlightGroup> groups{TopOfWaste()};
  const Card* card = Model().Board().FindCard(cards.front()->CardId());
  const CardDeckCard* deck = card ? Model().Board().GetCardDeckForCard(*card) : nullptr;
  const View::CardView* pile = deck ? ViewOf(*deck) : nullptr;
  if (pile) groups.push_back({.Tint = {}, .What = {pile->GetHighlightable()}});
  co_yield ShowPopupAndWaitForInterception(popup_, {cards.front()}, {.Tint = limeGreen}, groups);
}

}  // namespace Quorvel
