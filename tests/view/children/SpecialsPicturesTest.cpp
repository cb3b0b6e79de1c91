/*
 * Builds named strips of special cards, each with a list of frame numbers at which its cards are
 * to be seen. A test hands Take a template, the frames, a make callback that dresses a copy of the
 * template, and a start callback that sets that copy moving. The tests hold no expectations of
 * their own; what they pin down is the content and the moments. Counters declared outside the
 * callbacks choose the face of the next card, so the lists of faces must keep pace with the lists
 * of frames, and make has to run card by card.
 */
#include "commands/TransformTweens.h"
#include "tests/view/children/CardStrip.h"
#include "view/children/MovingCardView.h"
#include "view/children/OnFireEffect.h"
#include "view/children/PlainCardView.h"
#include "view/children/RopeCardView.h"
#include "view/children/SeedCardView.h"
#include "view/children/SeedConstraintCardView.h"
#include "view/children/ShardOnCardView.h"
#include "view/children/StockModifierCardView.h"
#include "view/children/SuitClearerView.h"
#include "view/children/SwapCardView.h"
#include "view/children/UpDownCardView.h"
#include "view/children/ValueCardView.h"
#include "view/children/VaseCardView.h"
#include "view/children/WildCardBoardView.h"
#include "view/children/WildcardView.h"
#include "view/children/WindcardView.h"

using namespace Quorvel;
using namespace Quorvel::View;

namespace {

// Puts a template layer over the base strip: the base deals in bare cards, while the tests want
// the view that sits on the card.
struct Strip : CardStrip {
  // Each card carries a copy of the template; `make` and `start` get that copy, or the card without one.
  void Take(const std::string& name, const std::string& templatePath, const std::vector<int>& frames,
            const Start& make, const Start& start, float width = 2, float height = 3) {
    // Links the card seen by make to the copy that start needs later. Both callbacks hold this
    // local by reference, so they must have run before the base Take returns.
    std::map<SceneObject*, SceneObject*> copies;
    CardStrip::Take(
        name, frames,
        [&](SceneObject& card) {
          // With an empty path the card stands in for its own copy, so a callback can build
          // whatever it likes below it, as the burst and fire strips do.
          SceneObject* copy = templatePath.empty() ? &card : Instantiate(templatePath, &card);
          copies[&card] = copy;
          make(*copy);
        },
        [&](SceneObject& card) { start(*copies[&card]); }, {.Width = width, .Height = height});
  }
  static Start Nothing() {
    return [](SceneObject&) {};
  }
  // The command comes in by value because a coroutine keeps its parameters in its own frame; a
  // reference to the caller's temporary would dangle by the time the routine is resumed.
  static Routine RunOnce(CommandDelegate command) { co_yield command; }
};

// The view has to sit on the object itself, since the result of Get is dereferenced unchecked. It
// is turned to its front before the content arrives, and returned so that a caller can go on
// changing its state.
template <class View, class Content>
View& Dress(SceneObject& object, const Content& content) {
  View& view = *object.Get<View>();
  view.ChangeRenderMode(CardViewRenderMode::Front);
  view.UpdateContent(content);
  return view;
}

// Gives a rope or a flower decoration a card to lie on. The value card becomes a sibling of the
// decoration, which therefore needs a parent.
void PutOnAValueCard(SceneObject& decoration) {
  const auto picture = [](const char* name) { return Engine::Current().System<SpriteLibrary>().Get(name); };
  ValueCardViewContent value;
  value.frontSprite = picture("cards/front");
  value.numberBig = picture("cards/rank-7-red");
  value.numberSmall = picture("cards/rank-small-7-red");
  value.suitSprite = picture("suits/heart");
  Dress<ValueCardView>(*Instantiate("cards/ValueCardView", decoration.Parent()), value);
  // The new value card was added behind the decoration in the sibling order; this puts the
  // decoration last again.
  decoration.SetAsLastSibling();
}
VaseCardViewContent Vase(SeedColors color, int capacity, int filled) {
  VaseCardViewContent content;
  content.color = color;
  content.capacity = capacity;
  content.filled = filled;
  return content;
}
SeedCardViewContent Seeds(SeedColors color, int count) {
  SeedCardViewContent content;
  content.color = color;
  content.count = count;
  return content;
}

}  // namespace

TEST_F(Strip, ValueCards) {
  int card = 0;
  const char* faces[][3] = {{"7", "red", "heart"},  {"10", "black", "spade"}, {"Q", "red", "diamond"},
                            {"A", "black", "club"}, {"2", "black", "spade"},  {"K", "red", "heart"}};
  Take(
      "value", "cards/ValueCardView", {0, 0, 0, 0, 0, 0},
      [&](SceneObject& object) {
        // One row is used up for each card, six rows for six frames. The first row leads to
        // suits/heart, cards/rank-7-red and cards/rank-small-7-red.
        const auto& [number, color, suit] = faces[card++];
        ValueCardViewContent content;
        content.frontSprite = Picture("cards/front");
        content.suitSprite = Picture(fmt::format("suits/{}", suit));
        content.numberBig = Picture(fmt::format("cards/rank-{}-{}", number, color));
        content.numberSmall = Picture(fmt::format("cards/rank-small-{}-{}", number, color));
        Dress<ValueCardView>(object, content);
      },
      Nothing());
}

TEST_F(Strip, Wildcards) {
  int card = 0;
  const char* faces[] = {
      "cards/wild", "cards/wild-plain", "cards/wild-colored-red", "cards/wild-colored-black",
      "cards/wild", "cards/wild"};
  Take(
      "wild", "cards/WildcardView", {18, 26, 40, 52, 70, 120},
      [&](SceneObject& object) {
        WildcardViewContent content;
        content.wildcardSprite = Picture(faces[card++]);
        Dress<WildcardView>(object, content);
      },
      [&](SceneObject& object) {
        // This is fresh content, not the one from make, so the particle flag is the one field set
        // and the sprite goes in at its default.
        WildcardViewContent content;
        content.hasParticleAnimation = true;
        object.Get<WildcardView>()->UpdateContent(content);
      });
}

TEST_F(Strip, UpDownCards) {
  // Restriction swaps the colours. An unrestricted up card has a white big 7 with a red alternate,
  // and its small number and arrow are red. A restricted down card lies on the black front with a
  // black big 10, a white alternate, and white for the rest.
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
    if (!isUp) content.scaleFactor = glm::vec3(-0.15f);
    UpDownCardView& view = Dress<UpDownCardView>(object, content);
    view.OnCardViewHolderStatChanged(CardViewHolderStat::Board);
    return view;
  };
  int card = 0;
  Take(
      "updown", "cards/UpDownCardView", {0, 0, 0, 0, 16, 30},
      [&](SceneObject& object) {
        // Even cards point up and odd ones down, and card 1 is the restricted one. Cards 2 and 3
        // have already been told Board by dress and then move on to Waste, so they show the state
        // after a change. The counter is read several times and may rise only at the end.
        UpDownCardView& view = dress(object, card % 2 == 0, card == 1);
        if (card == 2 || card == 3) view.OnCardViewHolderStatChanged(CardViewHolderStat::Waste);
        ++card;
      },
      Nothing());
  Take(
      "updown-change", "cards/UpDownCardView", {4, 10, 18, 22, 26, 32, 40, 48},
      [&](SceneObject& object) { dress(object, true, false); },
      [](SceneObject& object) { object.Get<UpDownCardView>()->EnableValueChangeAnimation(); });
}

TEST_F(Strip, SwapCards) {
  // One shadow object, outside the strip's cards, serves all seven rotations.
  SceneObject& shadow = World().CreateObject("shadow");
  Take(
      "swap", "cards/SwapCardView", {0, 4, 12, 20, 28, 34, 40},
      [&](SceneObject& object) {
        SwapCardViewContent content;
        content.frontSprite = Picture("cards/front");
        content.suitSprite1 = Picture("suits/heart");
        content.number1 = Picture("cards/rank-10-red");
        content.suitSprite2 = Picture("suits/spade");
        content.number2 = Picture("cards/rank-K-black");
        Dress<SwapCardView>(object, content);
      },
      [&](SceneObject& object) { Run(object.Get<SwapCardView>()->SwapRotation(shadow)); });
}

TEST_F(Strip, StockModifiers) {
  int card = 0;
  Take(
      "stock", "cards/StockModifierCardView", {0, 4, 8, 14, 20, 30, 44},
      [&](SceneObject& object) {
        StockModifierCardViewContent content;
        // Here the count merely picks the face: the seven cards get plus-1 to plus-5, then plus-3
        // twice.
        content.modifierCount = ++card > 5 ? 3 : card;
        content.frontSprite = Picture(fmt::format("cards/plus-{}", content.modifierCount));
        content.backSprite = Picture("cards/back");
        // Whatever the face says, the view is told three, so each card throws the same number.
        // With throws at frames 0, 11 and 22, as the stock modifier test in SpecialsTest.cpp finds
        // them, the pictures at 14 and 30 follow the second and the third throw.
        content.modifierCount = 3;
        Dress<StockModifierCardView>(object, content);
      },
      [](SceneObject& object) {
        Run(object.Get<StockModifierCardView>()->ShowNewCards([](int, Handle<Animator> animator) -> Routine {
          // The animator sits on a child, so it is the parent that has to be detached and moved.
          // Detaching and activating happen at once, in the callback; the returned routine holds
          // just the move, 45 frames long at 60 a second.
          SceneObject& flyer = *animator->Object().Parent();
          flyer.SetParent(nullptr);
          animator->Object().SetActive(true);
          return RunOnce(Commands::MoveBy(flyer, {0, -1, 0}, 0.75));
        }));
      },
      3, 4);
}

TEST_F(Strip, SuitClearers) {
  const std::vector<Suit> suits{Suit::Club, Suit::Diamond, Suit::Heart, Suit::Spade};
  for (const bool shoots : {false, true}) {
    int card = 0;
    Take(
        shoots ? "clearer-shoot" : "clearer-show", "cards/SuitClearerView",
        shoots ? std::vector{2, 4, 6, 10, 16, 24, 40} : std::vector{4, 10, 20, 34, 44, 52, 66},
        [&](SceneObject& object) {
          const char* faces[] = {"clubs", "diamonds", "hearts", "spades", "reds", "blacks", "any"};
          SuitClearerViewContent content;
          content.frontSprite = Picture(fmt::format("cards/clearer-{}", faces[card++]));
          Dress<SuitClearerView>(object, content);
        },
        [&](SceneObject& object) {
          const SuitClearerView& view = *object.Get<SuitClearerView>();
          // The counter goes on from make instead of starting again. After seven faces it stands
          // at 7, so the first card to start gets suits[3], the spade, and the next one the club.
          // This needs every make to be done before the first start; otherwise faces would be read
          // past its end.
          const Suit suit = suits[static_cast<std::size_t>(card++ % 4)];
          if (shoots) {
            view.ShootCard(object, suit);
          } else {
            // Showing takes a mere position, while shooting takes the target object itself.
            view.ShowCard(object.Position(), suit);
          }
        },
        3, shoots ? 4 : 8);
  }
}

TEST_F(Strip, WindCards) {
  Take(
      "wind", "cards/WindcardView", {0, 6, 14, 30, 50, 60, 80, 110, 140},
      [](SceneObject& object) {
        WindcardViewContent content;
        content.windcardSprite = Picture("cards/wind");
        Dress<WindcardView>(object, content);
      },
      [](SceneObject& object) {
        object.Get<WindcardView>()->ActivateWindEffect();
        object.Get<WindcardView>()->ActivateWindZone();
        object.Get<WindcardView>()->SetAlpha(0);
      },
      4, 6);
}

TEST_F(Strip, RopesAndMarks) {
  int card = 0;
  Take(
      "rope", "cards/RopeCardView", {0, 0, 0, 3, 8, 14, 22, 30},
      [&](SceneObject& object) {
        PutOnAValueCard(object);
        RopeCardViewContent content;
        // The second card alone has a level 2 rope, and front and back share the picture of that
        // level.
        content.ropeLevel = card == 1 ? 2 : 1;
        content.frontRopeSprite = content.backRopeSprite =
            Picture(fmt::format("cards/rope-{}", content.ropeLevel));
        content.viewEnabled = true;
        Dress<RopeCardView>(object, content);
        ++card;
      },
      [](SceneObject& object) {
        RopeCardView& view = *object.Get<RopeCardView>();
        // The effect is triggered while the view still holds its rope content; the default content
        // replaces it afterwards.
        view.TriggerRopeEffect();
        view.UpdateContent(RopeCardViewContent());
      });
  // The rope strip left the counter at 8, far beyond the four faces below.
  card = 0;
  Take(
      "plain", "cards/PlainCardView", {0, 0, 0, 0},
      [&](SceneObject& object) {
        const char* faces[] = {"cards/lock", "cards/key", "cards/hammer-group", "cards/front"};
        PlainCardViewContent content;
        content.frontSprite = Picture(faces[card]);
        Dress<PlainCardView>(object, content);
        // The fourth card also carries a moving card and a shard mark. Both are siblings of the
        // plain view, added after it.
        if (card++ == 3) {
          MovingCardViewContent moving;
          moving.cardSprite = Picture("cards/moving");
          Dress<MovingCardView>(*Instantiate("cards/MovingCardView", object.Parent()), moving);
          Instantiate("cards/ShardOnCardView", object.Parent())
              ->Get<ShardOnCardView>()
              ->Set(4, Picture("icons/diamond"));
        }
      },
      Nothing());
}

TEST_F(Strip, Bursts) {
  Take(
      "wildburst", "", {2, 6, 12, 20, 30, 44},
      [](SceneObject& object) { Instantiate("cards/ValueCardView", &object); },
      [](SceneObject& object) {
        // Being static, the counter lasts from one call to the next without a capture. The six
        // cards get no colour, red, black and then the same again, which leaves it at a multiple
        // of three should the test be repeated in one process.
        static int card = 0;
        const std::optional<CardColor> colors[] = {std::nullopt, CardColor::Red, CardColor::Black};
        Run(WildCardBoardView::ShowAndDestroyMatchEffect(
            World().System<TemplateSystem>().Load("cards/WildCardBoardView"), object, colors[card++ % 3]));
      },
      4, 4);
  Take(
      "fire", "", {5, 20, 60, 100}, [](SceneObject& object) { Instantiate("cards/ValueCardView", &object); },
      [](SceneObject& object) { Instantiate("cards/OnFireEffect", &object); }, 3, 4);
}

TEST_F(Strip, Vases) {
  int card = 0;
  Take(
      "vase", "cards/VaseCardView", {0, 30, 30, 30, 30, 30},
      [&](SceneObject& object) {
        // The fill runs from 0 to 5 of 5, so the last vase is full. Its colour wraps round to that
        // of the first.
        Dress<VaseCardView>(object, Vase(static_cast<SeedColors>(card % 5), 5, card));
        ++card;
      },
      Nothing());
  Take(
      "vase-collect", "cards/VaseCardView", {2, 5, 9, 15, 22},
      [](SceneObject& object) { Dress<VaseCardView>(object, Vase(SeedColors::Pink, 3, 1)); },
      [](SceneObject& object) {
        // Fill takes the place for a flower without changing what is shown; UpdateFilledState then
        // brings the view up to date, and so must come second.
        object.Get<VaseCardView>()->Fill();
        object.Get<VaseCardView>()->UpdateFilledState();
      });
  Take(
      "vase-complete", "cards/VaseCardView", {0, 8, 18, 30, 50, 62, 68, 76, 100, 150},
      [](SceneObject& object) { Dress<VaseCardView>(object, Vase(SeedColors::Yellow, 3, 3)); },
      [](SceneObject& object) { Run(object.Get<VaseCardView>()->Complete(object.Parent())); }, 3, 5);
}

TEST_F(Strip, Seeds) {
  int card = 0;
  Take(
      "seed", "cards/SeedCardView", {0, 0, 0, 0, 0},
      [&](SceneObject& object) {
        // Worked out beforehand because the order in which arguments are evaluated is not fixed,
        // and the call below also increments the counter.
        const int count = card + 1;
        Dress<SeedCardView>(object, Seeds(static_cast<SeedColors>(card++), count));
      },
      Nothing());
  Take(
      "seed-throw", "cards/SeedCardView", {2, 8, 14, 25, 32, 50, 76, 100, 120, 130},
      [](SceneObject& object) { Dress<SeedCardView>(object, Seeds(SeedColors::Pink, 3)); },
      [](SceneObject& object) {
        object.Get<SeedCardView>()->SetAlpha(0);
        // Three seeds take (3 * 25 + 56) = 131 frames by the formula checked in SpecialsTest.cpp,
        // so the picture at 130 comes just before the end.
        Run(object.Get<SeedCardView>()->ShowSeeds());
      });
}

TEST_F(Strip, Flowers) {
  int card = 0;
  // Both strips share this counter through the reference. The first uses it seven times, so the
  // cut flowers begin with colour 7 % 5 = 2.
  const auto dress = [&card](SceneObject& object) {
    PutOnAValueCard(object);
    SeedConstraintCardViewContent content;
    content.color = static_cast<SeedColors>(card++ % 5);
    content.viewEnabled = true;
    Dress<SeedConstraintCardView>(object, content);
  };
  Take("flowers-grow", "cards/SeedConstraintCardView", {10, 40, 70, 100, 150, 240, 400}, dress,
       [](SceneObject& object) { object.Get<SeedConstraintCardView>()->Unlock(true); });
  Take(
      "flowers-cut", "cards/SeedConstraintCardView", {2, 8, 14, 24, 60, 110, 130},
      [&](SceneObject& object) {
        dress(object);
        object.Get<SeedConstraintCardView>()->RevertCut();
      },
      [](SceneObject& object) { Run(object.Get<SeedConstraintCardView>()->Cut(object.Parent())); }, 2, 4);
}

TEST_F(Strip, FlyingSeeds) {
  Take(
      "seed-fly", "", {4, 20, 40, 60, 64, 72, 84},
      [](SceneObject& object) { Instantiate("cards/ValueCardView", &object); },
      [](SceneObject& object) {
        SceneObject& seed = *Instantiate("effects/FlyingSeed", &object);
        // The flight lasts 61 frames at 60 a second: the pictures up to 60 show the seed on its
        // way, those from 64 on what follows its removal.
        Run(Commands::Sequence(
            Commands::MoveBy(seed, {0, -1, 0}, 61.0 / 60),
            Commands::Do([seed = Handle<SceneObject>(seed), card = Handle<SceneObject>(object)] {
              seed->Destroy();
              Instantiate("effects/SeedParticles", card.Get());
            })));
      },
      2, 4);
}
