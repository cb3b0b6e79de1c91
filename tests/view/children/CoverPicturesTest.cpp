/*
 * Takes strips of pictures of the covers on cards. A dressing callback puts a cover on a scene
 * object and sets it up, and where an effect is to be seen, a second callback starts it on the
 * same object. Many dressing callbacks tell their cards apart by a counter captured by reference,
 * so the order in which they run decides how each card looks. Where a cover is torn or cut and its
 * content emptied, the effect is started first.
 */
#include "model/cards/Card.h"
#include "model/cards/Constraint.h"
#include "tests/view/children/CardStrip.h"
#include "view/children/FlameCardView.h"
#include "view/children/HiddenCardView.h"
#include "view/children/IceCardView.h"
#include "view/children/RopeCardView.h"
#include "view/children/SeedConstraintCardView.h"

using namespace Quorvel;
using namespace Quorvel::View;

TEST_F(CardStrip, Ice) {
  int card = 0;
  // Gives the view its content but forms no ice yet. The caller chooses between
  // TriggerIcing(true), which puts finished ice there, and the freeze callback, which lets it
  // grow.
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
    // Four calls give the levels 1, 2, 1, 2. The counter is compared before it grows, so the third
    // and fourth card are dimmed and both levels appear bright and dark.
    IceCardView& view = iced(object, 1 + card % 2);
    view.TriggerIcing(true);
    if (card++ > 1) view.SetDimming(0.15f);
  });
  const auto freeze = [](SceneObject& object) { Of<IceCardView>(object).TriggerIcing(false); };
  Take("ice-freeze-1", {3, 7, 11, 18, 26, 36}, [&](SceneObject& object) { iced(object, 1); }, freeze);
  Take(
      "ice-freeze-2", {4, 10, 18, 24, 30, 36, 42, 52}, [&](SceneObject& object) { iced(object, 2); }, freeze);
  // Breaking needs finished ice, so this strip and the next ice the card at once while dressing it
  // and leave the break to the second callback.
  Take(
      "ice-desnow", {2, 5, 9, 15, 22, 30, 46},
      [&](SceneObject& object) { iced(object, 2).TriggerIcing(true); },
      [](SceneObject& object) { Of<IceCardView>(object).BreakSnow(); }, {.Width = 2.4f, .Height = 3.6f});
  Take(
      "ice-break", {3, 7, 12, 15, 19, 26, 34, 46},
      [&](SceneObject& object) { iced(object, 1).TriggerIcing(true); },
      [](SceneObject& object) { Of<IceCardView>(object).BreakIce(); }, {.Width = 2.4f, .Height = 3.6f});
}

TEST_F(CardStrip, Curtains) {
  using Orientation = HiddenCardView::Orientation;
  // Picture and Mark are the last parts of asset names: the kind at 180 degrees hangs
  // cards/curtain/vertical-black with cards/curtain/mark-spades on it.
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
    // The object and SetupRotation must get the same angle, or the curtain would hang from an edge
    // that does not fit the turn of its card.
    object.SetLocalEulerAngles({0, 180, kind.Angle});
    HiddenCardView& view = Add<HiddenCardView>(object);
    HiddenCardViewContent content;
    content.viewEnabled = true;
    content.hiddenCardSprite = Picture(fmt::format("cards/curtain/{}", kind.Picture));
    // A kind without a mark gets a gate, one with a mark gets a suit filter, and the one at 45
    // degrees gets both.
    if (!*kind.Mark || kind.Angle == 45) content.gate = kind.Lies;
    if (*kind.Mark) {
      content.suitFilter = std::pair(kind.Lies, Picture(fmt::format("cards/curtain/mark-{}", kind.Mark)));
    }
    view.UpdateContent(content);
    view.SetupRotation(kind.Angle, kind.Lies);
  };
  std::size_t card = 0;
  // The running counter indexes kinds directly, so this callback may run eight times at most.
  Take("curtain", {1, 1, 1, 1, 1, 1, 1, 1}, [&](SceneObject& object) { hang(object, kinds[card++]); }, {},
       {.Width = 3});
  Take(
      "curtain-roll", {1, 4, 8, 14, 22, 34, 60}, [&](SceneObject& object) { hang(object, kinds[0]); },
      [](SceneObject& object) { Of<HiddenCardView>(object).TriggerRollOut(0); });
  // Indexes 0, 2 and 4 are the curtains at 0, 90 and 45 degrees, one for each orientation.
  for (const std::size_t kind : {0uz, 2uz, 4uz}) {
    Take(
        fmt::format("curtain-split-{}", kind), {1, 4, 8, 14, 20, 28, 35, 45},
        [&](SceneObject& object) { hang(object, kinds[kind]); },
        [&](SceneObject& object) {
          // The tear is chosen by the state of the lock, so a card is played on it before the
          // split. The constraint points to owner, which is therefore declared first and outlives
          // it.
          ValueCard owner(ValueCardData{}), other(ValueCardData{});
          LockConstraint constraint(&owner, ValueCardDataFilter());
          constraint.Play(other);
          Of<HiddenCardView>(object).SplitCurtain(constraint);
          Of<HiddenCardView>(object).UpdateContent({});
        },
        {.Width = 3, .Height = 4});
  }
}

TEST_F(CardStrip, Flames) {
  int card = 0;
  Take("flames", {1, 10, 30, 1, 10, 30, 45}, [&](SceneObject& object) {
    Face(object);
    // Calls 0 to 2 burn at level 1, the later ones at level 2.
    Add<FlameCardView>(object).SetFlameLevel(card++ < 3 ? 1 : 2);
  });
}

TEST_F(CardStrip, Ropes) {
  int card = 0;
  Take(
      "rope", {0, 0, 0, 3, 8, 14, 22, 30},
      [&](SceneObject& object) {
        Face(object);
        RopeCardViewContent content;
        // The second card gets level 2 and the picture cards/rope-2, the others level 1. The
        // counter grows at the end of the callback, after this has read it.
        content.ropeLevel = card == 1 ? 2 : 1;
        content.frontRopeSprite = content.backRopeSprite =
            Picture(fmt::format("cards/rope-{}", content.ropeLevel));
        content.viewEnabled = true;
        Dress<RopeCardView>(object, content);
        ++card;
      },
      [](SceneObject& object) {
        RopeCardView& view = Of<RopeCardView>(object);
        view.TriggerRopeEffect();
        view.UpdateContent(RopeCardViewContent());
      });
}

TEST_F(CardStrip, Flowers) {
  int card = 0;
  // Both strips share this counter and it is not reset between them, so the second goes on with
  // the next colour. After seven calls that is 7 % 5 = 2.
  const auto dress = [&card](SceneObject& object) {
    Face(object);
    SeedConstraintCardViewContent content;
    content.color = static_cast<SeedColors>(card++ % 5);
    content.viewEnabled = true;
    Dress<SeedConstraintCardView>(object, content);
  };
  Take("flowers-grow", {10, 40, 70, 100, 150, 240, 400}, dress,
       [](SceneObject& object) { Of<SeedConstraintCardView>(object).Unlock(true); });
  Take(
      "flowers-cut", {2, 8, 14, 24, 60, 110, 130},
      [&](SceneObject& object) {
        dress(object);
        // RevertCut brings the flowers to full size at once, so the cut starts from grown grass
        // without waiting for Unlock.
        Of<SeedConstraintCardView>(object).RevertCut();
      },
      [](SceneObject& object) { Run(Of<SeedConstraintCardView>(object).Cut(object)); },
      {.Width = 2, .Height = 4});
}
