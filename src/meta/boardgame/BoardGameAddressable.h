#pragma once

#include "meta/events/SkinnedEventAddressable.h"
#include "presentation/popups/PageInfoPopupData.h"

namespace Quorvel {

class BoardGame;

// The pictures of one skin of the dice board. They come in groups, one for each screen, which are loaded
// ahead of it. Chapters count from 0 here and from 1 in the pictures' names.
class BoardGameAddressable : public SkinnedEventAddressable, public InfoAddressable {
 public:
  // The chapters' backgrounds, the one behind their overview and the picture on the map are groups with one
  // picture.
  enum class Group {
    Rest,
    Info,
    InGame,
    ChaptersPreview,
    Intro,
    Reminder,
    EventOver,
    ChapterPreviewBack,
    Chapter1,
    Chapter2,
    Chapter3,
    MenuIcon
  };
  enum class Picture {
    StartPopup,
    ReminderPopup,
    TimerOverPopup,
    ItemsBack,
    TileShadow,
    TileBigShadow,
    TileFinishLine,
    TileEnd,
    TileRewardRegular,
    TileRewardMedium,
    TileRewardTop,
    TileFinish,
    Player,
    PlayerShadow,
    Shard,
    ShardGlow,
    ShardBar,
    ShardBarGlow,
    ShardBarBG,
    ShardBarOverlay,
    ShardBarDecoration,
    ShardBarBGPanel,
    ShardBarStrokeLong,
    ShardBarStrokeShort,
    ShardBarDicePanel,
    InfoNextArrow,
    InfoBackground,
    ChapterWhite  // also for a chapter that sleeps
  };
  static constexpr int PictureCount = static_cast<int>(Picture::ChapterWhite) + 1;

  explicit BoardGameAddressable(const std::string& skin);
  // None for a board without a skin.
  static std::shared_ptr<BoardGameAddressable> Get(const BoardGame& board);

  std::string PathOf(Group group) const;
  std::string KeyOf(Picture picture) const;

  std::string GetChapterBack(int chapter) const;
  std::string GetChapterBackPreview(int chapter) const;
  std::string GetChapterPreviewGlow(int chapter) const;
  std::string GetChapterTitle(int chapter) const;
  std::string TileEmpty(int chapter) const;
  std::string TileStartDown(int chapter) const;
  std::string TileStartLeft(int chapter) const;

  // Where a skin lacks these for a chapter, it shows something else that it has.
  std::string TrophyFilled(int chapter) const { return GetValidKey(chapter, "trophy", "ItemFilled"); }
  std::string TrophyEmpty(int chapter) const { return GetValidKey(chapter, "TrophyEmpty", "ItemEmpty"); }
  std::string TrophyGlow(int chapter) const { return GetValidKey(chapter, "TrophyGlow", ""); }
  std::string ItemFilled(int chapter) const { return GetValidKey(chapter, "ItemFilled", ""); }
  std::string ItemEmpty(int chapter) const { return GetValidKey(chapter, "ItemEmpty", ""); }
  std::string TileEndCup(int chapter) const { return GetValidKey(chapter, "trophycup", ""); }
  std::string TileEndCupShadow(int chapter) const { return GetValidKey(chapter, "trophy_shadow", ""); }
  // The chapter's own picture, else its fallback, else that of the first chapter.
  std::string GetValidKey(int chapter, std::string_view key, std::string_view fallBackKey) const;

  std::string Address() const override { return PathOf(Group::Rest); }
  std::vector<std::string> AssetAddresses() const override;
  std::vector<std::string> AdditionalAddresses() const override;

  std::string InfoBackgroundAddress() const override { return KeyOf(Picture::InfoBackground); }
  std::string InfoNextArrowAddress() const override { return KeyOf(Picture::InfoNextArrow); }
  std::string GetInfoStep(int page, int step) const override;
};

}  // namespace Quorvel
