#pragma once

#include "backend/privacy/ConsentPlatform.h"
#include "base/Event.h"
#include "engine/Engine.h"

namespace Quorvel {

// Whether the player agrees that others learn about him: asked where the law wants it, remembered, and told
// to those who show ads. Ads wait for OnCmpConsent or OnCmpInitializeFail, one of which comes after
// Initialize.
class CmpUtils final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Input;
  static constexpr double LongestStart = 10;  // seconds; no answer by then counts as a failure
  explicit CmpUtils(Engine&) {}
  static CmpUtils& Instance() { return Engine::Current().System<CmpUtils>(); }

  Event<> OnCmpInitializeSuccess;
  Event<> OnCmpInitializeFail;
  Event<> OnCmpConsent;  // no consent was needed, or the player has answered

  void Announce() { isAsking_ = true; }  // Initialize comes later; whoever waits for consent begins now
  void Initialize(bool showPopups);
  void ShowFirstLayer();   // the question, if it is still open
  void ShowSecondLayer();  // all details, from the settings
  void AcceptAll() { AnswerAll(true); }
  void DenyAll() { AnswerAll(false); }

  bool CmpConsent() const;  // given, unless the player refused
  static void Remember(bool isGiven);
  // What others hear: yes only when he has said so, or when the platform says that nobody need ask him. While
  // it is silent, his last answer counts.
  bool MayTellOthers() const;
  bool IsCmpRegion() const { return isCmpRegion_; }
  bool ShouldShowConsent() const { return shouldShowConsent_; }
  bool Initialized() const { return initialized_; }
  bool IsAsking() const { return isAsking_; }  // from Announce or Initialize to one of the two events
  bool IsOpen() const { return isAsking_ && shouldShowConsent_; }  // he is reading the question

  void Step(double deltaTime) override;

 private:
  void OnReady(const ConsentStatus& status, bool showPopups);
  void OnResponse(const ConsentResponse& response);
  void AnswerAll(bool isAccepted);
  void EndWith(Event<>& outcome);

  std::vector<ServiceConsent> consents_;
  bool isCmpRegion_ = false, shouldShowConsent_ = false, initialized_ = false, isAsking_ = false;
  int attempt_ = 0;
  double timeLeft_ = 0;  // for the answer to the latest attempt
  Subscription whenReady_;
};

}  // namespace Quorvel
