/*
 * Sets up a menu with the local servers and a stopped clock, for club tests to derive from. The
 * constructor opens the menu and then listens to six club events, whose names gather in Reported
 * in the order they come. Tests act through taps, JoinAny, Tell or RefuseWords, let time pass with
 * Wait, and then look at the screen through Current, Seen, Reads and TextOf.
 */
#pragma once

#include "analytics/records/AccountRecords.h"
#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "base/Records.h"
#include "base/WebInProcess.h"
#include "engine/text/Label.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/clubs/page/ClubPage.h"
#include "meta/clubs/popups/PopupClubs.h"
#include "player/Lookups.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/AnyClub.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/Says.h"
#include "tests/kit/StoppedClock.h"

namespace Quorvel {

// A player of level 41 with the local servers, on an evening.
struct ClubScene : StoppedClock, MenuScene {
  ClubScene() : StoppedClock(2900 * 7 * Day + 4 * Day + 20 * Hour) {
    // Copied before Open, so it holds the events as they were before the menu started.
    Events = Lookups::Configuration()->events;
    Open(40, 50'000);
    Wait(1);
    // emplace puts a fresh global configuration in place of an earlier one. Level indices count
    // from 0: the player's 40 is level 41, well above this 20.
    Lookups::Configuration()->core.globalConfig.emplace().clubMinLevelIndex = 20;
    const auto listen = [this](auto&... events) {
      (events.Subscribe(nullptr, "Test",
                        [this, &events](const auto&, const auto&) { Reported.emplace_back(events.Name()); }),
       ...);
    };
    AnalyticsEvents& events = Analytics();
    listen(events.ClubCreated, events.ClubJoined, events.ClubLeft, events.ClubPromoted,
           events.DonationRequested, events.DonationSent);
  }
  template <class T>
  static T* Current() {
    return dynamic_cast<T*>(PopupManager::Instance().GetCurrentPopup());
  }
  static ClubSettings& Club() { return Lookups::Club(); }
  static ClubPage& Page() { return PopupManager::Instance().GetPopup<PopupClubs>()->Page(); }
  void JoinAny() {
    JoinAnyClub();
    Wait(2);
    ASSERT_TRUE(Club().IsInClub());
  }
  // The servers' next answers have this club, as it is then.
  static void Tell(const PrivateClubProfile& club) {
    // The club is held by reference and written out at each answer, so it has to outlive them.
    // Only the body is replaced; the rest of the real answer stays.
    const auto answerWith = [&club](WebAnswer answer, const auto& reply) {
      answer.Body = LocalBackend::Answer(ToJson(club)).Write();
      reply(answer);
    };
    Network::Current().Local().Disturb("ClubsApiGetPrivateClubProfile", answerWith, 9);
  }

  // Words that nobody shall read are refused from now on, as all are.
  static void RefuseWords() {
    static_cast<WebInProcess&>(Network::Current().Web())
        .Serve("text-filter.local", [](const auto&, const auto&, const auto& reply) {
          // The refusal is in the body; the request itself succeeds with 200.
          reply({.Status = 200, .Body = R"({"result":"Invalid"})"});
        });
  }
  static testing::AssertionResult Reads(const std::string& text) {
    const PopupBase* popup = PopupManager::Instance().GetCurrentPopup();
    return popup ? Says(*popup, text) : testing::AssertionFailure() << "no popup is open";
  }

  // The component's object, active, somewhere on the screen.
  template <class T>
  SceneObject& Seen() {
    const T* found = World.FindFirst<T>();
    // Throwing lets Seen return a reference, and the failed test names the missing component.
    if (!found) throw std::logic_error(fmt::format("he sees no {}", T::StaticClass().Name));
    return found->Object();
  }
  void TapAndWait(SceneObject* object) {
    Tap(*object);
    Wait(1);
  }
  static std::string TextOf(const SceneObject& row, std::string_view label) {
    return row.Find(label)->Get<Label>()->Text();
  }

  Json Events;                        // that the game comes with
  std::vector<std::string> Reported;  // of clubs, to analytics
};

}  // namespace Quorvel
