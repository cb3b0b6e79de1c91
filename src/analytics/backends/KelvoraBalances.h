#pragma once

#include "sdk/analytics/records/PurchaseEvents.h"

namespace Quorvel {
struct AnalyticsItemReceivedData;
}

// The player's goods as the maker's collector counts them.
namespace Quorvel::KelvoraBalances {

std::optional<kl::analytics::event::GameBalances> Current();
std::vector<kl::analytics::event::BalanceChange> ChangesOf(const AnalyticsItemReceivedData& record);

}  // namespace Quorvel::KelvoraBalances
