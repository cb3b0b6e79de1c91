#pragma once

#include <expected>

#include "backend/logins/AccountLogin.h"

namespace Quorvel {

struct AppleCredential {
  std::string User;
  std::optional<std::string> AuthorizationCode;  // with an Apple ID, not with a stored password
};
struct AppleError {
  static constexpr int Cancelled = 1001;  // by the player
  int Code = 0;
  std::string LocalizedDescription;
};
enum class AppleCredentialState { Revoked, Authorized, NotFound, Transferred };
enum class AppleLoginOptions { None = 0, IncludeFullName = 1, IncludeEmail = 2, All = 3 };

// What the game needs of the devices that offer this sign-in. An implementation provides itself as
// Service<IAppleAuth>; without one the sign-in isn't offered.
class IAppleAuth {
 public:
  using Answer = std::function<void(std::expected<AppleCredential, AppleError>)>;
  virtual ~IAppleAuth() = default;
  virtual void Update() {}  // once a frame
  virtual void LoginWithAppleId(AppleLoginOptions options, Answer answer) = 0;
  virtual void QuickLogin(Answer answer) = 0;
  // None for an error.
  virtual void GetCredentialState(const std::string& user,
                                  std::function<void(std::optional<AppleCredentialState>)> answer) = 0;
  // While the program runs the player may take the sign-in back in the device's settings.
  virtual void SetCredentialsRevokedCallback(std::function<void()> callback) = 0;
};

class AppleSignInHelper : public AccountLogin {
  COMPONENT_BODY(AppleSignInHelper)
 public:
  static constexpr const char* AppleUserIdKey = "AppleUserId";
  static constexpr const char* AppleAuthorizationCodeKey = "AppleAuthorizationCode";
  using ErrorCallback = std::function<void(const std::string& error)>;

  ThirdPartyLoginTypes LoginType() const override { return ThirdPartyLoginTypes::SignInWithApple; }
  bool IsSupported() const { return Service<IAppleAuth>::Get() != nullptr; }
  bool SignedIn() const { return signedIn_; }
  bool IsLoggedIn() const override { return signedIn_; }
  std::string LoginId() const override { return UserId(); }
  // Also whom the device couldn't confirm: the next start would sign him in.
  void LogOut() override { signedIn_ ? SignOut() : DeleteCredentials(); }
  std::string UserId() const;  // "" when nobody has signed in on this device
  std::string AuthorizationCode() const;

  // Does nothing, and calls nobody, while somebody is signed in.
  void SignIn(std::function<void()> successCallback, ErrorCallback errorCallback,
              AppleLoginOptions loginOptions);
  // Before an account is deleted, whoever is signed in shows once more that it is he. He stays signed in.
  // When somebody else comes back from the device's sheet, that is an error, and nobody hears of him.
  void SignInAgain(std::function<void()> successCallback, ErrorCallback errorCallback);
  void SignOut();
  void DeleteCredentials();
  void CheckCredentials();
  // After that: the service forgets that the player ever signed in.
  void CallNewServiceWithSIWATokenToRevoke(std::function<void()> successCallback,
                                           ErrorCallback errorCallback);

 protected:
  void OnStart() override;
  void OnFrame() override;
  void OnAccountRefused() override { SignOut(); }

 private:
  void Ask(AppleLoginOptions loginOptions, std::function<void(const AppleCredential&)> onCredential,
           ErrorCallback errorCallback);
  void QuickLogin(const std::string& userId);
  void RememberLogin(const std::string& userId);

  bool signedIn_ = false;
  bool listensForRevocation_ = false;
};

}  // namespace Quorvel
