#include "backend/logins/AccountLogin.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"
#include "core/services/PreferenceStore.h"
#include "engine/Engine.h"
#include "engine/platform/Device.h"
#include "player/UserDataBehaviour.h"

namespace Quorvel {

COMPONENT(AccountLogin, Component)

namespace {

std::shared_ptr<AnalyticsLoginData> RecordOf(const AccountLogin& login, bool autoLogin) {
  auto data = std::make_shared<AnalyticsLoginData>();
  data->SetThirdPartyLoginType(std::string(NameOf(login.LoginType())));
  data->SetAutoLogin(autoLogin);
  return data;
}

}  // namespace

void AccountLogin::OnStart() {
  UserDataBehaviour* userData = UserData();
  if (!userData) return;
  refusals_ = userData->SocialAccountErrorOccured.Subscribe([this](const SocialAccountErrorEventArgs& error) {
    if (error.ThirdPartyLoginType == LoginType() && error.ErrorType == "account Error") OnAccountRefused();
  });
}

void AccountLogin::RaiseLoggedInChanged(bool isLoggedIn, When when) {
  const bool onInit = when == When::OnInit;
  LoggedInChanged.Raise(isLoggedIn, onInit);
  LoginChanged.Raise(onInit);
}

UserDataBehaviour* AccountLogin::UserData() const { return GetEngine().FindFirst<UserDataBehaviour>(true); }

bool AccountLogin::HasNetwork() const { return GetEngine().System<Device>().Reach() != Reachability::None; }

void AccountLogin::Erase(std::string_view key) {
  IPreferenceStore* store = Service<IPreferenceStore>::Get();
  if (!store) return;
  store->DeleteKey(key);
  store->Save();
}

void AccountLogin::FireAttempting() const {
  if (auto* analytics = Service<AnalyticsDataDispatcher>::Get())
    analytics->FireThirdPartyLoginAttempting(RecordOf(*this, false));
}

void AccountLogin::FireSucceeded(const std::string& loginId, bool autoLogin) const {
  auto* analytics = Service<AnalyticsDataDispatcher>::Get();
  if (!analytics) return;
  const auto data = RecordOf(*this, autoLogin);
  data->SetThirdPartyLoginId(loginId);
  analytics->FireThirdPartyLoginSucceeded(data);
}

void AccountLogin::FireFailed(const std::string& errorCode) const {
  auto* analytics = Service<AnalyticsDataDispatcher>::Get();
  if (!analytics) return;
  const auto data = RecordOf(*this, false);
  data->SetErrorCode(errorCode);
  analytics->FireThirdPartyLoginFailed(data);
}

void AccountLogin::FireCancelled() const {
  if (auto* analytics = Service<AnalyticsDataDispatcher>::Get())
    analytics->FireThirdPartyLoginCancelled(RecordOf(*this, false));
}

}  // namespace Quorvel
