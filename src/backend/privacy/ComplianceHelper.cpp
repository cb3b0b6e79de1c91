#include "backend/privacy/ComplianceHelper.h"

#include "backend/CloudFrontRequest.h"
#include "backend/CredentialsObject.h"
#include "backend/DeploymentSettings.h"
#include "backend/logins/FBHandler.h"
#include "backend/privacy/CmpUtils.h"
#include "base/Files.h"
#include "base/Text.h"
#include "framework/DataFramework.h"
#include "meta/ads/IAdProvider.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "sdk/services/AuthService.h"
#include "sdk/services/CcpaService.h"
#include "sdk/services/ComplianceService.h"
#include "sdk/services/RuvexService.h"

namespace Quorvel {

COMPONENT(ComplianceHelper, Component)
COMPONENT(CcpaHelper, Component)

namespace {

template <class S>
S* Find() {
  return Kelvora::CommonServices::HasCurrent() ? Kelvora::CommonServices::Current().Find<S>() : nullptr;
}

// They were chosen for the player by what he doesn't want to be known.
void DestroyLoadedAds() {
  IAdProvider* ads = Service<IAdProvider>::Get();
  if (!ads || !ads->Initialized()) return;
  ads->Interstitial().DestroyLoadedAds();
  ads->Rewarded().DestroyLoadedAds();
}

}  // namespace

void ComplianceHelper::Initialize() {
  auto& common = Kelvora::CommonServices::Current();
  auto& service = common.Init<Kelvora::ComplianceService>(
      Kelvora::ComplianceSettings{.AgeMap = LoadServerDocument("age-map"),
                                  .Permissions = LoadServerDocument("permissions"),
                                  .DeviceIdentity = Kelvora::RuvexService::Service().GetIdentifier(),
                                  .PersistentFolder = common.Facts.DataFolder});
  common.Service<Kelvora::AuthService>().OnAuthenticated.SubscribeForever(
      [&service](const Kelvora::PlayerInfo& player) {
        static const Kelvora::Logger log("ComplianceHelper");
        service.SetIdentifier("PlayerId", player.PlayerId);
        static_cast<void>(service.RefreshComplianceStatus().Catch([](const Kelvora::Error& error) {
          if (!Kelvora::IsCancelled(error))
            log.Error("RefreshComplianceStatus failed: {}", Kelvora::MessageOf(error));
        }));
      });
}

Kelvora::ComplianceService* ComplianceHelper::Service() { return Find<Kelvora::ComplianceService>(); }

bool ComplianceHelper::DataSharingEnabled() {
  Kelvora::ComplianceService* service = Service();
  if (!service) return false;
  const auto* status = service->State().ComplianceStatus.Find(Kelvora::ComplianceOption::DataSharing);
  return status && *status == Kelvora::PermissionValue::Permitted;
}

void ComplianceHelper::OnStart() {
  if (!DataSharingEnabled()) DestroyLoadedAds();
}

void CcpaHelper::OnStart() {
  const DataFramework& game = *DataFramework::Instance();
  std::vector<std::string> ids{Kelvora::RuvexManager::GetRUVEX(), game.FBHandler().LoginId(),
                               game.GameConfig().GameConfiguration()->myLinkedCognitoId};
  std::erase_if(ids, IsBlank);
  Kelvora::CommonServices::Current().Init<Kelvora::CcpaService>(Kelvora::CcpaSettings{
      .EndpointUri = CloudFrontRequest::AddressOf(DeploymentSettings::Get().CcpaHost, "v1/honeypot"),
      .DeviceIdentity = Kelvora::RuvexService::Service().GetIdentifier(),
      .Ids = std::move(ids)});
  if (!ShowPersonalizedAds()) DestroyLoadedAds();
}

Kelvora::CcpaService* CcpaHelper::Service() { return Find<Kelvora::CcpaService>(); }

bool CcpaHelper::ShowPersonalizedAds() {
  Kelvora::CcpaService* service = Service();
  return service && service->ShowAds();
}

bool MayLearnOfChoices() {
  Kelvora::ComplianceService* sharing = ComplianceHelper::Service();
  const Kelvora::CcpaService* ads = CcpaHelper::Service();
  return (ads && ads->IsAsking()) ||
         (sharing && (sharing->IsRefreshing() || sharing->State().ComplianceStatus.empty()));
}

bool AllowsChosenAds() {
  return CmpUtils::Instance().MayTellOthers() && ComplianceHelper::DataSharingEnabled() &&
         CcpaHelper::ShowPersonalizedAds() && Lookups::HasPlayer() && Lookups::Progress().CCPAOptted.Value();
}

}  // namespace Quorvel
