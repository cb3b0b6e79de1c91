#include "backend/local/LocalBackend.h"

#include "backend/AWSCognitoLambda.h"
#include "base/Base64.h"
#include "base/Clock.h"
#include "base/Files.h"
#include "core/MD5Utility.h"

namespace Quorvel {
namespace {

// "Tue, 01 Mar 2022 10:00:00 GMT"
std::string HttpDate(std::int64_t milliseconds) {
  const std::time_t seconds = milliseconds / 1000;
  std::tm parts{};
  gmtime_r(&seconds, &parts);
  char text[64];
  return {text, std::strftime(text, sizeof text, "%a, %d %b %Y %H:%M:%S GMT", &parts)};
}

// The parameters of a call, which come as {"gzip": ...}.
std::optional<Json> ReadParameters(const std::string& body) {
  const auto wrapper = Json::Parse(body);
  const auto bytes = wrapper ? Base64::Decode((*wrapper)["gzip"].Text()) : std::nullopt;
  const auto text = bytes ? AWSCognitoLambda::Unzip(*bytes) : std::nullopt;
  auto parameters = text ? Json::Parse(*text) : std::unexpected(JsonError());
  return parameters && parameters->IsObject() ? std::optional(*std::move(parameters)) : std::nullopt;
}

}  // namespace

Json LocalBackend::Answer(Json result) {
  Json answer;
  answer.Set("result", std::move(result));
  return answer;
}

Json LocalBackend::Refuse(ErrorCodes code, std::string_view type, std::string_view message, Json data) {
  Json error;
  error.Set("identifier", static_cast<int>(code));
  error.Set("errorType", type);
  error.Set("errorMessage", message);
  if (!data.IsNull()) error.Set("data", std::move(data));
  Json answer;
  answer.Set("handledError", std::move(error));
  return answer;
}

LocalBackend::LocalBackend(WebInProcess& web, std::filesystem::path file) : store_(std::move(file)) {
  web.Serve("local", [this](const auto& request, const auto& address, const auto& reply) {
    Serve(request, address, reply);
  });
}

void LocalBackend::Disturb(const std::string& function, Disturbance disturbance, int calls) {
  troubles_[function] = {std::move(disturbance), calls};
}

void LocalBackend::Serve(const WebRequest& request, const WebAddress& address,
                         const WebInProcess::Reply& reply) {
  const std::string name = address.Path.substr(1);
  WebAnswer answer = name.starts_with("DCS_Legacy/") ? GiveContent(name, request) : Call(name, request);
  answer.Headers["Date"] = HttpDate(Clock::UtcNow());
  const auto trouble = troubles_.find(name);
  if (trouble == troubles_.end() || trouble->second.Calls-- <= 0) {
    reply(std::move(answer));
  } else {
    trouble->second.Make(std::move(answer), reply);
  }
}

WebAnswer LocalBackend::GiveContent(const std::string& path, const WebRequest& request) const {
  const auto key = request.Headers.find("x-api-key");
  if (key == request.Headers.end() || key->second != ApiKey) return {.Status = 403};
  const auto bytes = Files::Read(ContentFolder / std::filesystem::path(path).filename());
  if (!bytes) return {.Status = 404};
  WebAnswer answer{.Status = 200, .Headers = {{"x-amz-meta-md5checksum", MD5Utility::GetMD5Hash(*bytes)}}};
  if (request.Method != "HEAD") answer.Body = *bytes;
  return answer;
}

WebAnswer LocalBackend::Call(const std::string& name, const WebRequest& request) {
  const auto identity = request.Headers.find("cognito-identity-id");
  const auto key = request.Headers.find("x-api-key");
  if (identity == request.Headers.end() || key == request.Headers.end() || key->second != ApiKey)
    return {.Status = 403};
  const auto function = functions_.find(name);
  if (function == functions_.end()) return {.Status = 404};
  const auto parameters = ReadParameters(request.Body);
  if (!parameters) return {.Status = 400};

  Json& players = store_.Content.Find("players") ? *store_.Content.Find("players")
                                                 : store_.Content.Set("players", Json::MakeObject());
  Json* data = players.Find(identity->second);
  if (!data) data = &players.Set(identity->second, Json::MakeObject());
  const Json before = *data;
  Json answer = function->second(*parameters, {identity->second, *data});
  if (*data != before) store_.Save();

  wraps_ = !wraps_;  // the game must take both forms
  if (wraps_) {
    const std::string packed = Base64::Encode(AWSCognitoLambda::Zip(answer.Write()));
    answer = Json::MakeObject();
    answer.Set("gzip", packed);
  }
  return {.Status = 200, .Body = answer.Write()};
}

}  // namespace Quorvel
