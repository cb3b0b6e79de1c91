#include "backend/KLCoreServiceInitializer.h"

#include "backend/CloudFrontRequest.h"
#include "backend/DeploymentSettings.h"
#include "backend/logins/AuthHelper.h"
#include "backend/privacy/ComplianceHelper.h"
#include "base/Log.h"
#include "sdk/services/ProfanityFilterService.h"

namespace Quorvel {

// A damaged setting costs only the service that it is for.
void KLCoreServiceInitializer::Initialize() {
  Guarded("start of the logins", [] {
    auto& common = Kelvora::CommonServices::Current();
    Kelvora::AuthService& auth = common.Init<AuthHelper>().Auth();
    common.Init<Kelvora::ProfanityFilterService>(
        auth.HttpService, Kelvora::ServiceSettings{.Endpoint = CloudFrontRequest::AddressOf(
                                                       DeploymentSettings::Get().TextFilterHost, "v1")});
  });
  Guarded("start of the compliance service", ComplianceHelper::Initialize);
}

}  // namespace Quorvel
