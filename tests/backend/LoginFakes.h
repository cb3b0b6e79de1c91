#pragma once

#include "backend/logins/AppleSignInHelper.h"
#include "backend/logins/FacebookClient.h"
#include "backend/logins/GoogleSignInHelper.h"

// Devices that offer accounts and answer as a test says.
namespace Quorvel {

struct SocialNetwork : IFacebookClient {
  std::optional<FacebookToken> Token;
  std::function<void(const std::optional<FacebookLoginResult>&)> Login;
  std::vector<std::string> Paths, Shared;
  FacebookGraphResult Answer;
  void Initialize(const std::string&, const std::string&, std::string_view,
                  std::function<void()> done) override {
    done();
  }
  bool IsInitialized() const override { return true; }
  bool IsLoggedIn() const override { return Token.has_value(); }
  std::optional<FacebookToken> CurrentAccessToken() const override { return Token; }
  void LogInWithReadPermissions(
      std::span<const std::string_view>,
      std::function<void(const std::optional<FacebookLoginResult>&)> answer) override {
    Login = std::move(answer);
  }
  void LogOut() override { Token.reset(); }
  void Get(const std::string& path, std::function<void(const FacebookGraphResult&)> answer) override {
    Paths.push_back(path);
    answer(Answer);
  }
  void ShareLink(const std::string& link, const std::string& title, const std::string& description) override {
    Shared = {link, title, description};
  }
  Service<IFacebookClient> Provided{*this};
};

struct AppleDevice : IAppleAuth {
  std::expected<AppleCredential, AppleError> Credential = AppleCredential{"apple-user", "code"};
  AppleCredentialState State = AppleCredentialState::Authorized;
  std::function<void()> Revoked;
  void LoginWithAppleId(AppleLoginOptions, Answer answer) override { answer(Credential); }
  void QuickLogin(Answer answer) override { answer(Credential); }
  void GetCredentialState(const std::string&,
                          std::function<void(std::optional<AppleCredentialState>)> answer) override {
    answer(State);
  }
  void SetCredentialsRevokedCallback(std::function<void()> callback) override { Revoked = callback; }
  Service<IAppleAuth> Provided{*this};
};

struct GoogleDevice : IGoogleSignIn, IAccountService {
  SignInStep Silent{SignInResult::Success, "token"}, Asked{SignInResult::Success, "token"};
  SignInStep Account{SignInResult::Success, "user"};
  State Readiness() const override { return State::Ready; }
  void SignInWithIdToken(const std::string&, SignInAnswer answer) override { answer(Account); }
  void SignInSilently(const std::string&, SignInAnswer answer) override { answer(Silent); }
  void SignIn(const std::string&, SignInAnswer answer) override { answer(Asked); }
  void SignOut() override {}
  Service<IGoogleSignIn> Provided{*this};
  Service<IAccountService> AccountProvided{*this};
};

}  // namespace Quorvel
