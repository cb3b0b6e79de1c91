#include "meta/battlepass/BattlePassAddressable.h"

#include "base/Text.h"
#include "core/Assert.h"
#include "core/services/Localization.h"
#include "meta/battlepass/BattlePass.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/flow/WaitFor.h"

namespace Quorvel {
namespace {

using enum BattlePassAddressable::Group;

constexpr std::string_view groups[] = {"Common",      "PassPage",  "MenuIcon", "IntroPU",
                                       "PromotionPU", "Promotion", "Shop",     "FTUE"};

// In the order of the enumeration.
constexpr std::pair<BattlePassAddressable::Group, std::string_view> pictures[] = {
    {Common, "Title2Lines"},
    {Common, "TitleStraight"},
    {Common, "PassChestBox"},
    {Common, "FinalRewardChestBox"},
    {Common, "PassChestBoxOpen"},
    {Common, "FinalRewardChestBoxOpen"},
    {PassPage, "ActivateButton"},
    {PassPage, "Title"},
    {PassPage, "Banner"},
    {PassPage, "FreeSectionIcon"},
    {PassPage, "MagicPassSectionIcon"},
    {PassPage, "MagicPassSectionIconActive"},
    {PassPage, "MagicPassSectionIconInActive"},
    {PassPage, "Lock"},
    {PassPage, "LockBack"},
    {PassPage, "LockFront"},
    {PassPage, "ProgressMeter"},
    {PassPage, "RewardPanelRegular"},
    {PassPage, "RewardPanelMagicPass"},
    {PassPage, "RewardPanelFinal"},
    {PassPage, "Rope"},
    {PassPage, "RopeEnd"},
    {PassPage, "CurtainLeft"},
    {PassPage, "CurtainRight"},
    {PassPage, "CurtainSpotLight"},
    {PassPage, "SegmentsStage"},
    {PassPage, "ActiveStageLevel"},
    {PassPage, "InActiveStageLevel"},
    {PassPage, "TimerClock"},
    {PassPage, "TopBarPanel"},
    {PassPage, "ProgressMeterFilling"},
    {PassPage, "ProgressMeterIcon"},
    {PassPage, "RewardClaim"},
    {IntroPU, "IntroPU"},
    {PromotionPU, "PromotionPU"},
    {Promotion, "RewardChest"},
    {Promotion, "PromotionContentPanel"},
    {Shop, "ShopPanelBG"},
    {Shop, "PriceTag"},
    {Shop, "PromotionPanelBG"},
    {FTUE, "Cards"},
    {FTUE, "Arrow"},
    {FTUE, "ProgressBar"},
    {FTUE, "RewardChest"},
    {FTUE, "MagicPass"},
};
static_assert(std::size(pictures) == BattlePassAddressable::PictureCount);

}  // namespace

BattlePassAddressable::BattlePassAddressable(const std::string& skin)
    : SkinnedEventAddressable(skin, "BattlePass", false) {
  Assert::IsTrue(!IsBlank(skin), "a skin");
}

std::shared_ptr<BattlePassAddressable> BattlePassAddressable::Get(const BattlePass& pass) {
  if (pass.skin.empty()) return nullptr;
  auto own = std::make_shared<BattlePassAddressable>(pass.skin);
  return own->IsKnown() && own->IsHereOrFetch() ? own : std::make_shared<BattlePassAddressable>(ShippedSkin);
}

bool BattlePassAddressable::IsOwnToCome(const BattlePass& pass) {
  if (pass.skin.empty() || pass.skin == ShippedSkin) return false;
  const BattlePassAddressable own(pass.skin);
  return own.IsKnown() && !own.IsHereOrFetch();
}

Routine BattlePassAddressable::FetchOwn(std::shared_ptr<const BattlePass> pass) {
  if (!IsOwnToCome(*pass)) co_return;
  constexpr int longest = AddressableManager::DefaultTimeout;
  const auto download =
      Lookups::Assets().CacheBundles({std::make_shared<BattlePassAddressable>(pass->skin)}, longest, true);
  co_yield WaitFor([download] { return !download || download->IsDone(); }, longest);
  co_yield WaitFor([pass] { return !IsOwnToCome(*pass); }, LongestAnswer);
}

bool BattlePassAddressable::IsKnown() const {
  return std::ranges::all_of(AdditionalAddresses(),
                             [](const std::string& group) { return Lookups::Assets().HasKey(group); });
}

std::string BattlePassAddressable::LocalizedName() const {
  return Translate(fmt::format("battlePass_{}", EventSkin()));
}

std::string BattlePassAddressable::PathOf(Group group) const {
  return AddAddress(groups[static_cast<std::size_t>(group)]);
}
std::string BattlePassAddressable::KeyOf(Picture picture) const {
  const auto& [group, name] = pictures[static_cast<std::size_t>(picture)];
  return fmt::format("{}[{}]", PathOf(group), name);
}

std::vector<std::string> BattlePassAddressable::PathsOf(std::span<const Group> groups) const {
  std::vector<std::string> paths;
  for (const Group group : groups) paths.push_back(PathOf(group));
  return paths;
}

void BattlePassAddressable::Prewarm(std::span<const Group> groups, std::function<void()> onComplete,
                                    int timeout) const {
  Lookups::Assets().PreWarmAssets<AtlasRef>(
      PathsOf(groups), [onComplete = std::move(onComplete)](bool) { onComplete(); }, timeout);
}
void BattlePassAddressable::Release(std::span<const Group> groups) const {
  Lookups::Assets().ReleaseAtlasAssets(PathsOf(groups));
}

void BattlePassAddressable::LoadOnImage(Picture picture, Handle<UiImage> image) const {
  Lookups::Assets().LoadOnImage(KeyOf(picture), std::move(image));
}

std::vector<std::string> BattlePassAddressable::AssetAddresses() const {
  return {KeyOf(Picture::Title), KeyOf(Picture::Banner)};
}
std::vector<std::string> BattlePassAddressable::AdditionalAddresses() const {
  return PathsOf(std::array{Common, PassPage, Group::Shop, MenuIcon, IntroPU, PromotionPU, Promotion, FTUE});
}

}  // namespace Quorvel
