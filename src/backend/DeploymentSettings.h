#pragma once

#include <string>
#include <vector>

namespace Quorvel {

// The names and addresses of outside services that belong to whoever publishes the game. As shipped they end
// at the local backend.
struct DeploymentSettings {
  std::string AppleRevocationHost;         // of the service that takes back a sign-in
  std::string PackageIdentifier;           // of the game, as the stores know it
  std::string StorePage, AmazonStorePage;  // where players get the newest version, and rate it
  std::string PrivacyPage, TermsPage, DataProtectionPage;
  std::string GoogleWebClientId;
  std::string AuthHost, TextFilterHost, CcpaHost;  // of the maker's services for accounts
  std::string AuthSharedSecret;                    // 64 bytes as Base64; signs what devices say of themselves
  std::string CmpRegionAppId;  // of the consent platform's application for regions where consent is needed
  std::string CmpSessionResetAppId;  // of the one that begins anew when no consent is needed
  std::string CmpBannerLogoUrl;
  // Each link by which players invite others begins with the first. Those that were sent with earlier
  // addresses are still read.
  std::string BaseDynamicLinkUrl = "https://dusk-garden.example/";
  std::vector<std::string> EarlierDynamicLinkUrls = {BaseDynamicLinkUrl};
  std::string ContentAddress;  // of what tools/content makes; "" shows only what ships

  const std::string& StoreLink() const;  // the page in the store that this program is built for

  // The document "deployment" about the servers, read once.
  static const DeploymentSettings& Get();
};

}  // namespace Quorvel
