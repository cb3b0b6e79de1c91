#pragma once

#include <gtest/gtest.h>

#include "framework/config/GameConfiguration.h"
#include "meta/microevents/MicroEventsManager.h"
#include "player/Lookups.h"

namespace Quorvel {

// The only quest, and it has begun. All services have started.
//
//   BeginQuest(R"({ "effect": "DiscountUndo", "effectValue": 0.25 })");
//   BeginQuest("", R"({ "goal": "WinLevels", "target": 3 })");
inline void BeginQuest(std::string_view effects, std::string_view goal = "null") {
  Lookups::Configuration()->microEvents = *Json::Parse(fmt::format(
      R"([ {{ "id": "quest", "numericId": 77, "end": {{ "durationInMs": 2592000000 }}, "effects": [ {} ], "goal": {} }} ])",
      effects, goal));
  Lookups::Configuration()->PrepareData();
  MicroEventsManager& quests = MicroEventsManager::Instance();
  ASSERT_EQ(quests.ItemsSource().size(), 1U);
  const MicroEvent& quest = *quests.ItemsSource().front();
  quests.GetSetting(quest).Activate(quest, Placements::None, "Test");
}

}  // namespace Quorvel
