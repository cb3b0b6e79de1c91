/*
 * Plays clips written as JSON on a small tree of objects and checks what they do to properties,
 * calls, states and blends. The fixture's Animate reads a text into a controller and gives it to a
 * new animator on the root; the tests then step the engine by chosen times and compare with values
 * worked out by hand. Puppet stands in for game components: clips set its fields, and its methods
 * log each call. Errors in clips are gathered and compared as text. The tests at the end go
 * through the clip files and the ease curves.
 */
#include <gtest/gtest.h>

#include "base/Color.h"
#include "base/Log.h"
#include "engine/animation/Animator.h"
#include "engine/animation/SkeletalAnimation.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiRect.h"
#include "tests/kit/Complaints.h"

using namespace Quorvel;

namespace {

constexpr double frame = 1.0 / 60;

enum class Tone { Low, High };

// Has a field of each type a clip should be able to set. Each logging method appends a word and a
// space to Said, so one string shows order, repeats and gaps.
class Puppet : public Component {
  COMPONENT_BODY(Puppet)
 public:
  void Say(const std::string& word) { Said += word + ' '; }
  void OnFadedIn() { Said += "in "; }
  void OnFadedOut() { Said += "out "; }
  void Hide() { Object().SetActive(false); }
  // Takes the controller away from inside one of its own calls, the hardest moment for the
  // animator.
  void Forget() { Object().Get<Animator>()->SetController(nullptr); }
  void Sound(Tone tone) { Said += tone == Tone::High ? "high " : "low "; }
  std::string Said;
  float Width = 2;
  int Count = 3;
  bool IsLit = false;
  std::string Text = "old";
  Color Tint;
  glm::vec2 Size{4, 5};
};

// Complaints hears errors as long as it lives, so just those raised by run are returned.
std::vector<std::string> TakeErrors(const std::function<void()>& run) {
  Complaints heard;
  run();
  return heard.TakeAll();
}

struct AnimatorTest : testing::Test {
  AnimatorTest() { World.LongestStep = 100; }  // some tests play a whole clip or effect in one frame
  Engine World;
  SceneObject& Root = World.CreateObject("root");
  // The panel hangs below a holder, so clips that say "panel" also show that a node is found by
  // name deeper in the tree.
  SceneObject& Panel = World.CreateObject("panel", &World.CreateObject("holder", &Root));
  Puppet& Doll = Root.Add<Puppet>();

  ControllerRef Read(std::string_view text) {
    const auto json = Json::Parse(text, Json::Comments::Allow);
    EXPECT_TRUE(json) << json.error().ToText();
    // The name given here is why the expected errors begin with "clips/test".
    return World.System<ControllerSystem>().Read("test", *json);
  }
  template <class T = Animator>
  T& Animate(std::string_view text) {
    T& made = Root.Add<T>();
    made.SetController(Read(text));
    return made;
  }
  void StepFrames(int count) {
    for (int i = 0; i < count; ++i) World.Step(frame);
  }
};

}  // namespace

// Makes the names known that clips use. Width is renamed, so clips say "width", while the other
// fields keep their spelling, as in "IsLit".
ENUM(Tone, Low, High)
COMPONENT(Puppet, Component, FIELDS((Width, As("width")), Count, IsLit, Text, Tint, Size),
          METHODS(Say, OnFadedIn, OnFadedOut, Hide, Forget, Sound))

TEST_F(AnimatorTest, DrivesEveryKindOfProperty) {
  Animate(R"({ "states": { "A": { "seconds": 2, "move": {
    "panel": { "position": [[0, [0, 0, 0], "Linear"], [1, [2, 4], "Linear"]], "position.z+": [[0, 0], [1, 6, "Linear"]],
               "angles.y": [[0, 0], [1, 180, "InQuad"]], "scale*": [[0, 1], [1, 3, "Linear"]],
               "active": [[0, true], [1.5, false]] },
    ".": { "width": [[0, "current"], [1, 4, "Linear"]], "Puppet.Count": [[0, 3], [1, 5, "Linear"]],
           "IsLit": [[0, false], [0.5, true]], "Text": [[0, "a"], [0.5, "b"]],
           "Tint.a": [[0, 1], [1, 0, "Linear"]], "Size": [[0, [4, 5]], [1, [8, 5], 4, 4]] } } } } })");
  Panel.SetLocalPosition({0, 0, 0});
  // Half of each one-second track has passed. Position runs from 0 to (2, 4), so it stands at (1,
  // 2), and "z+" adds half of 6. InQuad gives 0.25 of 180 degrees, which is 45. Width starts from
  // its current 2 and is halfway to 4.
  World.Step(0.5);
  EXPECT_EQ(Panel.LocalPosition(), glm::vec3(1, 2, 3));
  EXPECT_NEAR(Panel.LocalEulerAngles().y, 45, 0.01);
  EXPECT_EQ(Panel.LocalScale(), glm::vec3(2));
  EXPECT_FLOAT_EQ(Doll.Width, 3);
  EXPECT_EQ(Doll.Count, 4);
  EXPECT_TRUE(Doll.IsLit);
  EXPECT_EQ(Doll.Text, "b");
  EXPECT_EQ(Doll.Tint, (Color{1, 1, 1, 0.5f}));
  // Halfway between 4 and 8 is 6, and the end slope of 4 takes an eighth of itself off: 6 - 0.5 =
  // 5.5.
  EXPECT_FLOAT_EQ(Doll.Size.x, 5.5f);  // slopes 0 at the first key, 4 at the second
  EXPECT_TRUE(Panel.ActiveSelf());
  // At 1.5 seconds the key for "active" is reached; a bool jumps at its key and has nothing in
  // between.
  World.Step(1);
  EXPECT_FALSE(Panel.ActiveSelf());
}

TEST_F(AnimatorTest, TurnsOneAxisAllTheWayRound) {
  Animate(
      R"({ "states": { "A": { "move": { "panel": { "angles.x": [[0, 0], [3.6, 360, "Linear"]] } } } } })");
  for (int degrees = 10; degrees < 360; degrees += 10) {
    World.Step(0.1);
    // Compares directions, not angles, as the same turn can be written with different Euler angles
    // once x passes 90 degrees.
    const glm::vec3 up =
        glm::vec3(0, std::cos(glm::radians(1.0f * degrees)), std::sin(glm::radians(1.0f * degrees)));
    EXPECT_LT(glm::distance(Panel.Up(), up), 1e-4f) << degrees;
  }
}

TEST_F(AnimatorTest, MakesEachCallExactlyOnce) {
  constexpr std::string_view clip = R"({ "states": { "A": { "seconds": 0.5, "loop": LOOP,
    "calls": [[0, "Say", "0"], [0.25, "Say", "1"], [0.25, "Sound", "High"], [0.5, "Say", "2"]] } } })";
  // A call is due when its time is reached, also right at the end of a step, so 0.25 already gives
  // "1" and "high". In a loop the end of one round is the start of the next: four steps of 0.125
  // make 0.5 and log both "2" and "0". A single step of 1.25 covers two and a half rounds and must
  // not lose a call.
  const struct {
    std::string_view Loops;
    double Step;
    int Steps;
    std::string_view Said;
  } cases[] = {
      {"false", 0.05, 20, "0 1 high 2 "},
      {"false", 3, 2, "0 1 high 2 "},
      {"false", 0.25, 1, "0 1 high "},
      {"true", 0.125, 4, "0 1 high 2 0 "},
      {"true", 1.25, 1, "0 1 high 2 0 1 high 2 0 1 high "},
      {"true", frame, 60, "0 1 high 2 0 1 high 2 0 "},
  };
  for (const auto& one : cases) {
    std::string text(clip);
    text.replace(text.find("LOOP"), 4, one.Loops);
    // A fresh object for each case, so that the log begins empty and no earlier animator adds to
    // it.
    SceneObject& object = World.CreateObject("one");
    Puppet& doll = object.Add<Puppet>();
    object.Add<Animator>().SetController(Read(text));
    for (int i = 0; i < one.Steps; ++i) World.Step(one.Step);
    EXPECT_EQ(doll.Said, one.Said) << one.Loops << ' ' << one.Step;
    object.Destroy();
  }
}

TEST_F(AnimatorTest, KeepsTriggersUntilAChangeUsesThem) {
  Animator& animator = Animate(R"({ "start": "Idle", "parameters": { "Full": false, "Pace": 2 },
    "go": { "Impact": "Impact" },
    "states": { "Idle": { "go": { "Full": "Full", "Open": "Open" } },
                "Full": { "seconds": 1, "loop": true, "go": { "!Full": "Idle" } },
                "Open": { "speed": "Pace", "seconds": 1 },
                "Impact": { "seconds": 0.2, "next": "Idle" } } })");
  animator.SetBool("Full", true);
  World.Step(0.1);
  EXPECT_EQ(animator.CurrentState().Name, "Full");
  animator.SetTrigger("Open");  // only Idle knows it
  animator.SetTrigger("Impact");
  // "Impact" stands in the outer "go" and works from any state, so it is taken while "Open" stays
  // pending.
  World.Step(0.1);
  EXPECT_EQ(animator.CurrentState().Name, "Impact");
  animator.SetBool("Full", false);
  // Impact has already used 0.1 of its 0.2 seconds, so this step ends it and moves on to Idle. The
  // pending "Open" is taken a step later, from the state that knows it.
  World.Step(0.15);
  EXPECT_EQ(animator.CurrentState().Name, "Idle");
  World.Step(0.1);
  EXPECT_EQ(animator.CurrentState().Name, "Open");
  // One second at a pace of 2 lasts 0.5. The state changes before the step's time is spent, so 0.1
  // seconds are already 0.2 of it.
  EXPECT_DOUBLE_EQ(animator.CurrentState().Length, 0.5);
  EXPECT_NEAR(animator.CurrentState().NormalizedTime, 0.2, 1e-6);

  animator.SetTrigger("Impact");
  // Clears the trigger before a step could use it, so Open simply plays on.
  animator.ResetTriggers();
  World.Step(0.1);
  EXPECT_EQ(animator.CurrentState().Name, "Open");
}

TEST_F(AnimatorTest, PlaysAStateFromAnyTimeWithoutTheCallsBeforeIt) {
  Animator& animator = Animate(R"({ "states": { "Idle": {}, "Show": { "seconds": 1,
    "move": { "panel": { "position.x": [[0, 0], [1, 10, "Linear"]] } }, "calls": [[0, "Say", "a"], [1, "Say", "b"]] } } })");
  // Starting at 0.4 skips the call at 0, which lies before it.
  animator.Play("Show", -1, 0.4);
  EXPECT_FLOAT_EQ(Panel.LocalPosition().x, 4);  // at once, not with the next frame
  animator.SetSpeed(0);
  Panel.SetLocalPosition({7, 0, 0});
  World.Step(0.3);
  EXPECT_FLOAT_EQ(Panel.LocalPosition().x, 7);  // a paused animator lets go
  animator.SetSpeed(1);
  World.Step(0.1);
  // The pause of 0.3 did not count: 0.4 plus 0.1 gives 5, and the 7 set by hand is overwritten.
  EXPECT_FLOAT_EQ(Panel.LocalPosition().x, 5);
  // Starting right at the end skips the call at 1 too, so the log stays empty.
  animator.Play("Show", 0, 1);
  World.Step(0.1);
  EXPECT_FLOAT_EQ(Panel.LocalPosition().x, 10);
  EXPECT_EQ(Doll.Said, "");
  animator.Play("Idle");
  // The 0 is the value from before the clip, not the 7 that was set during the pause.
  EXPECT_FLOAT_EQ(Panel.LocalPosition().x, 0);  // what the new state does not drive goes back
}

TEST_F(AnimatorTest, StartsOverWhenItsObjectReturnsUnlessItKeepsItsState) {
  Animator& animator = Animate(R"({ "start": "Idle", "go": ["Show"],
    "states": { "Idle": {}, "Show": { "seconds": 1, "move": { "panel": { "scale": [[0, 1], [1, 0, "Linear"]] } } } } })");
  for (const bool keeps : {false, true}) {
    animator.SetKeepsStateWhileDisabled(keeps);
    animator.SetTrigger("Show");
    World.Step(0.5);
    EXPECT_FLOAT_EQ(Panel.LocalScale().x, 0.5f);
    Root.SetActive(false);
    // Switching the object off puts the driven values back, unless the animator keeps its state;
    // then the half-shrunk scale stays.
    EXPECT_FLOAT_EQ(Panel.LocalScale().x, keeps ? 0.5f : 1.0f);
    Root.SetActive(true);
    EXPECT_EQ(animator.CurrentState().Name, keeps ? "Show" : "Idle");
  }
  animator.SetEnabled(false);  // triggers reach an animator that is switched off
  animator.Play("Idle");
  animator.SetTrigger("Show");
  World.Step(0.25);
  EXPECT_FLOAT_EQ(Panel.LocalScale().x, 1);
  animator.SetEnabled(true);
  World.Step(0.25);
  // The 0.25 seconds spent switched off do not count, so the clip has run for 0.25 and not for
  // 0.5.
  EXPECT_FLOAT_EQ(Panel.LocalScale().x, 0.75f);
  animator.WriteDefaultValues();
  EXPECT_FLOAT_EQ(Panel.LocalScale().x, 1);
}

TEST_F(AnimatorTest, BlendsFromWhereThingsAre) {
  Panel.SetLocalEulerAngles({0, 0, 350});
  Animator& animator =
      Animate(R"({ "start": "Idle", "go": ["Turn", "Rest"], "states": { "Idle": {}, "Rest": { "blend": 0.2 },
    "Turn": { "seconds": 1, "blend": 0.2, "move": { "panel": { "angles.z": 10, "position.x": 4 } } } } })");
  animator.SetTrigger("Turn");
  // Half of the blend of 0.2 has passed. From 350 to 10 the short way is 20 degrees, so the middle
  // is 360, that is 0; the long way would give 180. Position is halfway to 4.
  World.Step(0.1);
  EXPECT_TRUE(animator.IsInTransition());
  EXPECT_NEAR(Panel.LocalEulerAngles().z, 0, 0.01);  // the short way from 350 to 10
  EXPECT_NEAR(Panel.LocalPosition().x, 2, 0.001);
  animator.SetTrigger("Rest");
  World.Step(0.1);
  // The new blend starts from the 2 reached so far, not from the 4 that Turn was heading for, so
  // half of it gives 1 and nothing jumps.
  EXPECT_NEAR(Panel.LocalPosition().x, 1, 0.001);
  World.Step(0.1);
  EXPECT_FALSE(animator.IsInTransition());
  EXPECT_NEAR(Panel.LocalPosition().x, 0, 0.001);
}

TEST_F(AnimatorTest, SurvivesACallThatEndsItsObject) {
  Animate(R"({ "states": { "A": { "calls": [[0.1, "Hide"], [0.1, "Say", "still"]] } } })");
  World.Step(0.2);
  EXPECT_FALSE(Root.ActiveSelf());
  // Calls due in the same step are all made, even if an earlier one switches the object off.
  EXPECT_EQ(Doll.Said, "still ");
}

TEST_F(AnimatorTest, SurvivesACallThatTakesItsControllerAway) {
  Animate(R"({ "states": { "A": { "calls": [[0.1, "Forget"], [0.1, "Say", "still"]] } } })");
  World.Step(0.2);
  // The list of calls has to stay alive until it is worked through, though the animator has
  // already let go of its controller.
  EXPECT_EQ(Doll.Said, "still ");
}

TEST_F(AnimatorTest, GoesOnAtAnEndlessSpeed) {
  Animator& animator = Animate(R"({ "parameters": { "speed": 1 }, "states": {
    "A": { "speed": "speed", "next": "B", "move": { "panel": { "position.x": [[0, 0], [1, 5]] } } },
    "B": { "speed": "speed", "loop": true, "move": { "panel": { "position.x": [[0, 5], [0.1, 6]] } } } } })");
  animator.SetFloat("speed", std::numeric_limits<float>::infinity());
  // A ends at once and B could go round without end within this one step. The step has to return
  // all the same.
  World.Step(0.1);
  EXPECT_EQ(animator.CurrentState().Name, "B");
  // Any place in B's track will do, from 5 to 6; a time that became NaN would fail here.
  EXPECT_NEAR(Panel.LocalPosition().x, 5.5, 0.5);
}

TEST_F(AnimatorTest, NamesFileAndPlaceOfWhatDoesNotExist) {
  // Each text has one mistake, and the problem names file, path and reason. In "move...width" the
  // middle dot is the node ".", the object itself, between two separators.
  const struct {
    std::string_view Text, Problem;
  } cases[] = {
      {R"({ "states": { "A": { "next": "B" } } })", "clips/test: states.A.next: there is no state \"B\""},
      {R"({ "go": { "Show": "B" }, "states": { "A": {} } })", "clips/test: go.Show: there is no state \"B\""},
      {R"({ "states": { "A": { "move": { "lid": { "scale": 1 } } } } })",
       "clips/test: states.A.move.lid.scale: root has no node \"lid\""},
      {R"({ "states": { "A": { "move": { "panel": { "width": 1 } } } } })",
       "clips/test: states.A.move.panel.width: root/holder/panel has no property \"width\""},
      {R"({ "states": { "A": { "move": { ".": { "width": "wide" } } } } })",
       "clips/test: states.A.move...width: expected numbers, not \"wide\""},
      {R"({ "states": { "A": { "calls": [[1, "Cry"]] } } })",
       "clips/test: states.A.calls[0]: neither root nor what stands above it has the method \"Cry\""},
      {R"({ "states": { "A": { "calls": [[1, "Sound", "Shrill"]] } } })",
       "clips/test: states.A.calls[0]: Tone has no member \"Shrill\""},
      {R"({ "states": { "A": { "move": { ".": { "width": [[0, 1], [1, 2, "Sideways"]] } } } } })",
       "clips/test: states.A.move...width[1]: there is no ease \"Sideways\""},
      {R"({ "states": { "A": { "lop": true } } })", "clips/test: states.A.lop: means nothing here"},
      {R"({ "use": "nothing", "states": { "A": {} } })", "clips/nothing: "},
  };
  for (const auto& one : cases) {
    const auto errors = TakeErrors([&] {
      SceneObject& object = World.CreateObject("again");
      Root.Add<Animator>().SetController(Read(one.Text));
      object.Destroy();
    });
    ASSERT_EQ(errors.size(), 1u) << one.Text;
    // Compares only as much as the table gives, so the last case leaves open how the missing file
    // is described.
    EXPECT_EQ(errors[0].substr(0, one.Problem.size()), one.Problem);
  }
  Animator& animator = Animate(R"({ "states": { "A": {} } })");
  // Asking for an unknown trigger or state is reported with the name of the object, and does not
  // throw or stop the test.
  const auto errors = TakeErrors([&] {
    animator.SetTrigger("Shwo");
    animator.Play("B");
  });
  EXPECT_EQ(errors, (std::vector<std::string>{"clips/test has no trigger \"Shwo\" (root)",
                                              "clips/test has no state \"B\" (root)"}));
}

TEST_F(AnimatorTest, TracksOfAFigurePlayAtTheSameTime) {
  SkeletalAnimation& figure = Animate<SkeletalAnimation>(R"({ "states": {
    "Idle": { "seconds": 1, "move": { "panel": { "scale": [[0, 1], [1, 2, "Linear"]], "position.x": [[0, 0], [1, 1, "Linear"]] } } },
    "Blink": { "seconds": 0.2, "move": { "panel": { "scale.y": 0 } } } } })");
  // Starting at 0.3, a step of 0.1 reaches 0.4, hence a scale of 1.4.
  figure.Set(0, "Idle", true).SetStartTime(0.3);
  World.Step(0.1);
  EXPECT_FLOAT_EQ(Panel.LocalScale().y, 1.4f);
  figure.Set(1, "Blink", false);
  World.Step(0.1);
  // Track 1 takes over just the y it drives; x and z still follow Idle, which is at 0.5 by now.
  EXPECT_NEAR(glm::length(Panel.LocalScale() - glm::vec3(1.5f, 0, 1.5f)), 0, 1e-5);
  World.Step(0.1);  // the blink is over and gives the figure back
  // Idle kept running beneath the blink, so y returns at 1.6 and not where it was left.
  EXPECT_FLOAT_EQ(Panel.LocalScale().y, 1.6f);
  EXPECT_EQ(figure.Current(1), "");
}

TEST_F(AnimatorTest, PopupsComeAndGoAndSaySo) {
  CanvasGroup& group = Root.Add<CanvasGroup>();
  // Clears the mark left by setting up the scene, so that the change seen below comes from the
  // alpha.
  World.TakeChanged();
  group.SetAlpha(0.5f);
  EXPECT_TRUE(World.HasChanged()) << "a fade is drawn";
  group.SetAlpha(1);
  UiRect& panel = Panel.Add<UiRect>();
  panel.SetAnchoredPosition({0, 30});
  Animator& animator = Root.Add<Animator>();
  animator.SetController(World.System<ControllerSystem>().Load("popup"));
  EXPECT_EQ(group.Alpha(), 1);
  // The second round shows that a popup can be played again after it was hidden and shown.
  for (int round = 0; round < 2; ++round) {
    animator.Play("MoveIn");
    // Play applies the first key at once; otherwise the popup would flash up for a frame before it
    // fades in.
    EXPECT_EQ(group.Alpha(), 0);
    StepFrames(19);
    // Taking the log out and emptying it in one go keeps each check to its own stretch of frames.
    // After 19 frames nothing may be said; the 20th says "in".
    EXPECT_EQ(std::exchange(Doll.Said, ""), "");
    StepFrames(1);
    EXPECT_EQ(std::exchange(Doll.Said, ""), "in ");
    EXPECT_EQ(group.Alpha(), 1);
    // The movement ends at the panel's own place, here 30 up, and not at zero.
    EXPECT_EQ(panel.AnchoredPosition(), glm::vec2(0, 30));

    animator.Play("MoveOut");
    StepFrames(1);  // whoever hides it waits a frame, then the length of the state
    StepFrames(static_cast<int>(std::lround(animator.CurrentState().Length * 60)));
    EXPECT_EQ(std::exchange(Doll.Said, ""), "out ");
    EXPECT_EQ(group.Alpha(), 0);
    Root.SetActive(false);
    Root.SetActive(true);
    // After the object went off and on, the alpha is back at its value from before the clip, not
    // at the 0 where MoveOut ended.
    EXPECT_EQ(group.Alpha(), 1);
  }
}

TEST(Clips, AllFilesAreSound) {
  Engine engine;
  ControllerSystem& controllers = engine.System<ControllerSystem>();
  // Without this, an empty list of names would let the loop below pass without checking anything.
  EXPECT_FALSE(controllers.AllNames().empty());
  const auto errors = TakeErrors([&] {
    for (const std::string& name : controllers.AllNames()) EXPECT_TRUE(controllers.Load(name)) << name;
  });
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST(ClipEase, BeginsAndEndsWhereItShould) {
  const struct {
    std::string_view Name;
    // The values follow from the curves: OutQuad at 0.5 is 1 - 0.5 * 0.5 = 0.75, InOutCubic at
    // 0.25 is 4 * 0.25 cubed = 0.0625, and InSin at 0.5 is 1 - cos(45 degrees) = 0.29289.
    float At, Value;
  } cases[] = {{"InSin", 0.5f, 0.29289f},      {"OutQuad", 0.5f, 0.75f},    {"InOutCubic", 0.25f, 0.0625f},
               {"InBack", 0.5f, 0.025f},       {"OutElastic", 0.1f, 1.25f}, {"InElastic", 0.5f, -0.015625f},
               {"OutBounce", 0.5f, 0.765625f}, {"Linear", 0.3f, 0.3f}};
  for (const auto& one : cases) {
    const auto ease = ClipEase::Find(one.Name);
    ASSERT_TRUE(ease) << one.Name;
    EXPECT_NEAR((*ease)(one.At), one.Value, 1e-4) << one.Name;
    // The ends get more room than the middle, as an elastic curve fades by powers of two and may
    // still be off by a little under 0.001 there.
    EXPECT_NEAR((*ease)(0), 0, 2e-3) << one.Name;
    EXPECT_NEAR((*ease)(1), 1, 2e-3) << one.Name;
  }
  // An unknown name gives an empty result, which lets a clip's reader report it with its place.
  EXPECT_FALSE(ClipEase::Find("InSideways"));
}
