#pragma once

#include <span>

#include "engine/ui/UiImage.h"
#include "meta/events/SkinnedEventAddressable.h"

namespace Quorvel {

class BattlePass;

// The pictures of one skin of the battle pass. They come in groups, one for each screen, which are loaded
// ahead of it.
class BattlePassAddressable : public SkinnedEventAddressable {
 public:
  enum class Group { Common, PassPage, MenuIcon, IntroPU, PromotionPU, Promotion, Shop, FTUE };
  enum class Picture {
    Title2Lines,
    TitleStraight,
    PassChestBox,
    FinalRewardChestBox,
    PassChestBoxOpen,
    FinalRewardChestBoxOpen,
    ActivateButton,
    Title,
    Banner,
    FreeSectionIcon,
    MagicPassSectionIcon,
    MagicPassSectionIconActive,
    MagicPassSectionIconInActive,
    Lock,
    LockBack,
    LockFront,
    ProgressMeter,
    RewardPanelRegular,
    RewardPanelMagicPass,
    RewardPanelFinal,
    Rope,
    RopeEnd,
    CurtainLeft,
    CurtainRight,
    CurtainSpotLight,
    SegmentsStage,
    ActiveStageLevel,
    InActiveStageLevel,
    TimerClock,
    TopBarPanel,
    ProgressMeterFilling,
    ProgressMeterIcon,
    RewardClaim,
    IntroPopupAddress,
    PromotionpupAddress,
    PromotionRewardChest,
    PromotionRewardContentPanel,
    ShopPanelBG,
    PriceTag,
    PromotionPanelBG,
    FTUECards,
    FTUEArrow,
    FTUEProgressBar,
    FTUERewardChest,
    FTUEMagicPass
  };
  static constexpr int PictureCount = static_cast<int>(Picture::FTUEMagicPass) + 1;

  static constexpr const char* ShippedSkin = "lanterns";
  explicit BattlePassAddressable(const std::string& skin);
  // None for a pass without a skin. Until all pictures of a new one are here, and the next screen asks, the
  // pass wears the one that ships.
  static std::shared_ptr<BattlePassAddressable> Get(const BattlePass& pass);
  // Whether there are some that aren't here as far as is known. Asks for them: the answer takes some frames.
  static bool IsOwnToCome(const BattlePass& pass);
  static constexpr double LongestAnswer = 0.5;  // seconds
  // Ends when they are here, can't be had, or take too long.
  static Routine FetchOwn(std::shared_ptr<const BattlePass> pass);

  std::string LocalizedName() const;  // of the season that it stands for
  std::string PathOf(Group group) const;
  std::string KeyOf(Picture picture) const;
  // Loads groups ahead of a screen, and gives them back. Then comes the callback, whatever could be loaded.
  // After `timeout` seconds it goes on without what is missing.
  void Prewarm(std::span<const Group> groups, std::function<void()> onComplete, int timeout = 30) const;
  void Release(std::span<const Group> groups) const;
  void LoadOnImage(Picture picture, Handle<UiImage> image) const;  // which is hidden until then

  using SkinnedEventAddressable::Prewarm, SkinnedEventAddressable::Release;
  std::string Address() const override { return PathOf(Group::MenuIcon); }  // the picture on the map
  std::vector<std::string> AssetAddresses() const override;
  std::vector<std::string> AdditionalAddresses() const override;

 private:
  bool IsKnown() const;  // whole: an older program may lack some of it
  std::vector<std::string> PathsOf(std::span<const Group> groups) const;
};

}  // namespace Quorvel
