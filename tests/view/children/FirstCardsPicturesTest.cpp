/*
 * Sets up cards for strips of pictures. A call to Take names a strip, lists the frames to catch
 * and passes a callback that builds a card and, where something moves, another that sets it going.
 * The builder runs once for each entry of the list, so counters captured by the lambdas can give
 * neighbouring pictures different content. Builders hang a view on a bare object with Add, and the
 * starting callbacks find it again with Of, which therefore needs Add to have run.
 */
#include "commands/CommandBehaviour.h"
#include "engine/render/SortingGroup.h"
#include "model/cards/Constraint.h"
#include "tests/view/children/CardStrip.h"
#include "view/children/BombCardView.h"
#include "view/children/CardDeckView.h"
#include "view/children/ClearCardView.h"
#include "view/children/CoinEffect.h"
#include "view/children/CoupleCards.h"
#include "view/children/DefreezeCardView.h"
#include "view/children/DestroyerCardView.h"
#include "view/children/FlameCardView.h"
#include "view/children/GoldCardView.h"
#include "view/children/HiddenCardView.h"
#include "view/children/IceCardView.h"
#include "view/children/MagicDieCardView.h"
#include "view/helpers/AnimProxy.h"

using namespace Quorvel;
using namespace Quorvel::View;

namespace {

// The path comes from the class name, so the view and its template must be renamed together. The
// template must carry the view on its top object, because the pointers are used unchecked.
template <class View>
View& Add(SceneObject& card, CardViewRenderMode mode = CardViewRenderMode::Front) {
  View& view = *Instantiate(fmt::format("cards/{}", View::StaticClass().Name), &card)->template Get<View>();
  view.ChangeRenderMode(mode);
  return view;
}
template <class View>
View& Of(SceneObject& card) {
  return *card.GetBelow<View>(true);
}

struct FirstCards : CardStrip {
  // Static, like the other fixture helpers that the lambdas below call without capturing anything.
  // The suit is a heart whatever the rank.
  static void Face(SceneObject& card, const std::string& rank = "7-red") {
    card.Add<SortingGroup>();
    Show("cards/front", card);
    Show("cards/rank-" + rank, card).Object().SetLocalPosition({0, -0.25f, 0});
    Show("cards/rank-small-" + rank, card).Object().SetLocalPosition({0.43f, 0.7f, 0});
    Show("suits/heart", card).Object().SetLocalPosition({-0.39f, 0.7f, 0});
  }
};

}  // namespace

TEST_F(FirstCards, Ice) {
  int card = 0;
  const auto iced = [](SceneObject& object, int level) -> IceCardView& {
    Face(object);
    IceCardView& view = Add<IceCardView>(object);
    IceCardViewContent content;
    content.iceLevel = level;
    content.viewEnabled = true;
    view.UpdateContent(content);
    return view;
  };
  Take("ice", {1, 1, 1, 1}, [&](SceneObject& object) {
    // The counter rises only in the dimming check below: cards 0 to 3 get the levels 1, 2, 1, 2,
    // and cards 2 and 3 are dimmed, which shows both levels in both lights.
    IceCardView& view = iced(object, 1 + card % 2);
    view.TriggerIcing(true);
    if (card++ > 1) view.SetDimming(0.15f);
  });
  // False makes the ice grow over the frames; true, as in the builders below, puts it there at
  // once.
  const auto freeze = [](SceneObject& object) { Of<IceCardView>(object).TriggerIcing(false); };
  Take("ice-freeze-1", {3, 7, 11, 18, 26, 36}, [&](SceneObject& object) { iced(object, 1); }, freeze);
  Take(
      "ice-freeze-2", {4, 10, 18, 24, 30, 36, 42, 52}, [&](SceneObject& object) { iced(object, 2); }, freeze);
  Take(
      "ice-desnow", {2, 5, 9, 15, 22, 30, 46},
      [&](SceneObject& object) { iced(object, 2).TriggerIcing(true); },
      [](SceneObject& object) { Of<IceCardView>(object).BreakSnow(); }, {.Width = 2.4f, .Height = 3.6f});
  Take(
      "ice-break", {3, 7, 12, 15, 19, 26, 34, 46},
      [&](SceneObject& object) { iced(object, 1).TriggerIcing(true); },
      [](SceneObject& object) { Of<IceCardView>(object).BreakIce(); }, {.Width = 2.4f, .Height = 3.6f});
}

TEST_F(FirstCards, Curtains) {
  using Orientation = HiddenCardView::Orientation;
  // Lies is not derived from Angle, so a new row must keep them in step: 0 and 180 are vertical,
  // 90 and 270 horizontal, the four angles between them diagonal.
  struct Kind {
    float Angle;
    Orientation Lies;
    const char* Picture;
    const char* Mark;
  };
  const std::vector<Kind> kinds{{0, Orientation::Vertical, "vertical-any", ""},
                                {180, Orientation::Vertical, "vertical-black", "spades"},
                                {90, Orientation::Horizontal, "horizontal-red", "hearts"},
                                {270, Orientation::Horizontal, "horizontal-any", "clubs"},
                                {45, Orientation::Diagonal, "diagonal-any", "hearts"},
                                {135, Orientation::Diagonal, "diagonal-red", "diamonds"},
                                {225, Orientation::Diagonal, "diagonal-black", "clubs"},
                                {315, Orientation::Diagonal, "diagonal-any", "spades"}};
  const auto hang = [](SceneObject& object, const Kind& kind) {
    Face(object);
    object.SetLocalEulerAngles({0, 180, kind.Angle});
    HiddenCardView& view = Add<HiddenCardView>(object);
    HiddenCardViewContent content;
    content.viewEnabled = true;
    content.hiddenCardSprite = Picture(fmt::format("cards/curtain/{}", kind.Picture));
    // Looks at the first character, so a kind without a mark keeps suitFilter unset and no picture
    // is looked up for it.
    if (*kind.Mark) {
      content.suitFilter = std::pair(kind.Lies, Picture(fmt::format("cards/curtain/mark-{}", kind.Mark)));
    }
    view.UpdateContent(content);
    view.SetupRotation(kind.Angle, kind.Lies);
  };
  // Indexes kinds without a bounds check, so the strip may not have more entries than the table
  // has rows, here eight of each.
  std::size_t card = 0;
  Take("curtain", {1, 1, 1, 1, 1, 1, 1, 1}, [&](SceneObject& object) { hang(object, kinds[card++]); }, {},
       {.Width = 3});
  Take(
      "curtain-roll", {1, 4, 8, 14, 22, 34, 60}, [&](SceneObject& object) { hang(object, kinds[0]); },
      [](SceneObject& object) { Of<HiddenCardView>(object).TriggerRollOut(0); });
  // One kind for each orientation: 0 is vertical, 2 horizontal, 4 diagonal.
  for (const std::size_t kind : {0uz, 2uz, 4uz}) {
    Take(
        fmt::format("curtain-split-{}", kind), {1, 4, 8, 14, 20, 28, 35, 45},
        [&](SceneObject& object) { hang(object, kinds[kind]); },
        [&](SceneObject& object) {
          // These locals end with the callback, so the view must not hold on to them. The lock is
          // played first because the tear depends on the card that was played.
          ValueCard owner(ValueCardData{}), other(ValueCardData{});
          LockConstraint constraint(&owner, ValueCardDataFilter());
          constraint.Play(other);
          Of<HiddenCardView>(object).SplitCurtain(constraint);
          Of<HiddenCardView>(object).UpdateContent({});
        },
        {.Width = 3, .Height = 4});
  }
}

TEST_F(FirstCards, Flames) {
  int card = 0;
  Take("flames", {1, 10, 30, 1, 10, 30, 45}, [&](SceneObject& object) {
    Face(object);
    // Three pictures of level 1, then four of level 2. Content alone would not light the flames
    // before the next change of render mode, so the level is set directly.
    Add<FlameCardView>(object).SetFlameLevel(card++ < 3 ? 1 : 2);
  });
}

TEST_F(FirstCards, Marks) {
  int card = 0;
  Take("destroyer", {1, 1, 1, 1}, [&](SceneObject& object) {
    Face(object, card == 1 ? "10-black" : "7-red");
    DestroyerCardView& view = Add<DestroyerCardView>(object);
    DestroyerCardViewContent content;
    // Counts up until it stops at 3: the amounts are 1, 2, 3 and then 12 for a number of two
    // digits. Card 1, read before the increment, is the one with the black ten.
    content.destroyerAmount = card == 3 ? 12 : ++card;
    view.UpdateContent(content);
    view.SetYRotation();
  });
  card = 0;
  Take("deck", {1, 1, 1},
       [&](SceneObject& object) { Add<CardDeckView>(object).SetCounterText(card++ * 12); });
  Take(
      "coins", {8, 10, 14, 18, 26, 34, 40}, [](SceneObject&) {},
      [](SceneObject& object) {
        SceneObject& effect = *Instantiate("cards/CoinEffect", object.Parent());
        // The effect is passed to itself as the first argument, there being no card here. It is
        // gone by frame 50, so the list has to end before that.
        effect.Get<CoinEffect>()->InitAndPlay(effect.Get<CoinEffect>(), 25);
      });
}

TEST_F(FirstCards, Gold) {
  Take(
      "gold", {0, 7, 16, 27, 36, 39, 43, 50, 60}, [](SceneObject& object) { Add<GoldCardView>(object); },
      [](SceneObject& object) {
        GoldCardView& view = Of<GoldCardView>(object);
        view.ShowCard();
        // The fade runs from frame 37 to 45: at frame 39 a quarter of it is done and alpha is
        // 0.75, at frame 43 it is 0.25. The handle is checked because the command may outlast the
        // card.
        Run(Commands::Delayed(37.0 / 60, Commands::Duration(
                                             [card = Handle<GoldCardView>(&view)](double t) {
                                               if (card) card->SetAlpha(static_cast<float>(1 - t));
                                             },
                                             8.0 / 60)));
      },
      {.Width = 3, .Height = 4});
}

TEST_F(FirstCards, Hammer) {
  Take(
      "hammer", {0, 4, 10, 26, 49, 64, 70, 73, 76, 84, 94},
      [](SceneObject& object) { Add<DefreezeCardView>(object); },
      [](SceneObject& object) { Of<DefreezeCardView>(object).GetHammer()->SetActive(true); },
      {.Width = 3.4f, .Height = 4});
}

TEST_F(FirstCards, Bomb) {
  Take(
      "bomb", {0, 6, 14, 24, 29, 54, 96, 111, 115, 117},
      [](SceneObject& object) { Add<BombCardView>(object); },
      [](SceneObject& object) { Of<BombCardView>(object).ShowCard(); }, {.Width = 3, .Height = 4});
  Take(
      "bomb-burst", {119, 122, 127, 134, 145, 165}, [](SceneObject& object) { Add<BombCardView>(object); },
      [](SceneObject& object) { Of<BombCardView>(object).ShowCard(); }, {.Width = 8, .Height = 8});
}

TEST_F(FirstCards, Wand) {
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
        // Half a second is 30 frames, so the first picture, at 34, is just after the call. The
        // pointer is not a handle, so the card has to live that long.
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
        // The card moves under the effect's last child before the effect is switched on, so it is
        // already in place when the dissolving starts. The effect needs at least one child.
        object.SetParent(&effect.Child(effect.ChildCount() - 1));
        effect.SetActive(true);
        Run(Commands::DelayedAction(1 / 3.0, [effect = Handle<SceneObject>(&effect)] { effect->Destroy(); }));
      },
      {.Width = 3, .Height = 4});
}

TEST_F(FirstCards, Die) {
  const auto make = [](SceneObject& object) { Add<MagicDieCardView>(object); };
  const auto roll = [](MagicDieRollResult result) {
    // Copies the result, because the returned lambda is called after roll has returned.
    return [=](SceneObject& object) {
      Of<MagicDieCardView>(object).ShowCard(result);
      Of<MagicDieCardView>(object).SetAlpha(0);
    };
  };
  const Look wide{.Width = 4, .Height = 6, .Y = -1};
  Take("die-roll", {0, 5, 14, 26, 34, 50, 66, 88, 98, 110, 130, 142}, make, roll(MagicDieRollResult::Gold),
       wide);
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

TEST_F(FirstCards, Couple) {
  // The counter belongs to the lambda: entries 0 and 1 are bears at frames 1 and 40, the last
  // three are honey cards.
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
        // Relies on the order in which the groups below honey are found, so a group added to the
        // card's template can shift the index to another one.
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
