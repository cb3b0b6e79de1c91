#include "backend/logins/AuthHelper.h"

#include "backend/CloudFrontRequest.h"
#include "backend/DeploymentSettings.h"
#include "base/Clock.h"
#include "sdk/services/RuvexService.h"

namespace Quorvel {
namespace {

Kelvora::AuthSettings SettingsOf(const Kelvora::CommonServices& common) {
  const DeploymentSettings& deployment = DeploymentSettings::Get();
  auto settings = Kelvora::AuthSettings::Create(common.Facts, deployment.AuthSharedSecret);
  settings.Service.Endpoint = CloudFrontRequest::AddressOf(deployment.AuthHost, "v1");
  settings.HttpServiceQueue = true;
  settings.Timeout = 3'000;
  settings.MaxAttempts = 2;
  settings.RetryDelay = 1'000;
  settings.DeviceIdentity = [] { return Kelvora::RuvexService::Service().GetIdentifier(); };
  return settings;
}

}  // namespace

AuthHelper::AuthHelper(Kelvora::CommonServices& common)
    : common_(common), auth_(common.Init<Kelvora::AuthService>(SettingsOf(common))) {
  for (Event<>* lost : {&auth_.OnUnauthenticated, &auth_.OnResumeOnline, &auth_.OnRefreshExpired})
    subscriptions_.push_back(lost->Subscribe([this] { Authenticate(); }));
  subscriptions_.push_back(
      auth_.OnUnlinked.Subscribe([this](const Kelvora::PlayerInfo&) { Authenticate(); }));
  LoginAsGuest();
}

// A server may take logins and refuse what follows, again and again: each one waits longer than the last.
// Somebody who comes back after a while is logged in at once again.
void AuthHelper::Authenticate() {
  constexpr std::int64_t oneTrouble = 600'000;
  if (isForgotten_ || loginInProgress_ || std::exchange(isWaiting_, true)) return;
  const std::int64_t now = Clock::UtcNow();
  if (now - std::exchange(lastLoss_, now) > oneTrouble) pause_.Reset();
  common_.Main.PostAfter(pause_.NextBackOff(), [this] {
    isWaiting_ = false;
    LoginAsGuest();
  });
}

void AuthHelper::LoginAsGuest() {
  if (isForgotten_ || std::exchange(loginInProgress_, true)) return;
  const auto login = auth_.Login(Kelvora::GuestCredentials());
  login.Finally([this, login] {
    static const Kelvora::Logger log("AuthHelper");
    loginInProgress_ = false;
    if (const Kelvora::Error& error = login.Exception();
        error && !isForgotten_ && !Kelvora::IsCancelled(error))
      log.Error("Login failed for guest: {}", Kelvora::MessageOf(error));
  });
}

void AuthHelper::ForgetPlayer() {
  using Kelvora::CommonServices;
  auto* self = CommonServices::HasCurrent() ? CommonServices::Current().Find<AuthHelper>() : nullptr;
  if (!self) return;
  self->isForgotten_ = true;
  Kelvora::DeleteGuestId(Kelvora::AuthFolder(self->common_.Settings));
  self->auth_.Logout();
}

}  // namespace Quorvel
