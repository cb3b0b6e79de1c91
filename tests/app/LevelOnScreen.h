#pragma once

#include "app/level/LevelScreen.h"
#include "app/Program.h"
#include "engine/template/Template.h"
#include "tests/kit/Pointer.h"
#include "tests/model/Play.h"

namespace Quorvel::Testing {

inline std::set<int> IdsOf(const CardList& cards) {
  std::set<int> ids;
  for (const Card* card : cards) ids.insert(card->Id);
  return ids;
}
// Of the cards that a view shows.
inline std::set<int> IdsShownBy(const View::CardContainerCore& place) {
  std::set<int> ids;
  for (const View::CardView* card : place.GetAllCards()) {
    if (card->Object().ActiveSelf()) ids.insert(card->CardId());
  }
  return ids;
}

// The level screen on the silent back end, played with a finger (Tap). Whatever is logged as wrong fails the
// test.
struct LevelOnScreen {
  LevelOnScreen() {
    Extension::SeedRandom(7);
    MakeCamera(World);
    Screen = Instantiate("level/Level")->Get<LevelScreen>();
    Wait(0.1);
  }
  void Wait(double seconds) {
    for (double time = 0; time < seconds - 1e-6; time += 1.0 / 60) World.Step(1.0 / 60);
  }
  void WaitForQuiet() {
    for (int frame = 0; frame < 60 * 60 && !Screen->IsQuiet(); ++frame) World.Step(1.0 / 60);
    ASSERT_TRUE(Screen->IsQuiet()) << "level " << Screen->LevelIndex() + 1;
  }

  Complaints Problems;
  Engine World{AssetFolders()};
  LevelScreen* Screen = nullptr;
};

}  // namespace Quorvel::Testing
