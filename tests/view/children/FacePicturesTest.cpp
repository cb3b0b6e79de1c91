/*
 * Takes strips of pictures of card faces and of the marks and bursts that go with them. Each strip
 * dresses its objects in one callback, choosing pictures by name, and may start an animation in a
 * second one. Counters outside the callbacks pick the face or number for each card, so they follow
 * the order of the calls, and a counter used by two strips has to be set back in between.
 */
#include "tests/view/children/CardStrip.h"
#include "view/children/CardDeckView.h"
#include "view/children/CoinEffect.h"
#include "view/children/DestroyerCardView.h"
#include "view/children/MovingCardView.h"
#include "view/children/OnFireEffect.h"
#include "view/children/PlainCardView.h"
#include "view/children/ShardOnCardView.h"
#include "view/children/SwapCardView.h"
#include "view/children/UpDownCardView.h"
#include "view/children/WildCardBoardView.h"
#include "view/children/WildcardView.h"

using namespace Quorvel;
using namespace Quorvel::View;

TEST_F(CardStrip, ValueCards) {
  int card = 0;
  const char* faces[][3] = {{"7", "red", "heart"},  {"10", "black", "spade"}, {"Q", "red", "diamond"},
                            {"A", "black", "club"}, {"2", "black", "spade"},  {"K", "red", "heart"}};
  Take("value", {0, 0, 0, 0, 0, 0}, [&](SceneObject& object) {
    // The row supplies the parts of the asset names: Q, red and diamond become cards/rank-Q-red,
    // cards/rank-small-Q-red and suits/diamond. The counter indexes the table directly, so six
    // calls are the limit.
    const auto& [number, color, suit] = faces[card++];
    ValueCardViewContent content;
    content.frontSprite = Picture("cards/front");
    content.suitSprite = Picture(fmt::format("suits/{}", suit));
    content.numberBig = Picture(fmt::format("cards/rank-{}-{}", number, color));
    content.numberSmall = Picture(fmt::format("cards/rank-small-{}-{}", number, color));
    Dress<ValueCardView>(object, content);
  });
}

TEST_F(CardStrip, Wildcards) {
  int card = 0;
  const char* faces[] = {
      "cards/wild", "cards/wild-plain", "cards/wild-colored-red", "cards/wild-colored-black",
      "cards/wild", "cards/wild"};
  Take(
      "wild", {18, 26, 40, 52, 70, 120},
      [&](SceneObject& object) {
        WildcardViewContent content;
        // Six names for six calls; the first picture returns for the last two cards.
        content.wildcardSprite = Picture(faces[card++]);
        Dress<WildcardView>(object, content);
      },
      [&](SceneObject& object) {
        WildcardViewContent content;
        // This second record sets the particle flag alone and leaves the sprite field at its
        // default.
        content.hasParticleAnimation = true;
        Of<WildcardView>(object).UpdateContent(content);
      });
}

TEST_F(CardStrip, UpDownCards) {
  // An up card is the red 7 of hearts and a down card the black 10 of spades. A restricted card
  // has a dark front, so its small number and arrow turn white, and its big number and the
  // alternate swap colours. A restricted down card thus gets rank-10-black as big number and
  // rank-10-white as alternate.
  const auto dress = [](SceneObject& object, bool isUp, bool isRestricted) -> UpDownCardView& {
    UpDownCardViewContent content;
    const char* color = isUp ? "red" : "black";
    content.frontSprite = Picture(isRestricted ? "cards/front-black" : "cards/front");
    content.suitSprite = Picture(isUp ? "suits/heart" : isRestricted ? "suits/spade-white" : "suits/spade");
    const std::string rank = isUp ? "7" : "10";
    content.numberBig = Picture(fmt::format("cards/rank-{}-{}", rank, isRestricted ? color : "white"));
    content.numberBigAlternate =
        Picture(fmt::format("cards/rank-{}-{}", rank, isRestricted ? "white" : color));
    content.numberSmall =
        Picture(fmt::format("cards/rank-small-{}-{}", rank, isRestricted ? "white" : color));
    content.upDownCardSprite =
        Picture(fmt::format("cards/arrow-{}-{}", isUp ? "up" : "down", isRestricted ? "white" : color));
    content.valueChangeType =
        isUp ? UpDownCardView::ValueChangeType::Up : UpDownCardView::ValueChangeType::Down;
    // The 10 is wider than a one-digit rank, so the down card has its number shrunk.
    if (!isUp) content.scaleFactor = glm::vec3(-0.15f);
    UpDownCardView& view = Dress<UpDownCardView>(object, content);
    view.OnCardViewHolderStatChanged(CardViewHolderStat::Board);
    return view;
  };
  int card = 0;
  Take("updown", {0, 0, 0, 0, 16, 30}, [&](SceneObject& object) {
    // Even calls point up and odd ones down, and the second card alone is restricted. The third
    // and fourth then move to the waste, which has to come after dress, since dress ends by
    // putting the view on the board.
    UpDownCardView& view = dress(object, card % 2 == 0, card == 1);
    if (card == 2 || card == 3) view.OnCardViewHolderStatChanged(CardViewHolderStat::Waste);
    ++card;
  });
  Take(
      "updown-change", {4, 10, 18, 22, 26, 32, 40, 48},
      [&](SceneObject& object) { dress(object, true, false); },
      [](SceneObject& object) { Of<UpDownCardView>(object).EnableValueChangeAnimation(); });
}

TEST_F(CardStrip, SwapCards) {
  // One shadow serves every card of the strip, and it must outlive the callbacks that hold it by
  // reference.
  SceneObject& shadow = World().CreateObject("shadow");
  Take(
      "swap", {0, 4, 12, 20, 28, 34, 40},
      [&](SceneObject& object) {
        SwapCardViewContent content;
        content.frontSprite = Picture("cards/front");
        content.suitSprite1 = Picture("suits/heart");
        content.number1 = Picture("cards/rank-10-red");
        content.suitSprite2 = Picture("suits/spade");
        content.number2 = Picture("cards/rank-K-black");
        Dress<SwapCardView>(object, content);
      },
      [&](SceneObject& object) { Run(Of<SwapCardView>(object).SwapRotation(shadow)); });
}

TEST_F(CardStrip, Marks) {
  int card = 0;
  Take("destroyer", {1, 1, 1, 1}, [&](SceneObject& object) {
    Face(object, card == 1 ? "10-black" : "7-red");
    DestroyerCardView& view = Add<DestroyerCardView>(object);
    DestroyerCardViewContent content;
    // The amount is the counter after it has grown, so the calls give 1, 2 and 3. The fourth finds
    // 3, shows a two-digit 12 and leaves the counter alone. Face reads the counter earlier, which
    // gives the second card the black 10.
    content.destroyerAmount = card == 3 ? 12 : ++card;
    view.UpdateContent(content);
    view.SetYRotation();
  });
  // Set back because the strip above leaves it at 3. The decks then show 0, 12 and 24 and not 36
  // and more.
  card = 0;
  Take("deck", {1, 1, 1},
       [&](SceneObject& object) { Add<CardDeckView>(object).SetCounterText(card++ * 12); });
  Take(
      "coins", {8, 10, 14, 18, 26, 34, 40}, [](SceneObject&) {},
      [](SceneObject& object) {
        // The effect is hung beside the object, under the same parent, so it does not take on the
        // object's own turn or size.
        SceneObject& effect = *Instantiate("cards/CoinEffect", object.Parent());
        effect.Get<CoinEffect>()->InitAndPlay(effect.Get<CoinEffect>(), 25);
      });
}

TEST_F(CardStrip, Bursts) {
  Take(
      "wildburst", {2, 6, 12, 20, 30, 44}, [](SceneObject& object) { Add<ValueCardView>(object); },
      [](SceneObject& object) {
        // Static because the callback captures nothing. It keeps its value for the whole run of
        // the program, but six calls are two full rounds of no colour, red and black, so a repeat
        // starts with no colour again.
        static int card = 0;
        const std::optional<CardColor> colors[] = {std::nullopt, CardColor::Red, CardColor::Black};
        Run(WildCardBoardView::ShowAndDestroyMatchEffect(
            World().System<TemplateSystem>().Load("cards/WildCardBoardView"), object, colors[card++ % 3]));
      },
      {.Width = 4, .Height = 4});
  Take(
      "fire", {5, 20, 60, 100}, [](SceneObject& object) { Add<ValueCardView>(object); },
      [](SceneObject& object) { Instantiate("cards/OnFireEffect", &object); }, {.Width = 3, .Height = 4});
}

TEST_F(CardStrip, PlainCards) {
  int card = 0;
  Take("plain", {0, 0, 0, 0}, [&](SceneObject& object) {
    const char* faces[] = {"cards/lock", "cards/key", "cards/hammer-group", "cards/front"};
    PlainCardViewContent content;
    content.frontSprite = Picture(faces[card]);
    Dress<PlainCardView>(object, content);
    // The fourth card, the plain front, also gets a moving mark and a row of four shards, so these
    // can be seen together on one face.
    if (card++ == 3) {
      MovingCardViewContent moving;
      moving.cardSprite = Picture("cards/moving");
      Dress<MovingCardView>(object, moving);
      Instantiate("cards/ShardOnCardView", &object)->Get<ShardOnCardView>()->Set(4, Picture("icons/diamond"));
    }
  });
}
