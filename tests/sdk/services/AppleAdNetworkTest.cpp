#include "sdk/services/AppleAdNetworkService.h"
#include "tests/sdk/services/LocalServices.h"

using namespace Kelvora;

using Attribution = LocalServices;

TEST_F(Attribution, SettingsTakeTheDaysOfThePrefsAndKeepTheirFirstEndpoint) {
  Facts.ReadSettings = [](const std::string& key) {
    return key == "AppleAdNetwork" ? R"({"EarlyLockWindow2":1})" : "{}";
  };
  auto settings = AppleAdNetworkSettings::Create(Facts, "garden");
  settings.ServiceEndpoint(Settings);
  Settings.RuntimeEnvironment = RuntimeEnvironment::Production;
  EXPECT_EQ(AppleAdNetworkSettings().ServiceEndpoint(Settings), "https://conversion-value-G-prd.local/v1");
  settings.ServiceEndpoint(Settings);
  EXPECT_EQ(Quorvel::ToJson(settings).Write(),
            R"({"endpoint":"https://conversion-value-G-stg.local/v1","conversionValuePollFrequency":60000,)"
            R"("conversionValuePollDuration":86400000,"rtsGameName":"garden","disableAutoAttribution":false,)"
            R"("disableConversionValuePolling":false,"useSkanV4":false,"earlyLockWindow1":172800000,)"
            R"("earlyLockWindow2":86400000,"earlyLockWindow3":3024000000,"disableAgeGate":false})");
}
