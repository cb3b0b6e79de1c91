#include "core/Logger.h"
#include "framework/config/GameConfiguration.h"
#include "player/Bundles.h"

// What the player gets for a bundle that the server confirmed after a purchase: the one of the configuration.
// Where both differ, the log says so.
namespace Quorvel {
namespace {

template <class K>
void Compare(std::string_view id, std::string_view keyType, K key, const OrderedMap<K, int>& server,
             const OrderedMap<K, int>& local) {
  const int *there = server.Find(key), *here = local.Find(key);
  if (!there && !here) return;
  if (!there || !here) {
    Logger::Log(LogCode::ServerBundleComparison,
                fmt::format("{} {} only {} has {}", id, keyType, there ? "S" : "L", NameOf(key)));
  } else if (*there != *here) {
    Logger::Log(LogCode::ServerBundleComparison,
                fmt::format("{} {} S {} L {}", id, NameOf(key), *there, *here));
  }
}

}  // namespace

Bundle GameConfigurationWrapper::GetLocalBundleFor(const Bundle& serverBundle, const PurchasedGold& gold,
                                                   bool canOverrideGold) const {
  const auto local = GetBundleById(serverBundle.id);
  if (!local) {
    Logger::Log(LogCode::ServerBundleComparison, "Missing: " + serverBundle.id);
    return serverBundle;
  }
  Bundle granted = UpdatedGoldCopy(*local, gold.Factor);
  if (canOverrideGold && gold.Value != 0) granted.goods[GoodTypes::Gold] = gold.Value;
  if (const int* amount = granted.goods.Find(GoodTypes::Gold); amount && *amount == 0)
    granted.goods.Remove(GoodTypes::Gold);
  for (const auto& [name, number] : Types::FindEnum(typeid(GoodTypes))->Members) {
    const auto good = static_cast<GoodTypes>(number);
    if (good != GoodTypes::Gold && (good != GoodTypes::Dice || Player().IsBoardGameActive()))
      Compare(serverBundle.id, "GoodTypes", good, serverBundle.goods, granted.goods);
  }
  using Kind = CollectablesModel::CardPack::Kind;
  for (const Kind kind : {Kind::Basic, Kind::Normal, Kind::Rare, Kind::Epic, Kind::Legendary})
    Compare(serverBundle.id, "Kind", kind, serverBundle.cardPacks, granted.cardPacks);
  return granted;
}

Bundle GameConfigurationWrapper::GetLocalBundleWithBonuses(const Bundle& serverBundle,
                                                           const std::vector<Bundle>& serverBonuses,
                                                           const PurchasedGold& gold) const {
  Bundle granted = GetLocalBundleFor(serverBundle, gold, true);
  for (const Bundle& bonus : serverBonuses) Add(granted, GetLocalBundleFor(bonus, gold, false));
  return granted;
}

}  // namespace Quorvel
