#pragma once

#include <cstdint>
#include <string>

#include "base/Json.h"
#include "base/OrderedMap.h"

namespace Quorvel {

// Development and private stages are the same: only Production is told apart.
enum class DeploymentStage { Private = 0, Develop = 0, Production = 2 };

struct AdjustAppSecret {
  std::int64_t secretId = 0, info1 = 0, info2 = 0, info3 = 0, info4 = 0;
};
struct AdjustPlatform {
  std::string applicationCd;
  AdjustAppSecret appSecret;
};
struct AdjustPlatforms {
  AdjustPlatform ios, android;
};
// Of the attribution service.
struct AdjustCredentials {
  std::string appToken;
  AdjustPlatforms platforms;
  OrderedMap<std::string, std::string> eventTokens;
};

// Where the servers are, and by which keys they know this game. Whoever operates them supplies the values.
struct JsonCredentials {
  std::string EngineProjectId, EngineIOSGameId, EngineAndroidGameId;
  std::string FacebookAppId, FacebookClientToken;
  AdjustCredentials AdjustDefault, AdjustAmazon;
  std::string PricingServiceAppKey;
  std::string AdmobUseTestAds;
  std::string DeploymentStage;   // the name of a stage in any letter case
  std::string CloudfrontApiUrl;  // the host of the server functions and of downloads; "local": in the program
  std::string ApiGatewayApiKey;

  ::Quorvel::DeploymentStage Deployment() const;

  // From {"Credentials": [{"CredentialKey", "CredentialValue"}]}, keys in any letter case. An assertion names
  // what is missing.
  static JsonCredentials CreateFromJson(const Json& data);
};

}  // namespace Quorvel
