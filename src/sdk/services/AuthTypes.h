#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"

// What callers hand to the auth service, and what they get back.
namespace Kelvora {

using AuthPath = std::vector<std::string>;  // {"facebook", "classic"}

// How a player proves who he is to a provider of accounts. Holds secrets: never write it to a log.
struct AuthCredentials {
  AuthPath Path;
  std::string IdentityProvider;  // for analytics; "" when there is none
  Quorvel::Json Body;
  std::optional<bool> Force;

  Quorvel::Json ToJson() const;
};
AuthCredentials GuestCredentials();  // of this device; the service signs them itself
AuthCredentials RuvexCredentials();
AuthCredentials FacebookClassicCredentials(const std::string& accessToken, const std::string& facebookId);
AuthCredentials FacebookLimitedLoginCredentials(const std::string& accessToken,
                                                const std::string& facebookId);
AuthCredentials GooglePlayCredentials(const std::string& authCode);
AuthCredentials AppleCredentials(const std::string& identityToken);
AuthCredentials CognitoCredentials(const std::string& identityToken);
AuthCredentials PlayFabCredentials(const std::string& titleId, const std::string& entityToken);
AuthCredentials GoogleSignInCredentials(const std::string& idToken);

// An account that is taken from a player without its credentials.
struct AuthIdentity {
  AuthPath Path;  // that of the credentials
  std::string AccountId;

  std::string IdentityProvider() const;  // as that of the credentials
};

enum class AccountType { Guest, Facebook, Apple, GooglePlay, Cognito, PlayFab, GoogleSignIn };
std::string PathOf(AccountType type);

struct PlayerInfo {
  using Ids = std::optional<std::vector<std::string>>;
  bool Authenticated = false;  // else he is remembered from an earlier run
  std::string PlayerId;
  Ids GuestIds, FacebookIds, AppleIds, GooglePlayIds, CognitoIds, PlayFabIds, GoogleSignInIds, Ruvexs;
};
// What an answer or a token says. Some servers write ids as numbers.
std::string IdIn(const Quorvel::Json& json);
PlayerInfo::Ids IdsIn(const Quorvel::Json& json);

enum class LoginResultStatus { Success, InvalidCredentials };
struct LoginResult {
  LoginResultStatus Status{};
  std::optional<PlayerInfo> Player;
};
enum class LinkResultStatus { Success, AccountLinkedToAnotherPlayer, InvalidCredentials };
struct LinkResult {
  LinkResultStatus Status{};
  std::optional<std::string> ConflictingPlayerId;
  std::optional<PlayerInfo> Player;
};
enum class UnlinkResultStatus { Success, InvalidCredentials, LastAccount };
struct UnlinkResult {
  UnlinkResultStatus Status{};
  std::optional<PlayerInfo> Player;
};

// Hears how logins, links and unlinks have ended; not of refused logins, nor of calls that fail. The player
// is empty when none is known. Credentials come as their provider's name, unless a reporter wants more.
class IAnalyticsReporter {
 public:
  using Text = const std::string&;
  virtual ~IAnalyticsReporter() = default;
  virtual void SendLoginAnalytics(Text playerId, const AuthCredentials& credentials,
                                  LoginResultStatus result) {
    SendLoginAnalytics(playerId, credentials.IdentityProvider, result);
  }
  virtual void SendLinkAnalytics(Text playerId, const AuthCredentials& credentials, LinkResultStatus result,
                                 bool force) {
    SendLinkAnalytics(playerId, credentials.IdentityProvider, result, force);
  }
  virtual void SendUnLinkAnalytics(Text playerId, const AuthCredentials& credentials,
                                   UnlinkResultStatus result) {
    SendUnLinkAnalytics(playerId, credentials.IdentityProvider, result);
  }
  virtual void SendLoginAnalytics(Text playerId, Text provider, LoginResultStatus result) = 0;
  virtual void SendLinkAnalytics(Text playerId, Text provider, LinkResultStatus result, bool force) = 0;
  virtual void SendUnLinkAnalytics(Text playerId, Text provider, UnlinkResultStatus result) = 0;
};
class NullAnalyticsReporter : public IAnalyticsReporter {
  void SendLoginAnalytics(Text, Text, LoginResultStatus) override {}
  void SendLinkAnalytics(Text, Text, LinkResultStatus, bool) override {}
  void SendUnLinkAnalytics(Text, Text, UnlinkResultStatus) override {}
};

// A token that says who the player is. Its signature is the servers' business.
class JwtPayload {
 public:
  explicit JwtPayload(std::string token);  // throws std::invalid_argument for what is none
  const std::string& Token() const { return token_; }
  const Quorvel::Json& Claim(std::string_view key) const { return claims_[key]; }
  std::int64_t Expiration() const;  // milliseconds since 1970
  PlayerInfo Player(bool isAuthenticated) const;
  Quorvel::Json ToJson() const { return Quorvel::Json::Object{{"Token", token_}}; }  // never for the log

 private:
  std::string token_;
  Quorvel::Json claims_;
};

}  // namespace Kelvora
