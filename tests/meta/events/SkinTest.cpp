#include "framework/DataFramework.h"
#include "meta/events/SkinnedEventAddressable.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "tests/kit/GameServices.h"

using namespace Quorvel;

namespace {

struct World : SkinnedEventAddressable {
  World() : SkinnedEventAddressable("gardenwork", "progression", false) {}
  std::vector<std::string> AssetAddresses() const override { return {AddAddress("menu_background.png")}; }
};

}  // namespace

// Two objects of one skin know the same.
TEST(Skin, IsKnownToBeThereOnceSomebodyHasAsked) {
  GameServices game;
  game.Start();
  game.Wait(1);
  EXPECT_FALSE(World().CacheBundle(true, false)) << "nobody has asked before";
  game.Wait(1);
  EXPECT_TRUE(World().CacheBundle(false, false));
  EXPECT_FALSE(SkinnedEventAddressable("gardenwork", "battlepass", false).CacheBundle(false, false))
      << "another kind with a skin of that name";
}
