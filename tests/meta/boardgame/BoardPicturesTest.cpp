#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGameAddressable.h"
#include "meta/events/EventKinds.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "tests/kit/GameServices.h"

using namespace Quorvel;

namespace {

struct BoardPictures : testing::Test, GameServices {
  BoardPictures() {
    Start();
    Wait(1);
  }
  static AddressableManager& Assets() { return DataFramework::Instance()->Addressable(); }
  template <class T>
  void ExpectToLoad(const std::vector<std::string>& keys) {
    std::set<std::string> missing(keys.begin(), keys.end());
    for (const std::string& key : keys)
      Assets().LoadAddressableAsset<T>(key, [&missing, key](T) { missing.erase(key); });
    Wait(1);
    EXPECT_EQ(missing, std::set<std::string>());
  }
};

}  // namespace

TEST_F(BoardPictures, AreThereForEveryBoardThatIsConfigured) {
  int boards = 0;
  for (const Json& entry : Lookups::Configuration()->events.Items()) {
    if (entry["type"] != "BoardGame") continue;
    const auto board =
        std::dynamic_pointer_cast<const BoardGame>(FindEventKind(EventTypes::BoardGame)->Read(entry));
    ASSERT_TRUE(board);
    ++boards;
    const auto skin = BoardGameAddressable::Get(*board);
    std::vector<std::string> sprites = skin->AssetAddresses();
    std::vector<std::string> textures{skin->PathOf(BoardGameAddressable::Group::ChapterPreviewBack)};
    for (int i = 0; i < BoardGameAddressable::PictureCount; ++i)
      sprites.push_back(skin->KeyOf(static_cast<BoardGameAddressable::Picture>(i)));
    for (int chapter = 0; chapter < std::ssize(board->chapterIds); ++chapter) {
      textures.push_back(skin->GetChapterBack(chapter));
      for (const auto key :
           {&BoardGameAddressable::GetChapterBackPreview, &BoardGameAddressable::GetChapterPreviewGlow,
            &BoardGameAddressable::GetChapterTitle, &BoardGameAddressable::TileEmpty,
            &BoardGameAddressable::TileStartDown, &BoardGameAddressable::TileStartLeft,
            &BoardGameAddressable::TrophyFilled, &BoardGameAddressable::TrophyEmpty,
            &BoardGameAddressable::TrophyGlow, &BoardGameAddressable::ItemFilled,
            &BoardGameAddressable::ItemEmpty, &BoardGameAddressable::TileEndCup,
            &BoardGameAddressable::TileEndCupShadow})
        sprites.push_back((*skin.*key)(chapter));
    }
    for (std::size_t page = 0; page < board->infoPages.size(); ++page) {
      for (std::size_t step = 0; step < board->infoPages[page].steps.size(); ++step)
        sprites.push_back(skin->GetInfoStep(static_cast<int>(page) + 1, static_cast<int>(step) + 1));
    }
    ExpectToLoad<SpriteRef>(sprites);
    ExpectToLoad<TextureRef>(textures);
  }
  EXPECT_GT(boards, 0);
}

TEST_F(BoardPictures, FallBackToWhatTheSkinHas) {
  const BoardGameAddressable pond("Pond"), spring("Spring");
  EXPECT_EQ(pond.TrophyFilled(2), "boardgames/pond/rest[Chapter3trophy]");
  EXPECT_EQ(pond.GetValidKey(2, "Nothing", "ItemFilled"), "boardgames/pond/rest[Chapter3ItemFilled]");
  EXPECT_EQ(pond.GetValidKey(7, "trophy", "ItemFilled"), "boardgames/pond/rest[Chapter1ItemFilled]");
  EXPECT_EQ(spring.TrophyGlow(0), "boardgames/spring/rest[Chapter1]");
  EXPECT_EQ(spring.GetChapterBack(1), "boardgames/spring/chapter2back");
  EXPECT_EQ(spring.GetInfoStep(2, 3), "boardgames/spring/info[Info2_3]");
}
