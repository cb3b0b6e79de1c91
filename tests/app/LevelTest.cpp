#include <gtest/gtest.h>

#include "app/level/NextMove.h"
#include "app/Program.h"
#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "tests/app/SpecialScenes.h"
#include "tests/kit/Pointer.h"

using namespace Quorvel;

namespace {

// The level screen on the silent back end, played with a finger. Whatever is logged as wrong fails the test.
class LevelTest : public testing::Test {
 protected:
  LevelTest() {
    Random::Repeat(7);
    MakeCamera(engine_);
    screen_ = Instantiate("level/Level")->Get<LevelScreen>();
    Wait(0.1);
  }
  ~LevelTest() override { EXPECT_EQ(problems_, std::vector<std::string>()); }

  void Wait(double seconds) {
    for (double time = 0; time < seconds; time += 1.0 / 60) engine_.Step(1.0 / 60);
  }
  void WaitForQuiet() {
    for (int frame = 0; frame < 60 * 60 && !screen_->IsQuiet(); ++frame) engine_.Step(1.0 / 60);
    ASSERT_TRUE(screen_->IsQuiet()) << "level " << screen_->LevelIndex() + 1;
  }
  // Every card lies where the rules have it.
  void ExpectSameAsRules() {
    Game& level = *screen_->Level();
    const auto ids = [](const auto& cards) {
      std::set<int> all;
      for (const Card* card : cards) all.insert(card->Id);
      return all;
    };
    const auto shown = [](const View::CardContainerCore& place) {
      std::set<int> all;
      for (const View::CardView* card : place.GetAllCards()) {
        if (card->Object().ActiveSelf()) all.insert(card->CardId());
      }
      return all;
    };
    EXPECT_EQ(ids(level.Board().Cards()), shown(screen_->Board())) << "level " << screen_->LevelIndex() + 1;
    EXPECT_EQ(ids(level.Stock().Cards()), shown(*engine_.FindFirst<LevelStock>()));
  }

  std::vector<std::string> problems_;
  Subscription listener_ = Log::Listen([this](const LogLine& line) {
    if (line.Channel != LogChannel::Message) problems_.push_back(line.Text);
  });
  Engine engine_{AssetFolders()};
  LevelScreen* screen_ = nullptr;
};

}  // namespace

TEST_F(LevelTest, TwentyLevelsArePlayedByTapsFromTheFirstCardToTheLast) {
  int won = 0, undone = 0;
  for (int index = 0; index < 20; ++index) {
    screen_->OpenLevel(index);
    WaitForQuiet();
    Game* level = screen_->Level();
    for (int move = 0; move < 400 && level->State() == GameState::Ongoing; ++move) {
      const Handle<SceneObject> target = NextMove(*screen_);
      if (!target) {
        Wait(1.5);  // until the level asks what to do
        screen_->OnDrawNewCardsButtonClicked();
      } else {
        const std::size_t before = level->Board().Cards().size();
        Tap(*target);
        WaitForQuiet();
        if (move % 5 == 2 && level->State() == GameState::Ongoing) {
          screen_->OnUndoButtonClicked();
          WaitForQuiet();
          EXPECT_EQ(level->Board().Cards().size(), before);
          ++undone;
        }
      }
      WaitForQuiet();
      if (HasFatalFailure()) return;
      if (level->State() == GameState::Ongoing) ExpectSameAsRules();
    }
    won += level->State() == GameState::Won;
  }
  EXPECT_EQ(won, 20);
  EXPECT_GT(undone, 20);
}

TEST_F(LevelTest, AVaseThatComesBackStillHoldsItsFirstFlower) {
  Testing::SpecialBoard board;
  board.Start(0, -1.6);
  board.Special<SeedCardDefinition>(0, -1.2).SeedsCount = 2;
  board.At(board.Add<VaseCardDefinition>(), 0, 1).FlowersCapacity = 3;
  board.Card(Number::Q, Suit::Club, 2, 1).IceStrength = 1;  // no place for a seed
  screen_->Open(board.Level());
  WaitForQuiet();
  VaseCard* vase = nullptr;
  for (Card* card : screen_->Level()->Board().Cards()) vase = vase ? vase : Cast<VaseCard>(card);
  ASSERT_TRUE(vase);
  vase->FlowersFilled = 1;

  Tap(screen_->Board().GetCard(0)->Object());
  WaitForQuiet();
  ASSERT_FALSE(screen_->Board().HasCard(vase->Id)) << "the seeds filled it";
  screen_->OnUndoButtonClicked();
  WaitForQuiet();
  const auto labels = screen_->Board().GetCard(vase->Id)->Object().AllBelow<Label>(true);
  EXPECT_TRUE(std::ranges::any_of(labels, [](Label* label) { return label->Text() == "1/3"; }));
}
