#pragma once

#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/battlepass/BattlePass.h"
#include "meta/battlepass/BattlePassSetting.h"
#include "meta/events/EventManager.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

// Of the events that the game comes with, offers the battle pass alone. All services have started. None when
// there is no pass among them. It runs for four weeks from now on, whatever day it is.
inline std::shared_ptr<const BattlePass> OfferPass(const Json& events) {
  Json passes = Json::MakeList();
  for (const Json& event : events.Items()) {
    if (event["type"] != "BattlePass") continue;
    Json pass = event;
    pass.Remove("start");
    pass.Set("end").Set("durationInMs", 28LL * 24 * 60 * 60 * 1000);
    passes.Add(std::move(pass));
  }
  Lookups::Configuration()->events = passes;
  Lookups::Configuration()->PrepareData();
  EventManager& manager = DataFramework::Instance()->EventManager();
  manager.ParseEvents();
  return manager.ParsedQuorvelEvents().GetEvent<BattlePass>([](const BattlePass&) { return true; });
}

inline void BeginPass(const BattlePass& pass) {
  BattlePassSetting& state = *Lookups::Progress().BattlePass;
  state.Assign(pass);
  state.Activate(pass, Placements::None, "Test");
}

}  // namespace Quorvel
