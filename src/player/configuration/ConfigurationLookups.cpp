#include "backend/records/ClubRecords.h"
#include "core/Assert.h"
#include "core/Logger.h"
#include "framework/config/GameConfiguration.h"

// The configuration by id: bundles, products and what is made of them.
namespace Quorvel {
namespace {

// The first one that fits; none when there is none. Documents may hold null in a list.
template <class T, class F>
std::shared_ptr<T> First(const std::vector<std::shared_ptr<T>>& items, F fits) {
  const auto found = std::ranges::find_if(items, [&](const auto& item) { return item && fits(*item); });
  return found == items.end() ? nullptr : *found;
}

}  // namespace

void GameConfigurationWrapper::PrepareData() {
  sectionRecords_.clear();
  if (clubProfile) CleanTexts(*clubProfile);
  bundlesById_.clear();
  for (const auto& bundle : bundles) {
    if (!bundle) continue;
    bundlesById_.erase(bundle->id);  // the later one holds, and its own text is the key
    bundlesById_.emplace(bundle->id, bundle);
  }
  segmentationsById_.clear();
  for (const SegmentationData& segmentation : core.segmentations)
    segmentationsById_.insert_or_assign(segmentation.id, &segmentation);
}

void GameConfigurationWrapper::AdjustDataByServer() {
  if (player_ && !serverAdjustments.empty()) player_->AdjustDataByServer(serverAdjustments);
}

void GameConfigurationWrapper::UpdateLogger() const {
  Logger::LogGlyphWarnings = CurrentConfig().logGlyphWarnings.value_or(false);
}

std::shared_ptr<Bundle> GameConfigurationWrapper::GetBundleById(std::string_view id,
                                                                bool skipDiceGoodsCheck) const {
  Assert::IsFalse(id.empty(), "a bundle without id");
  Assert::IsFalse(bundles.empty(), "no bundles");
  const auto found = bundlesById_.find(id);
  return found == bundlesById_.end() ? nullptr : PrepareBundleForReward(found->second, skipDiceGoodsCheck);
}

std::shared_ptr<Bundle> GameConfigurationWrapper::GetBundleByProductId(std::string_view productId,
                                                                       bool skipDiceGoodsCheck) const {
  Assert::IsFalse(bundles.empty(), "no bundles");
  return PrepareBundleForReward(First(bundles, [&](const Bundle& b) { return b.productId == productId; }),
                                skipDiceGoodsCheck);
}

std::shared_ptr<Bundle> GameConfigurationWrapper::PrepareBundleForReward(std::shared_ptr<Bundle> bundle,
                                                                         bool skipDiceGoodCheck) const {
  if (!bundle || skipDiceGoodCheck || !bundle->goods.Contains(GoodTypes::Dice) || Player().CanGrantDice())
    return bundle;
  auto copy = std::make_shared<Bundle>(*bundle);
  copy->goods.Remove(GoodTypes::Dice);
  return copy;
}

std::shared_ptr<SolitaireProduct> GameConfigurationWrapper::GetProductById(std::string_view id) const {
  Assert::IsFalse(products.empty(), "products.Any()");
  return First(products, [&](const SolitaireProduct& product) { return product.id == id; });
}

std::shared_ptr<SolitaireProduct> GameConfigurationWrapper::GetProductByStoreId(
    std::string_view storeId) const {
  if (storeId.empty()) return nullptr;  // what isn't sold for money has none
  return First(products, [&](const SolitaireProduct& product) { return product.price.storeId == storeId; });
}

std::shared_ptr<SolitaireProduct> GameConfigurationWrapper::GetProductByBundleId(std::string_view id) const {
  const auto bundle = GetBundleById(id, true);
  return bundle && !bundle->productId.empty() ? GetProductById(bundle->productId) : nullptr;
}

std::vector<std::shared_ptr<SolitaireProduct>> GameConfigurationWrapper::GetProductsByIds(
    const std::vector<std::string>& ids) const {
  std::vector<std::shared_ptr<SolitaireProduct>> found;
  for (const std::string& id : ids) found.push_back(GetProductById(id));
  return found;
}

std::string GameConfigurationWrapper::ClubId() const { return clubProfile ? clubProfile->clubId : ""; }

const ContentFeatures* GameConfigurationWrapper::GetContentFeatures(int contentVersion) const {
  const auto found = std::ranges::find(contentFeatures, contentVersion, &ContentFeatures::contentVersion);
  return found == contentFeatures.end() ? nullptr : &*found;
}

const ContentFeatures* GameConfigurationWrapper::GetCurrrentContentFeatures() const {
  return GetContentFeatures(Player().ContentVersion());
}

const PlayerFacts& GameConfigurationWrapper::Player() const {
  struct NewPlayer : PlayerFacts {
    int LevelIndex() const override { return 0; }
  };
  static const NewPlayer newPlayer;
  return player_ ? *player_ : static_cast<const PlayerFacts&>(newPlayer);
}

}  // namespace Quorvel
