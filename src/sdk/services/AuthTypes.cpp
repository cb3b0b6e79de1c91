#include "sdk/services/AuthTypes.h"

#include <algorithm>
#include <stdexcept>

#include "base/Base64.h"
#include "base/Text.h"

namespace Kelvora {
namespace {

using Quorvel::Json;
using Quorvel::JsonMember;

// {"googlePlay"} is "GooglePlay". The device's identity has no provider.
std::string ProviderOf(const AuthPath& path) {
  if (path.empty() || path.front().empty() || path.front() == "ruvex") return "";
  if (path.front() == "playfab") return "PlayFab";
  std::string name = path.front();
  name.front() = static_cast<char>(std::toupper(static_cast<unsigned char>(name.front())));
  return name;
}

AuthCredentials Make(const AuthPath& path, std::initializer_list<std::pair<const char*, Json>> values) {
  Json body = Json::MakeObject();
  for (const auto& [key, value] : values) body.Set(key, value);
  return {path, ProviderOf(path), std::move(body), {}};
}

}  // namespace

Json AuthCredentials::ToJson() const {
  Json json = Body;
  if (Force) json.Set("force", *Force);
  return json;
}

AuthCredentials GuestCredentials() {
  return Make({"guest"}, {{"deviceId", nullptr}, {"credential", nullptr}});
}
AuthCredentials RuvexCredentials() {
  return Make({"ruvex"}, {{"deviceId", nullptr}, {"credential", nullptr}});
}
AuthCredentials FacebookClassicCredentials(const std::string& accessToken, const std::string& facebookId) {
  return Make({"facebook", "classic"}, {{"accessToken", accessToken}, {"facebookId", facebookId}});
}
AuthCredentials FacebookLimitedLoginCredentials(const std::string& accessToken,
                                                const std::string& facebookId) {
  return Make({"facebook", "limited"}, {{"accessToken", accessToken}, {"facebookId", facebookId}});
}
AuthCredentials GooglePlayCredentials(const std::string& authCode) {
  return Make({"googlePlay"}, {{"authCode", authCode}});
}
AuthCredentials AppleCredentials(const std::string& identityToken) {
  return Make({"apple"}, {{"identityToken", identityToken}});
}
AuthCredentials CognitoCredentials(const std::string& identityToken) {
  return Make({"cognito"}, {{"identityToken", identityToken}});
}
AuthCredentials PlayFabCredentials(const std::string& titleId, const std::string& entityToken) {
  return Make({"playfab"}, {{"titleId", titleId}, {"entityToken", entityToken}});
}
AuthCredentials GoogleSignInCredentials(const std::string& idToken) {
  return Make({"googleSignIn"}, {{"idToken", idToken}});
}

std::string AuthIdentity::IdentityProvider() const { return ProviderOf(Path); }

std::string PathOf(AccountType type) {
  constexpr std::array paths{"guest",   "facebook", "apple",       "googlePlay",
                             "cognito", "playfab",  "googleSignIn"};
  const auto index = static_cast<std::size_t>(type);
  if (index >= paths.size()) throw std::invalid_argument("There is no such account type.");
  return paths[index];
}

std::string IdIn(const Json& json) { return json.IsNumber() ? json.Write() : json.Text(); }
PlayerInfo::Ids IdsIn(const Json& json) {
  if (!json.IsList()) return std::nullopt;
  std::vector<std::string> ids;
  for (const Json& id : json.Items()) ids.push_back(IdIn(id));
  return ids;
}

// HEADER.PAYLOAD.SIGNATURE, each as Base64 with "-" and "_" and without "=" at the end.
JwtPayload::JwtPayload(std::string token) : token_(std::move(token)) {
  const std::size_t first = token_.find('.'), second = token_.find('.', first + 1);
  if (first == std::string::npos || second == std::string::npos ||
      token_.find('.', second + 1) != std::string::npos)
    throw std::invalid_argument("This is no token.");
  std::string payload = token_.substr(first + 1, second - first - 1);
  std::ranges::replace(payload, '-', '+');
  std::ranges::replace(payload, '_', '/');
  payload.append((4 - payload.size() % 4) % 4, '=');
  const auto text = Quorvel::Base64::Decode(payload);
  auto claims = Json::Parse(text.value_or(""));
  if (!claims || !claims->IsObject()) throw std::invalid_argument("The token cannot be read.");
  claims_ = *std::move(claims);
}

std::int64_t JwtPayload::Expiration() const {
  constexpr std::int64_t year9999 = 253'402'300'799;
  const Json& end = Claim("exp");
  const std::int64_t seconds = Quorvel::ToNumber<std::int64_t>(end.Text()).value_or(end.Int());
  return std::clamp<std::int64_t>(seconds, 0, year9999) * 1'000;
}

PlayerInfo JwtPayload::Player(bool isAuthenticated) const {
  const auto ids = [this](std::string_view key) { return IdsIn(Claim(key)); };
  return {.Authenticated = isAuthenticated,
          .PlayerId = IdIn(Claim("sub")),
          .GuestIds = ids("guestIds"),
          .FacebookIds = ids("fbIds"),
          .AppleIds = ids("appleIds"),
          .GooglePlayIds = ids("googlePlayIds"),
          .CognitoIds = ids("cognitoIds"),
          .PlayFabIds = ids("playFabIds"),
          .GoogleSignInIds = ids("googleSignInIds"),
          .Ruvexs = ids("ruvexs")};
}

}  // namespace Kelvora
