#pragma once

#include <gtest/gtest.h>

#include "backend/AWSCognitoLambda.h"
#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "base/Base64.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"

namespace Quorvel {

// What the servers have answered, unpacked.
inline std::string& ConfigurationIn(WebAnswer& answer) {
  if (const auto json = Json::Parse(answer.Body); json && json->Find("gzip"))
    answer.Body = *AWSCognitoLambda::Unzip(*Base64::Decode((*json)["gzip"].Text()));
  return answer.Body;
}

// Changes what the servers answer when they are asked for the configuration the next times.
inline void ChangeConfiguration(std::function<void(std::string& answer)> change, int times = 1) {
  const auto disturb = [change = std::move(change)](WebAnswer answer, const auto& reply) {
    change(ConfigurationIn(answer));
    reply(answer);
  };
  Network::Current().Local().Disturb("GetConfiguration", disturb, times);
}

// Asks for it, and gets one with another text in place of this.
inline void LetConfigurationCome(const std::string& text, const std::string& other) {
  ChangeConfiguration([=](std::string& answer) { answer.replace(answer.find(text), text.size(), other); });
  Lookups::Config().ConfigLoader().TryToGetConfiguration();
}

// The only experiment that the player is in, with what is another way for him.
//
//   BeginExperiment(R"("stockCut": 3, "minStockLeft": 1)");
inline void BeginExperiment(std::string_view delta) {
  ASSERT_TRUE(Lookups::Config().ExperimentConfiguration().LoadFromJson(std::string_view(fmt::format(
      R"({{"experiments": [{{"experimentName": "a", "configurationDelta": {{ {} }}}}]}})", delta))));
}

}  // namespace Quorvel
