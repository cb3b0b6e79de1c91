#include "meta/wheel/LuckyWheels.h"

#include "meta/wheel/LuckyWheelSetting.h"
#include "meta/wheel/PopupDailySpin.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {
namespace {

LuckyWheelSetting* Find(int wheelId) {
  return Lookups::HasPlayer() ? Lookups::Progress().LuckyWheels->Find(wheelId) : nullptr;
}

}  // namespace

bool LuckyWheels::IsActive(int wheelId) {
  const LuckyWheelSetting* wheel = Find(wheelId);
  return wheel && wheel->CurrentConfig();
}
LuckyWheels::WheelAssets LuckyWheels::AssetOf(int wheelId) {
  const LuckyWheelSetting* wheel = Find(wheelId);
  return wheel ? static_cast<WheelAssets>(wheel->WheelAsset.Value()) : WheelAssets::Regular;
}
std::optional<int> LuckyWheels::FirstActive() {
  std::optional<int> first;
  if (!Lookups::HasPlayer()) return first;
  Lookups::Progress().LuckyWheels->ForEach([&](const std::string&, const LuckyWheelSetting& wheel) {
    if (!first && wheel.CurrentConfig()) first = wheel.NumericId.Value();
  });
  return first;
}
void LuckyWheels::GiveSpin(int wheelId, int count, int total) {
  if (LuckyWheelSetting* wheel = Find(wheelId)) wheel->GiveSpin(count, total);
}
void LuckyWheels::ClaimSpin(int wheelId, const std::string& bundleId, int total) {
  if (LuckyWheelSetting* wheel = Find(wheelId)) wheel->ClaimSpin(bundleId, total);
}

Routine LuckyWheels::ShowWheel(int wheelId) {
  const Setting<int>* spins = Lookups::Wallet().LeftLuckySpins.Find(wheelId);
  if (!spins || spins->Value() < 1) co_return;  // the player has used it meanwhile
  const auto data = std::make_shared<PopupLuckyWheelData>();
  data->wheelId = wheelId;
  co_yield PopupManager::Instance().ShowPopupAndWaitForClose<PopupDailySpin>(data, {.enforceShow = true});
}

}  // namespace Quorvel
