#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/services/Service.h"

namespace Quorvel {

struct ServiceConsent {
  std::string Service;
  bool Status = false;
};

struct ConsentStatus {
  bool ShouldCollectConsent = false;
  std::vector<ServiceConsent> Consents;
};

enum class ConsentInteraction { AcceptAll, DenyAll, Granular, NoInteraction };
struct ConsentResponse {
  ConsentInteraction UserInteraction = ConsentInteraction::NoInteraction;
  std::vector<ServiceConsent> Consents;
};

// The banner stands in the middle of the screen, below the game's logo.
struct ConsentBanner {
  std::string LogoUrl;
  bool SecondLayerHasCloseButton = false;  // the details are left with an answer
};

// What the game needs of the outside service that asks players for their consent and knows where that is
// needed. An implementation provides itself as Service<IConsentPlatform>; without one nothing is to be asked.
class IConsentPlatform {
 public:
  using ResponseCallback = std::function<void(ConsentResponse)>;
  using TextCallback = std::function<void(std::string)>;
  virtual ~IConsentPlatform() = default;
  virtual void Initialize(std::function<void(ConsentStatus)> ready, TextCallback failed) = 0;
  virtual std::vector<std::string> PublishedApps() const = 0;  // their identifiers
  virtual void ShowFirstLayer(const ConsentBanner& banner, ResponseCallback response) = 0;
  virtual void ShowSecondLayer(const ConsentBanner& banner, ResponseCallback response) = 0;
  virtual void AcceptAll() = 0;
  virtual void DenyAll() = 0;
  virtual void ClearUserSession(std::function<void()> success, TextCallback failed) = 0;
  virtual void GetTcfData(TextCallback answer) = 0;  // the consent as one text that advertisers read
  virtual std::string ControllerId() const = 0;
};

}  // namespace Quorvel
