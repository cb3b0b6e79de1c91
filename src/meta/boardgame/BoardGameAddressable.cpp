/*
 * Builds the asset addresses for one skin of the board game. PathOf gives the address of a group,
 * and KeyOf and the chapter methods append a picture's name in square brackets. Two tables,
 * indexed by the enumerations, supply the names, so their order must follow the enumerations.
 * Chapter pictures that a skin may lack go through GetValidKey, which asks the asset manager what
 * exists.
 */
#include "meta/boardgame/BoardGameAddressable.h"

#include "base/Text.h"
#include "core/Assert.h"
#include "meta/boardgame/BoardGame.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {
namespace {

using enum BoardGameAddressable::Group;

// PathOf indexes this by Group, so a new group needs its name at the same position here.
constexpr std::string_view groups[] = {
    "Rest",         "Info",         "InGame",       "ChaptersPreview",
    "IntroPU",      "ReminderPU",   "EventOverPU",  "ChapterPreviewBackground",
    "Chapter1Back", "Chapter2Back", "Chapter3Back", "MenuIcon"};

// In the order of the enumeration.
constexpr std::pair<BoardGameAddressable::Group, std::string_view> pictures[] = {
    {Intro, "IntroPU"},
    {Reminder, "ReminderPU"},
    {EventOver, "EventOverPU"},
    {Rest, "ItemsBack"},
    {Rest, "TileShadow"},
    {Rest, "TileBigShadow"},
    {Rest, "FinishLine"},
    {Rest, "End"},
    {Rest, "Regular"},
    {Rest, "Medium"},
    {Rest, "Top"},
    {Rest, "Finish"},
    {Rest, "Player"},
    {Rest, "PlayerShadow"},
    {InGame, "Shard"},
    {InGame, "ShardGlow"},
    {InGame, "ShardBar"},
    {InGame, "ShardBarGlow"},
    {InGame, "ShardBarBG"},
    {InGame, "ShardBarOverlay"},
    {InGame, "ShardBarDecoration"},
    {InGame, "ShardBarBGPanel"},
    {InGame, "ShardBarLongStroke"},
    {InGame, "ShardBarShortStroke"},
    {InGame, "DicePanel"},
    {Info, "InfoNextArrow"},
    {Info, "InfoPanelBg"},
    {ChaptersPreview, "ChapterWhite"},
};
// Catches a missing or surplus row, but not two rows in the wrong order, which would give a
// picture another one's name.
static_assert(std::size(pictures) == BoardGameAddressable::PictureCount);

}  // namespace

BoardGameAddressable::BoardGameAddressable(const std::string& skin)
    : SkinnedEventAddressable(skin, "BoardGames", false) {
  Assert::IsTrue(!IsBlank(skin), "a skin");
}

// Tests for an empty skin first, because the constructor asserts that there is one. Callers must
// expect null.
std::shared_ptr<BoardGameAddressable> BoardGameAddressable::Get(const BoardGame& board) {
  return board.skin.empty() ? nullptr : std::make_shared<BoardGameAddressable>(board.skin);
}

std::string BoardGameAddressable::PathOf(Group group) const {
  return AddAddress(groups[static_cast<std::size_t>(group)]);
}
std::string BoardGameAddressable::KeyOf(Picture picture) const {
  // The row gives both the group and the name: Shard becomes the InGame path followed by
  // "[Shard]".
  const auto& [group, name] = pictures[static_cast<std::size_t>(picture)];
  return fmt::format("{}[{}]", PathOf(group), name);
}

// Chapter 0 gives "Chapter1Back", the same address as PathOf(Chapter1). The number is not limited
// here, so a fourth chapter gets an address although Group has no entry for it.
std::string BoardGameAddressable::GetChapterBack(int chapter) const {
  return AddAddress(fmt::format("Chapter{}Back", chapter + 1));
}
std::string BoardGameAddressable::GetChapterBackPreview(int chapter) const {
  return fmt::format("{}[Chapter{}BackPreview]", PathOf(ChaptersPreview), chapter + 1);
}
std::string BoardGameAddressable::GetChapterPreviewGlow(int chapter) const {
  return fmt::format("{}[Chapter{}Glow]", PathOf(ChaptersPreview), chapter + 1);
}
// The titles are in the Rest group, since Address() returns its path.
std::string BoardGameAddressable::GetChapterTitle(int chapter) const {
  return fmt::format("{}[Chapter{}Title]", Address(), chapter + 1);
}
// Page and step go into the name as they are, without the 1 that is added to chapters.
std::string BoardGameAddressable::GetInfoStep(int page, int step) const {
  return fmt::format("{}[Info{}_{}]", PathOf(Info), page, step);
}
std::string BoardGameAddressable::TileEmpty(int chapter) const {
  return fmt::format("{}[Empty{}]", PathOf(Rest), chapter + 1);
}
std::string BoardGameAddressable::TileStartDown(int chapter) const {
  return fmt::format("{}[StartDown{}]", PathOf(Rest), chapter + 1);
}
std::string BoardGameAddressable::TileStartLeft(int chapter) const {
  return fmt::format("{}[StartLeft{}]", PathOf(Rest), chapter + 1);
}

// TrophyFilled(2) tries "Chapter3trophy", then "Chapter3ItemFilled", and ends with
// "Chapter1ItemFilled". The order prefers a plainer picture of the right chapter to one of the
// first chapter.
std::string BoardGameAddressable::GetValidKey(int chapter, std::string_view key,
                                              std::string_view fallBackKey) const {
  const auto keyOf = [this](int number, std::string_view name) {
    return fmt::format("{}[Chapter{}{}]", PathOf(Rest), number, name);
  };
  const AddressableManager& assets = Lookups::Assets();
  for (const std::string& own : {keyOf(chapter + 1, key), keyOf(chapter + 1, fallBackKey)}) {
    if (assets.HasAtlasLabelForKey(own)) return own;
  }
  // This last key is returned without asking whether it exists, so a skin must have the fallback
  // picture for its first chapter.
  return keyOf(1, fallBackKey);
}

// What only a level or one chapter shows is loaded when it is shown.
std::vector<std::string> BoardGameAddressable::AssetAddresses() const {
  using enum Picture;
  // The map picture is alone in its group, so the group's path is used without a name in brackets.
  std::vector<std::string> keys{PathOf(MenuIcon)};
  for (const Picture picture :
       {StartPopup,     Shard,          ShardBar,          ShardBarBG,       ShardBarOverlay, ReminderPopup,
        TimerOverPopup, InfoBackground, InfoNextArrow,     ChapterWhite,     TileBigShadow,   TileShadow,
        TileEnd,        TileFinishLine, TileRewardRegular, TileRewardMedium, TileRewardTop,   TileFinish,
        Player,         PlayerShadow,   ItemsBack})
    keys.push_back(KeyOf(picture));
  return keys;
}

std::vector<std::string> BoardGameAddressable::AdditionalAddresses() const {
  // Lists the groups other than Rest, whose path Address() already gives. A new group has to be
  // added here too.
  std::vector<std::string> paths;
  for (const Group group : {Info, InGame, ChaptersPreview, Intro, Reminder, EventOver, ChapterPreviewBack,
                            Chapter1, Chapter2, Chapter3, MenuIcon})
    paths.push_back(PathOf(group));
  return paths;
}

}  // namespace Quorvel
