#pragma once

#include <utility>
#include <variant>
#include <vector>

#include "core/types/CardPack.h"
#include "core/types/GoodTypes.h"
#include "core/types/RewardTypes.h"
#include "core/types/WheelAssets.h"

namespace Quorvel {

// A good of any kind, as screens show it: what the wallet counts, points, sticker packs, spins of a wheel.
// The first one is none.
using GoodKind = std::variant<std::monostate, GoodTypes, ScoreTypes, CollectablesModel::CardPack::Kind,
                              LuckyWheels::WheelAssets>;
using GoodList = std::vector<std::pair<GoodKind, int>>;  // with amounts, in the order in which they are seen

}  // namespace Quorvel
