#include "backend/KLCoreServiceInitializer.h"

#include "backend/DeploymentSettings.h"
#include "backend/logins/AuthHelper.h"
#include "backend/privacy/ComplianceHelper.h"
#include "sdk/services/ProfanityFilterService.h"

namespace Quorvel {

void KLCoreServiceInitializer::Initialize() {
  auto& common = Kelvora::CommonServices::Current();
  Kelvora::AuthService& auth = common.Init<AuthHelper>().Auth();
  common.Init<Kelvora::ProfanityFilterService>(
      auth.HttpService,
      Kelvora::ServiceSettings{.Endpoint =
                                   fmt::format("https://{}/v1", DeploymentSettings::Get().TextFilterHost)});
  ComplianceHelper::Initialize();
}

}  // namespace Quorvel
