/*
 * Sets up picture strips for the special cards, straight on the CardStrip fixture. A builder
 * callback puts a view on the object, with Add when its template is enough or with Dress when it
 * needs content, and a second callback, if given, starts the animation that the listed frames
 * follow. Counters captured by reference carry state from one card of a strip to the next, so the
 * frame lists, the tables and the order of the callbacks have to fit together.
 */
#include "commands/TransformTweens.h"
#include "engine/animation/SkeletalAnimation.h"
#include "tests/view/children/CardStrip.h"
#include "view/children/BombCardView.h"
#include "view/children/ClearCardView.h"
#include "view/children/CoupleCards.h"
#include "view/children/DefreezeCardView.h"
#include "view/children/GoldCardView.h"
#include "view/children/MagicDieCardView.h"
#include "view/children/SeedCardView.h"
#include "view/children/StockModifierCardView.h"
#include "view/children/SuitClearerView.h"
#include "view/children/VaseCardView.h"
#include "view/children/WindcardView.h"

using namespace Quorvel;
using namespace Quorvel::View;

namespace {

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

TEST_F(CardStrip, Gold) {
  Take(
      "gold", {0, 7, 16, 27, 36, 39, 43, 50, 60}, [](SceneObject& object) { Add<GoldCardView>(object); },
      [](SceneObject& object) {
        GoldCardView& view = Of<GoldCardView>(object);
        view.ShowCard();
        // Fades the card over eight frames from frame 37, so the pictures at 39 and 43 catch it at
        // alpha 0.75 and 0.25 and the later ones show the effect without it. The command outlives
        // this callback, hence the handle.
        Run(Commands::Delayed(37.0 / 60, Commands::Duration(
                                             [card = Handle<GoldCardView>(&view)](double t) {
                                               if (card) card->SetAlpha(static_cast<float>(1 - t));
                                             },
                                             8.0 / 60)));
      },
      {.Width = 3, .Height = 4});
}

TEST_F(CardStrip, Hammer) {
  Take(
      "hammer", {0, 4, 10, 26, 49, 64, 70, 73, 76, 84, 94},
      [](SceneObject& object) { Add<DefreezeCardView>(object); },
      [](SceneObject& object) { Of<DefreezeCardView>(object).GetHammer()->SetActive(true); },
      {.Width = 3.4f, .Height = 4});
}

TEST_F(CardStrip, Bomb) {
  Take(
      "bomb", {0, 6, 14, 24, 29, 54, 96, 111, 115, 117},
      [](SceneObject& object) { Add<BombCardView>(object); },
      [](SceneObject& object) { Of<BombCardView>(object).ShowCard(); }, {.Width = 3, .Height = 4});
  // Runs the same animation from the start again; only the catch begins later, at 119 where the
  // strip above ended at 117, with a larger view.
  Take(
      "bomb-burst", {119, 122, 127, 134, 145, 165}, [](SceneObject& object) { Add<BombCardView>(object); },
      [](SceneObject& object) { Of<BombCardView>(object).ShowCard(); }, {.Width = 8, .Height = 8});
}

TEST_F(CardStrip, Wand) {
  const auto make = [](SceneObject& object) { Add<ClearCardView>(object); };
  const Look wide{.Width = 3.4f, .Height = 4};
  Take(
      "wand-show", {0, 4, 10, 18, 28, 40, 50, 56, 58, 62, 78}, make,
      [](SceneObject& object) {
        Of<ClearCardView>(object).ShowWand(false);
        Run(Commands::Await(Of<ClearCardView>(object).CardDisappear(1 / 3.0f)));
      },
      wide);
  const auto shown = [](SceneObject& object) {
    Add<ClearCardView>(object).ShowWand(true);
    Of<ClearCardView>(object).SetAlpha(0);
  };
  Take(
      "wand-next", {34, 44, 56, 66, 68, 72, 84}, shown,
      [](SceneObject& object) {
        // Waits 30 frames, which puts the call just before the first picture at 34. The lambda
        // keeps a plain pointer, so the card must still exist by then.
        Run(Commands::DelayedAction(0.5, [view = &Of<ClearCardView>(object)] { view->KillNextCard(); }));
      },
      wide);
  Take(
      "wand-hide", {34, 40, 50, 58, 66, 70}, shown,
      [](SceneObject& object) {
        Run(Commands::DelayedAction(0.5, [view = &Of<ClearCardView>(object)] { view->HideWand(); }));
      },
      wide);
  Take(
      "dissolve", {2, 5, 10, 14, 18, 24, 40}, [](SceneObject& object) { Face(object); },
      [](SceneObject& object) {
        SceneObject& effect = *Instantiate("cards/parts/CardDissolve", object.Parent());
        // The card has to be under the effect's last child before the effect is switched on, so
        // that the effect has something to work on from its first frame.
        object.SetParent(&effect.Child(effect.ChildCount() - 1));
        effect.SetActive(true);
        Run(Commands::DelayedAction(1 / 3.0, [effect = Handle<SceneObject>(&effect)] { effect->Destroy(); }));
      },
      {.Width = 3, .Height = 4});
}

TEST_F(CardStrip, Die) {
  const auto make = [](SceneObject& object) { Add<MagicDieCardView>(object); };
  const auto roll = [](MagicDieRollResult result) {
    // Captures by value, since result is a parameter of the outer lambda and is gone when the
    // inner one runs.
    return [=](SceneObject& object) {
      Of<MagicDieCardView>(object).ShowCard(result);
      Of<MagicDieCardView>(object).SetAlpha(0);
    };
  };
  const Look wide{.Width = 4, .Height = 6, .Y = -1};
  Take("die-roll", {0, 5, 14, 26, 34, 50, 66, 88, 98, 110, 130, 142}, make, roll(MagicDieRollResult::Gold),
       wide);
  // The die rolls from the beginning again and is caught from frame 147, past the end of the strip
  // above.
  Take("die-gold", {147, 151, 155, 170, 200, 206, 225, 280, 290}, make, roll(MagicDieRollResult::Gold), wide);
  std::size_t card = 0;
  Take(
      "die-faces", {180, 180, 180, 180}, make,
      [&](SceneObject& object) {
        constexpr std::array results{MagicDieRollResult::Plus1, MagicDieRollResult::Plus2,
                                     MagicDieRollResult::Plus3, MagicDieRollResult::Minus1};
        roll(results[card++])(object);
      },
      wide);
}

TEST_F(CardStrip, Couple) {
  Take("couple", {1, 40, 1, 60, 105}, [card = 0](SceneObject& object) mutable {
    if (card++ < 2) {
      Add<BearCardView>(object);
    } else {
      Add<HoneyCardView>(object);
    }
  });
  // The cards as they lie in the middle; the clips run as their commands do.
  Take(
      "couple-jump", {1, 20, 50, 78, 88, 98, 110, 120, 130, 140, 146, 150, 160, 172},
      [](SceneObject& object) {
        SceneObject& honey = World().CreateObject("honey", &object);
        honey.SetLocalPosition({-0.38f, 0, 0});
        honey.Add<SortingGroup>();
        Add<HoneyCardView>(honey);
        // The index counts groups in the order they are found, so this needs the honey view in
        // place and changes its meaning if the template gains a group.
        honey.AllBelow<SortingGroup>()[1]->SetFree(true);
        SceneObject& bear = World().CreateObject("bear", &object);
        bear.SetLocalPosition({0.38f, 0, 0.1f});
        bear.Add<SortingGroup>();
        Add<BearCardView>(bear);
      },
      [](SceneObject& object) {
        for (SkeletalAnimation* figure : object.AllBelow<SkeletalAnimation>()) figure->Set(0, "Jump", false);
      },
      {.Width = 2.6f, .Height = 3.6f});
}

TEST_F(CardStrip, StockModifiers) {
  int card = 0;
  Take(
      "stock", {0, 4, 8, 14, 20, 30, 44},
      [&](SceneObject& object) {
        StockModifierCardViewContent content;
        // Counts 1 to 5 and then gives 3 twice, for seven cards. The number only picks the picture
        // and is then replaced by 3, so every card is set to three new ones whatever its face
        // says.
        content.modifierCount = ++card > 5 ? 3 : card;
        content.frontSprite = Picture(fmt::format("cards/plus-{}", content.modifierCount));
        content.backSprite = Picture("cards/back");
        content.modifierCount = 3;
        Dress<StockModifierCardView>(object, content);
      },
      [](SceneObject& object) {
        Run(Of<StockModifierCardView>(object).ShowNewCards([](int, Handle<Animator> animator) -> Routine {
          SceneObject& flyer = *animator->Object().Parent();
          // The flyer is cut loose before its animator is switched on, and then falls for 45
          // frames, one past the last picture. The lambda is a coroutine and captures nothing:
          // captures would stay in the lambda object and not in the running routine.
          flyer.SetParent(nullptr);
          animator->Object().SetActive(true);
          co_yield Commands::MoveBy(flyer, {0, -1, 0}, 0.75);
        }));
      },
      {.Width = 3, .Height = 4});
}

TEST_F(CardStrip, SuitClearers) {
  const std::vector<Suit> suits{Suit::Club, Suit::Diamond, Suit::Heart, Suit::Spade};
  for (const bool shoots : {false, true}) {
    int card = 0;
    Take(
        shoots ? "clearer-shoot" : "clearer-show",
        shoots ? std::vector{2, 4, 6, 10, 16, 24, 40} : std::vector{4, 10, 20, 34, 44, 52, 66},
        [&](SceneObject& object) {
          const char* faces[] = {"clubs", "diamonds", "hearts", "spades", "reds", "blacks", "any"};
          SuitClearerViewContent content;
          // The counter is shared with the callback below. All seven cards must be built before
          // the first is started, or this index would pass the end of faces.
          content.frontSprite = Picture(fmt::format("cards/clearer-{}", faces[card++]));
          Dress<SuitClearerView>(object, content);
        },
        [&](SceneObject& object) {
          const SuitClearerView& view = Of<SuitClearerView>(object);
          // Goes on from 7 after the builders: 7 % 4 is 3, so the suits start with Spade and then
          // run from Club again.
          const Suit suit = suits[static_cast<std::size_t>(card++ % 4)];
          if (shoots) {
            view.ShootCard(object, suit);
          } else {
            view.ShowCard(object.Position(), suit);
          }
        },
        {.Width = 3, .Height = shoots ? 4.f : 8.f});
  }
}

TEST_F(CardStrip, WindCards) {
  Take(
      "wind", {0, 6, 14, 30, 50, 60, 80, 110, 140},
      [](SceneObject& object) {
        WindcardViewContent content;
        content.windcardSprite = Picture("cards/wind");
        Dress<WindcardView>(object, content);
      },
      [](SceneObject& object) {
        Of<WindcardView>(object).ActivateWindEffect();
        Of<WindcardView>(object).ActivateWindZone();
        // Hides the card so that only the wind is left in the picture.
        Of<WindcardView>(object).SetAlpha(0);
      },
      {.Width = 4, .Height = 6});
}

TEST_F(CardStrip, Vases) {
  int card = 0;
  Take("vase", {0, 30, 30, 30, 30, 30}, [&](SceneObject& object) {
    // The filling goes from 0 to 5. The sixth card is full, and its colour wraps round to the
    // first, as 5 % 5 is 0.
    Dress<VaseCardView>(object, Vase(static_cast<SeedColors>(card % 5), 5, card));
    ++card;
  });
  Take(
      "vase-collect", {2, 5, 9, 15, 22},
      [](SceneObject& object) { Dress<VaseCardView>(object, Vase(SeedColors::Pink, 3, 1)); },
      [](SceneObject& object) {
        Of<VaseCardView>(object).Fill();
        Of<VaseCardView>(object).UpdateFilledState();
      });
  Take(
      "vase-complete", {0, 8, 18, 30, 50, 62, 68, 76, 100, 150},
      [](SceneObject& object) { Dress<VaseCardView>(object, Vase(SeedColors::Yellow, 3, 3)); },
      [](SceneObject& object) { Run(Of<VaseCardView>(object).Complete(object)); }, {.Width = 3, .Height = 5});
}

TEST_F(CardStrip, Seeds) {
  int card = 0;
  Take("seed", {0, 0, 0, 0, 0}, [&](SceneObject& object) {
    // Taken before the increment in the next line: arguments are evaluated in no fixed order, so
    // card + 1 beside card++ could give either count.
    const int count = card + 1;
    Dress<SeedCardView>(object, Seeds(static_cast<SeedColors>(card++), count));
  });
  Take(
      "seed-throw", {2, 8, 14, 25, 32, 50, 76, 100, 120, 130},
      [](SceneObject& object) { Dress<SeedCardView>(object, Seeds(SeedColors::Pink, 3)); },
      [](SceneObject& object) {
        Of<SeedCardView>(object).SetAlpha(0);
        Run(Of<SeedCardView>(object).ShowSeeds());
      });
}

TEST_F(CardStrip, FlyingSeeds) {
  Take(
      "seed-fly", {4, 20, 40, 60, 64, 72, 84}, [](SceneObject& object) { Add<ValueCardView>(object); },
      [](SceneObject& object) {
        SceneObject& seed = *Instantiate("effects/FlyingSeed", &object);
        // The seed falls for 61 frames, so it is still there in the picture at 60 and has given
        // way to the particles at 64. The last step holds handles because it runs about a second
        // after this callback has returned.
        Run(Commands::Sequence(
            Commands::MoveBy(seed, {0, -1, 0}, 61.0 / 60),
            Commands::Do([seed = Handle<SceneObject>(seed), card = Handle<SceneObject>(object)] {
              seed->Destroy();
              Instantiate("effects/SeedParticles", card.Get());
            })));
      },
      {.Width = 2, .Height = 4});
}
