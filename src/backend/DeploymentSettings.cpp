#include "backend/DeploymentSettings.h"

#include "backend/CredentialsObject.h"
#include "base/Records.h"

namespace Quorvel {

RECORD(DeploymentSettings, AppleRevocationHost, PackageIdentifier, StorePage, PrivacyPage, TermsPage,
       DataProtectionPage, GoogleWebClientId, AuthHost, TextFilterHost, CcpaHost, AuthSharedSecret,
       CmpRegionAppId, CmpSessionResetAppId, CmpBannerLogoUrl)

const DeploymentSettings& DeploymentSettings::Get() {
  static const auto settings = FromJson<DeploymentSettings>(LoadServerDocument("deployment"));
  return settings;
}

}  // namespace Quorvel
