#include "backend/privacy/CmpUtils.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"
#include "backend/DeploymentSettings.h"
#include "backend/OutsideAnswer.h"
#include "base/Log.h"
#include "core/services/PreferenceStore.h"

namespace Quorvel {
namespace {

constexpr std::string_view consentKey = "CMP_CONSENT";

// Where no consent platform exists, nothing is to be asked.
class NothingToAsk : public IConsentPlatform {
 public:
  void Initialize(std::function<void(ConsentStatus)> ready, TextCallback) override { ready({}); }
  std::vector<std::string> PublishedApps() const override { return {}; }
  void ShowFirstLayer(const ConsentBanner&, ResponseCallback response) override { response({}); }
  void ShowSecondLayer(const ConsentBanner&, ResponseCallback response) override { response({}); }
  void AcceptAll() override {}
  void DenyAll() override {}
  void ClearUserSession(std::function<void()> success, TextCallback) override { success(); }
  void GetTcfData(TextCallback answer) override { answer(""); }
  std::string ControllerId() const override { return ""; }
};

IConsentPlatform& Platform() {
  static NothingToAsk none;
  IConsentPlatform* platform = Service<IConsentPlatform>::Get();
  return platform ? *platform : none;
}

std::optional<std::string> FirstApp() {
  const std::vector<std::string> apps = Platform().PublishedApps();
  return apps.empty() ? std::nullopt : std::optional(apps.front());
}

ConsentBanner Banner() { return {.LogoUrl = DeploymentSettings::Get().CmpBannerLogoUrl}; }

void Report() {
  Platform().GetTcfData(OnceOnMainThread(std::function([](std::string tcString) {
    auto* analytics = Service<AnalyticsDataDispatcher>::Get();
    if (!analytics) return;
    auto data = std::make_shared<AnalyticsCMPData>();
    data->SetPlatform("Usercentrics");
    data->SetDeviceId(Platform().ControllerId());
    data->SetTCConsentString(tcString);
    analytics->FireCMPConsent(data);
  })));
}

}  // namespace

// The platform remembers what he said also when the game doesn't, as after a new installation.
bool CmpUtils::CmpConsent() const {
  const IPreferenceStore* store = Service<IPreferenceStore>::Get();
  const auto stored = store ? store->GetString(consentKey) : std::nullopt;
  return stored ? *stored == "1" : std::ranges::all_of(consents_, &ServiceConsent::Status);
}

bool CmpUtils::MayTellOthers() const {
  const bool isNothingToAsk = initialized_ && !shouldShowConsent_;
  if (isNothingToAsk && !isCmpRegion_) return true;
  const IPreferenceStore* store = Service<IPreferenceStore>::Get();
  return CmpConsent() && (isNothingToAsk || (store && store->HasKey(consentKey)));
}

void CmpUtils::Remember(bool isGiven) {
  if (IPreferenceStore* store = Service<IPreferenceStore>::Get()) {
    store->SetString(consentKey, isGiven ? "1" : "0");
    store->Save();
  }
}

void CmpUtils::EndWith(Event<>& outcome) {
  isAsking_ = false;
  outcome.Raise();
}

void CmpUtils::Initialize(bool showPopups) {
  isAsking_ = true;
  timeLeft_ = LongestStart;
  const std::function ready = [this, attempt = ++attempt_, showPopups](ConsentStatus status) {
    const bool isInTime = attempt == attempt_ && timeLeft_ > 0;
    if (attempt == attempt_) timeLeft_ = 0;
    // The game has gone on without a late answer, so it must not put a question over a level.
    OnReady(status, showPopups && isInTime);
  };
  const std::function failed = [this, attempt = attempt_](std::string) {
    if (attempt != attempt_ || timeLeft_ <= 0) return;
    timeLeft_ = 0;
    EndWith(OnCmpInitializeFail);
  };
  Platform().Initialize(OnceOnMainThread(ready), OnceOnMainThread(failed));
}

void CmpUtils::Step(double deltaTime) {
  if (timeLeft_ <= 0) return;
  timeLeft_ -= std::min(deltaTime, 1.0);  // while no frames run, nobody waits
  if (timeLeft_ <= 0) EndWith(OnCmpInitializeFail);
}

void CmpUtils::OnReady(const ConsentStatus& status, bool showPopups) {
  const DeploymentSettings& settings = DeploymentSettings::Get();
  initialized_ = true;
  isCmpRegion_ = FirstApp() == settings.CmpRegionAppId;
  shouldShowConsent_ = status.ShouldCollectConsent;
  if (!shouldShowConsent_) {
    consents_ = status.Consents;
    EndWith(OnCmpConsent);
  }
  OnCmpInitializeSuccess.Raise();
  if (!showPopups) return;
  if (shouldShowConsent_) {
    ShowFirstLayer();
  } else if (FirstApp() == settings.CmpSessionResetAppId) {
    Platform().ClearUserSession(
        [] {}, [](const std::string& error) { Log::Warning("Error clearing user CMP session: {}", error); });
  }
}

void CmpUtils::ShowFirstLayer() {
  if (!initialized_) return Initialize(true);
  if (!shouldShowConsent_) return EndWith(OnCmpConsent);
  Platform().ShowFirstLayer(
      Banner(), OnceOnMainThread(std::function([this](ConsentResponse response) { OnResponse(response); })));
}

void CmpUtils::ShowSecondLayer() {
  if (!initialized_) return Initialize(true);
  Platform().ShowSecondLayer(
      Banner(), OnceOnMainThread(std::function([this](ConsentResponse response) { OnResponse(response); })));
}

void CmpUtils::AnswerAll(bool isAccepted) {
  whenReady_.End();
  if (!initialized_) {
    whenReady_ = OnCmpInitializeSuccess.Subscribe([this, isAccepted] { AnswerAll(isAccepted); });
    Initialize(false);
    return;
  }
  isAccepted ? Platform().AcceptAll() : Platform().DenyAll();
  Remember(isAccepted);
  EndWith(OnCmpConsent);
}

void CmpUtils::OnResponse(const ConsentResponse& response) {
  if (response.UserInteraction != ConsentInteraction::NoInteraction) consents_ = response.Consents;
  switch (response.UserInteraction) {
    case ConsentInteraction::AcceptAll:
      Remember(true);
      break;
    case ConsentInteraction::DenyAll:
      Remember(false);
      break;
    case ConsentInteraction::Granular:
      Remember(std::ranges::all_of(consents_, &ServiceConsent::Status));
      break;
    case ConsentInteraction::NoInteraction:
      break;
  }
  Report();
  EndWith(OnCmpConsent);
}

}  // namespace Quorvel
