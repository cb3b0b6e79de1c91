#pragma once

#include "sdk/common/Services.h"
#include "sdk/services/AuthStorage.h"

namespace Kelvora {

// The document "kl-settings/auth" may change them. Durations are milliseconds.
struct AuthPrefs {
  // How an editor groups them: all are of the first kind.
  static constexpr std::string_view RuntimeGroup = "runtime", DevelopmentGroup = "development";

  std::int64_t RetryDelay = 1'000, TokenRefreshOffset = 180'000;
  std::int32_t MaxAttempts = 5, Timeout = 1'000;
  bool HttpServiceQueue = false;  // requests wait for a login instead of failing
  std::int32_t QueryPartitionSize = 25, QueryParallelRequests = 2;

  // Before they are saved, not when they are loaded: the server takes at most 25 ids in one question.
  bool Validate() {
    QueryPartitionSize = std::min(QueryPartitionSize, 25);
    return true;
  }
};
struct AuthSettings : AuthPrefs {
  ServiceSettings Service{.ServiceId = "auth", .ServicePath = "v1"};
  std::string SharedSecret;  // as Base64; signs the identifiers of devices
  std::function<std::string()> DeviceIdentity;
  // Without these two, the token and the guest's id are files in AuthFolder.
  std::shared_ptr<IJwtPayloadPersister> Persister;
  std::function<std::string()> GuestRetriever;
  std::shared_ptr<IAnalyticsReporter> AnalyticsReporter = std::make_shared<NullAnalyticsReporter>();

  static AuthSettings Create(const DeviceFacts& facts, std::string sharedSecret);
};

// Knows who the player is to the maker's services: logs him in with one of several accounts, adds others to
// the same player, and keeps his tokens fresh. Other services send their requests through HttpService, which
// shows the token.
class AuthService {
 public:
  // Throws std::invalid_argument for a secret that is no Base64.
  AuthService(CommonServices& common, AuthSettings settings);
  AuthService(const AuthService&) = delete;
  ~AuthService();

  // Refused credentials are results; all that isn't foreseen fails the future.
  Future<LoginResult> Login(AuthCredentials credentials, bool retry = true, std::optional<int> timeout = {});
  // On this device; the servers aren't told. What they answer to earlier questions changes nothing any more.
  void Logout();
  Future<LinkResult> Link(AuthCredentials credentials, bool force, std::optional<int> timeout = {});
  Future<UnlinkResult> Unlink(AuthCredentials credentials, std::optional<int> timeout = {});
  Future<UnlinkResult> UnlinkId(AuthIdentity identity, std::optional<int> timeout = {});

  // Once somebody is logged in. Without waiting it fails when nobody is; by default the settings decide.
  Future<PlayerInfo> Authenticated(std::optional<bool> wait = {});
  std::optional<PlayerInfo> Player();  // perhaps only remembered
  void Unblock();                      // fails all that wait for a login

  // A 401 renews the token and asks once more.
  Kelvora::HttpService HttpService;

  struct AccountMapping {
    std::string PlayerId, AccountId;
  };
  Future<std::vector<AccountMapping>> LookupAccounts(AccountType type, std::vector<std::string> ids);
  Future<std::vector<PlayerInfo>> LookupPlayers(std::vector<std::string> playerIds);
  // Fail with HttpServiceNotFoundException for somebody whom the service doesn't know.
  Future<std::string> LookupAccount(AccountType type, const std::string& id);
  Future<PlayerInfo> LookupPlayer(const std::string& playerId);

  // Another player than before, or the first one. Whoever waited for a login has been released by then.
  Quorvel::Event<const PlayerInfo&> OnAuthenticated;
  Quorvel::Event<> OnUnauthenticated;
  Quorvel::Event<const PlayerInfo&> OnLinked, OnUnlinked;
  Quorvel::Event<> OnRefreshExpiring, OnRefreshExpired;  // the player has to log in again soon, or now
  Quorvel::Event<const std::optional<std::string>&> OnAccessTokenUpdated;
  Quorvel::Event<> OnResumeOnline;  // the network is back, and nobody is logged in

 private:
  struct Token;  // one that is held, and the timer of its end

  static Future<LoginResult> RunLogin(Executor&, AuthService& self, AuthCredentials credentials, bool retry,
                                      int timeout);
  static Future<LinkResult> RunLink(Executor&, AuthService& self, AuthCredentials credentials, int timeout);
  static Future<UnlinkResult> RunUnlink(Executor&, AuthService& self, HttpRequest request,
                                        bool knowsLastAccount,
                                        std::function<void(UnlinkResultStatus)> report);
  static Future<HttpResponse> RunAuthorized(Executor&, AuthService& self, HttpRequest request);
  static Future<std::string> RunRefresh(Executor&, AuthService& self, std::string refreshToken);
  template <class T>
  static Future<std::vector<T>> RunLookup(Executor&, AuthService& self, std::string uri,
                                          std::vector<std::string> ids, std::string_view list,
                                          T (*read)(const Quorvel::Json&));

  HttpRequest Request(const AuthPath& path, std::string_view operation, const Quorvel::Json& body,
                      int timeout) const;
  void Fill(AuthCredentials& credentials) const;
  std::optional<PlayerInfo> SetAccessToken(const std::optional<std::string>& token);
  void SetRefreshToken(const std::optional<std::string>& token);
  Future<std::string> CurrentToken();
  Future<std::string> UpdateFromRefreshToken();
  void ExpectNoLogoutSince(int logouts) const;
  void TellUnauthenticated();
  void LinkRuvex(const PlayerInfo& player);
  void OnResume();
  void OnNetwork(bool isOnline);
  bool IsAuthenticated() const;
  std::string PlayerId();  // "" when none is known

  CommonServices& common_;
  const AuthSettings settings_;
  const std::string endpoint_, secret_;
  const std::filesystem::path folder_;
  const std::shared_ptr<IJwtPayloadPersister> persister_;
  Kelvora::HttpService login_, loginOnce_, link_, query_;
  std::unique_ptr<Token> access_, refresh_;
  std::optional<Promise<PlayerInfo>> player_;
  std::optional<Future<std::string>> refreshing_;  // shared by all who need it
  int logouts_ = 0, tokens_ = 0;
  bool isTelling_ = false;
  std::vector<Quorvel::Subscription> subscriptions_;
};

// Where the auth service keeps its files.
std::filesystem::path AuthFolder(const CommonSettings& common);

}  // namespace Kelvora
