#include "backend/DeploymentSettings.h"

#include "backend/AWSCognitoLambda.h"
#include "backend/CredentialsObject.h"
#include "base/Records.h"

namespace Quorvel {

RECORD(DeploymentSettings, AppleRevocationHost, PackageIdentifier, StorePage, AmazonStorePage, PrivacyPage,
       TermsPage, DataProtectionPage, GoogleWebClientId, AuthHost, TextFilterHost, CcpaHost, AuthSharedSecret,
       CmpRegionAppId, CmpSessionResetAppId, CmpBannerLogoUrl, BaseDynamicLinkUrl, EarlierDynamicLinkUrls,
       ContentAddress)

const std::string& DeploymentSettings::StoreLink() const {
  return AWSCognitoLambda::GetStoreType() == StoreTypes::AmazonAppStore ? AmazonStorePage : StorePage;
}

const DeploymentSettings& DeploymentSettings::Get() {
  static const auto settings = FromJson<DeploymentSettings>(LoadServerDocument("deployment"));
  return settings;
}

}  // namespace Quorvel
