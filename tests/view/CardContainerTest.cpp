/*
 * Tests how the board and the stock create, order, find, remove and destroy card views, and how an
 * undone special card returns to the board. A test builds a definition, wraps it in a card and
 * hands that to a container of the level scene. From then on it works with the view it gets back,
 * or asks the container by id or index. Misuse is expected to be logged and to leave the container
 * as it was, so the log is watched too.
 */
#include <gtest/gtest.h>

#include "base/Log.h"
#include "model/cards/SpecialCards.h"
#include "tests/kit/Complaints.h"
#include "tests/view/LevelScene.h"

using namespace Quorvel;
using namespace Quorvel::View;

namespace {

struct Containers : testing::Test, LevelScene {
  static std::shared_ptr<ValueCardDefinition> Define(int id, double x, double y, int order, double rotation) {
    auto definition = std::make_shared<ValueCardDefinition>();
    definition->Id = id;
    definition->View = {x, y, order, rotation};
    definition->FixedValues = FixedCardValues(ValueCardData());
    return definition;
  }
  std::vector<std::string> Logged;
  // Declared after `Logged`, so it is destroyed first and the callback cannot write into a dead
  // vector.
  Subscription Listener = Log::Listen([this](const LogLine& line) {
    if (line.Channel != LogChannel::Message) Logged.push_back(line.Text);
  });
};
using Ids = std::vector<int>;

}  // namespace

TEST_F(Containers, BoardCardsLieWhereTheirDefinitionSays) {
  // The anchor lifts y from -1 to -0.5, and drawing order 12 becomes z = -0.12, a hundredth per
  // step towards the viewer.
  ValueCard card(Define(7, 2, -1, 12, 15));
  CardView* view = Board.CreateCard(card);
  ASSERT_TRUE(view);
  EXPECT_EQ(view->Object().Name(), "Card: 7");
  EXPECT_FALSE(view->Object().IsActive());
  EXPECT_EQ(view->Object().Parent(), Board.Anchor()->Parent());
  // The board of these tests has scale 1 and its anchor at (0, 0.5).
  EXPECT_NEAR(glm::distance(view->Object().LocalPosition(), glm::vec3(2, -0.5f, -0.12f)), 0, 1e-5);
  EXPECT_NEAR(view->Object().LocalEulerAngles().z, 15, 1e-3);
  ValueCard open(Define(8, 0, 0, 0, 15));
  open.IsFrontSideAlways = true;
  // An open card is turned to its other side, so a lean of 15 has to be stored as -15 to look the
  // same.
  EXPECT_FLOAT_EQ(Board.CreateCard(open)->DefaultRotation().z, -15);
  EXPECT_EQ(Logged, std::vector<std::string>{});
}

TEST_F(Containers, KeepAnOrderOfTheirOwnAndSurviveWrongIds) {
  // Without an index a card goes to the end: 5, then 3. Card 9 asks for index 1 and pushes 3 back,
  // which gives 5, 9, 3. The model card dies with each pass while its view stays in the stock.
  for (const int id : {5, 3, 9}) {
    ValueCard card(Define(id, 0, 0, 0, 0));
    Stock.CreateCard(card, id == 9 ? std::optional(1) : std::nullopt);
  }
  EXPECT_EQ(Stock.CardIds(), (Ids{5, 9, 3}));
  EXPECT_EQ(Stock.GetCardByIndex(1)->CardId(), 9);
  EXPECT_EQ(Stock.GetCardPosition(3), Stock.GetCardPositionByIndex(2));
  CardView* taken = Stock.RemoveCard(9);
  EXPECT_EQ(Stock.CardIds(), (Ids{5, 3}));
  EXPECT_TRUE(Logged.empty());

  Complaints heard;
  EXPECT_FALSE(Stock.GetCard(9));
  EXPECT_FALSE(Stock.RemoveCard(9));
  EXPECT_FALSE(Stock.GetCardByIndex(2));
  // Adding a card twice is refused, so the id list keeps one entry for 5.
  Stock.AddCard(*Stock.GetCard(5));
  EXPECT_EQ(heard.TakeAll(), (std::vector<std::string>{"HasCard(9)", "HasCard(9)",
                                                       "cardIndex < cardIds.Count", "!HasCard(5)"}));
  EXPECT_EQ(Stock.CardIds(), (Ids{5, 3}));

  // A removed view belongs to the caller and survives the reset, while a view still in the stock
  // is destroyed by it. Handles are used because they can be tested after their object is gone.
  const Handle<CardView> kept = taken, gone = Stock.GetCard(5);
  Stock.Reset();
  Wait(0.05);
  EXPECT_TRUE(Stock.GetAllCards().empty() && Stock.CardIds().empty());
  EXPECT_TRUE(kept);
  EXPECT_FALSE(gone);
}

TEST_F(Containers, AnUndoneSpecialCardComesBackOpenOrCovered) {
  for (const bool isCovered : {false, true}) {
    auto definition = std::make_shared<BombCardDefinition>();
    definition->Id = 4;
    if (isCovered) definition->BlockingMyselfCardIds = {11};
    BombCard bomb(definition);
    auto result = std::make_shared<Result::ReverseBomb>();
    result->SpecialCard = &bomb;
    // The delegate comes in as a parameter, which the coroutine frame keeps. A capture would
    // dangle, since the lambda itself is a temporary that dies before the routine ends.
    Play([](CommandDelegate restore) -> Routine {
      co_yield restore;
    }(View::ShowReverseSpecial(result, Board, Waste)));
    Wait(1);
    CardView& view = *Board.GetCard(4);
    EXPECT_TRUE(view.Object().IsActive());
    EXPECT_FALSE(view.ShowsBack());
    EXPECT_NEAR(view.Object().LocalEulerAngles().y, 180, 0.01);
    if (isCovered) {  // the record that covers it follows
      Play(view.ShowReverseShowCard(false));
      Wait(1);
      EXPECT_TRUE(view.ShowsBack());
      EXPECT_NEAR(view.Object().LocalEulerAngles().y, 0, 0.01);
    }
    // Frees id 4 for the second round.
    Board.Reset();
  }
}
