#include "backend/AWSCognitoLambda.h"
#include "backend/JsonCredentials.h"
#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "engine/Engine.h"
#include "tests/fuzz/Fuzz.h"

using namespace Quorvel;
using namespace Quorvel::Fuzz;

FUZZ(answer, IsJson::Yes) {
  static Engine world{{.Assets = GAME_ASSETS_FOLDER}};
  static AWSCognitoLambda& client = world.CreateObject("client").Add<AWSCognitoLambda>();
  client.HasFinishedGetConfiguration = true;
  Network::Current().Local().Disturb("SyncUser", [text](WebAnswer answer, const auto& reply) {
    answer.Body = text;
    reply(answer);
  });
  int answers = 0;
  client.SyncUserAsync({}, false, false,
                       {.OnResult = [&](const SyncProgressResult&) { ++answers; },
                        .OnError = [&](const Json&) { ++answers; },
                        .OnException = [&](const CloudFrontException&) { ++answers; }});
  for (int i = 0; i < 3; ++i) world.Step(0.1);
  Check(answers == 1, "the caller got no answer, or several");
}

FUZZ(serverDocuments, IsJson::Yes) {
  const auto document = Json::Parse(text);
  if (!document) return;
  JsonCredentials::CreateFromJson(*document).Deployment();
  Lambdas::CreateFromJson(*document)["SyncUser"];
}

FUZZ(webAddress, IsJson::No) {
  const auto address = WebAddress::Parse(std::string(text));
  Check(!address || !address->Host.empty(), "an address without a host");
  ParseHttpDate(std::string(text));
}
