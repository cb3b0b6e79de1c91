#pragma once

#include <thread>

#include "backend/privacy/ConsentPlatform.h"

namespace Quorvel {

// As services outside may answer.
inline void OnItsThreadTwice(const std::function<void()>& answer) {
  std::thread([&] {
    answer();
    answer();
  }).join();
}

// A consent platform that asks once and remembers the answer, as they do, also beyond the end of a game.
struct ScriptedConsent : IConsentPlatform {
  enum Manner { Answers, Fails, KeepsSilent };

  void Initialize(std::function<void(ConsentStatus)> ready, TextCallback failed) override {
    if (How == KeepsSilent) return;
    OnItsThreadTwice([&] {
      if (How == Fails) return failed("no network");
      Said ? ready({false, {{"ads", *Said}}}) : ready({.ShouldCollectConsent = true});
    });
  }
  std::vector<std::string> PublishedApps() const override {
    return {IsInRegion ? "consent-region" : "elsewhere"};
  }
  void ShowFirstLayer(const ConsentBanner&, ResponseCallback response) override {
    Asked = std::move(response);
    if (Agrees) Say(*Agrees);
  }
  void Say(bool isYes) {
    Said = isYes;
    const auto interaction = isYes ? ConsentInteraction::AcceptAll : ConsentInteraction::DenyAll;
    OnItsThreadTwice([&] { Asked({interaction, {{"ads", isYes}}}); });
  }
  void ShowSecondLayer(const ConsentBanner&, ResponseCallback) override {}
  void AcceptAll() override {}
  void DenyAll() override {}
  void ClearUserSession(std::function<void()>, TextCallback) override {}
  void GetTcfData(TextCallback answer) override { answer("tc"); }
  std::string ControllerId() const override { return "controller"; }

  std::optional<bool> Agrees = true;  // at once; none: he thinks about it
  bool IsInRegion = true;
  Manner How = Answers;
  std::optional<bool> Said;
  ResponseCallback Asked;
  Service<IConsentPlatform> Provided{*this};
};

}  // namespace Quorvel
