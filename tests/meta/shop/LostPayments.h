#pragma once

#include "framework/DataFramework.h"
#include "meta/shop/purchase/IAPHandler.h"
#include "meta/shop/purchase/StoreInProcess.h"
#include "player/device/ScreenObserver.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"

namespace Quorvel {

// The store takes the money from now on, and the program ends before it hears of it.
inline StoreInProcess& LosePayments() {
  StoreInProcess& store = *DataFramework::Instance()->IAPHandler().LocalStore();
  store.ListProducts(*Lookups::Configuration());
  store.Next = StoreInProcess::Behaviour::PaidUnheard;
  DataFramework::Instance()->ScreenObserver().SetCurrentSceneName("Menu");
  Lookups::UserData().SyncWithServer();
  return store;
}

}  // namespace Quorvel
