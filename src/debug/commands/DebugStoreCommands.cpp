/*
 * Turns the chosen option into what the local store lists and how it treats the next purchase.
 */
#include "debug/commands/DebugStoreCommands.h"

#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/shop/purchase/IAPHandler.h"
#include "meta/shop/purchase/StoreInProcess.h"
#include "player/Lookups.h"

namespace Quorvel {

COMPONENT(DebugStoreCommands, Component, METHODS(OnStoreChosen))

void DebugStoreCommands::OnStoreChosen(int option) {
  StoreInProcess* store = DataFramework::Instance()->IAPHandler().LocalStore();
  if (!store) return Log::Warning("A real store is connected");
  const GameConfigurationWrapper nothing;
  store->ListProducts(option > 0 ? *Lookups::Configuration() : nothing);
  // Options 0 and 1 both give behaviour 0 and differ only in the listing; option 3 gives 2.
  store->Next = static_cast<StoreInProcess::Behaviour>(std::max(option - 1, 0));
}

}  // namespace Quorvel
