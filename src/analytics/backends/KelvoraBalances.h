#pragma once

#include <functional>

#include "sdk/analytics/records/PurchaseEvents.h"

namespace Quorvel {
struct AnalyticsItemReceivedData;
}

// The player's goods as the maker's collector counts them.
namespace Quorvel::KelvoraBalances {

std::optional<kl::analytics::event::GameBalances> Current();
std::vector<kl::analytics::event::BalanceChange> ChangesOf(const AnalyticsItemReceivedData& record);
// Of the player's album, under the names that the collector knows: the fourth one of the first set is
// "collectable3_0".
void ForEachSticker(const std::function<void(const std::string& name, int amount)>& visit);

}  // namespace Quorvel::KelvoraBalances
