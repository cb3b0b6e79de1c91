#pragma once

#include "engine/scene/Component.h"

namespace Kelvora {
class CcpaService;
class ComplianceService;
}  // namespace Kelvora

namespace Quorvel {

// Whether what is known about the player may be shared, as he said on any of his devices. The service could
// ask him for his age, too; this game doesn't, as nothing in it depends on that.
class ComplianceHelper : public Component {
  COMPONENT_BODY(ComplianceHelper)
 public:
  static void Initialize();                      // after the login to the maker's services
  static Kelvora::ComplianceService* Service();  // none before
  static bool DataSharingEnabled();              // not before the servers have said so

 protected:
  void OnStart() override;
};

// Whether ads may be chosen for him, where a law lets players refuse that.
class CcpaHelper : public Component {
  COMPONENT_BODY(CcpaHelper)
 public:
  static Kelvora::CcpaService* Service();  // none before the start
  static bool ShowPersonalizedAds();       // nor this

 protected:
  void OnStart() override;
};

// He can refuse ads that are chosen for him at both services, to the consent platform, and with the switch in
// the settings. One no is enough.
bool AllowsChosenAds();
bool MayLearnOfChoices();  // from one of the services, which has yet to answer

}  // namespace Quorvel
