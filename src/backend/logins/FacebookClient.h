#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "base/Json.h"
#include "core/services/Service.h"

namespace Quorvel {

struct Sprite;

struct FacebookToken {
  std::string UserId, TokenString;
};

struct FacebookLoginResult {
  std::string Error;  // "" when there was none
  bool Cancelled = false;
  std::optional<FacebookToken> AccessToken;
};

struct FacebookGraphResult {
  std::string Error;
  Json ResultDictionary;  // the fields that were asked for
  std::string RawResult;
  std::shared_ptr<const Sprite> Picture;  // for requests of a picture itself
};

// What the game needs of the social network's client on this device. An implementation provides itself as
// Service<IFacebookClient>; without one nobody is ever logged in.
class IFacebookClient {
 public:
  virtual ~IFacebookClient() = default;
  virtual void Initialize(const std::string& appId, const std::string& clientToken, std::string_view locale,
                          std::function<void()> done) = 0;
  virtual bool IsInitialized() const = 0;
  virtual void ActivateApp() {}

  virtual bool IsLoggedIn() const = 0;
  virtual std::optional<FacebookToken> CurrentAccessToken() const = 0;
  // None when the client gives no result at all.
  virtual void LogInWithReadPermissions(
      std::span<const std::string_view> permissions,
      std::function<void(const std::optional<FacebookLoginResult>&)> answer) = 0;
  virtual void LogOut() = 0;  // may take some frames

  virtual void Get(const std::string& path, std::function<void(const FacebookGraphResult&)> answer) = 0;
  // Opens the network's own dialog.
  virtual void ShareLink(const std::string& link, const std::string& title,
                         const std::string& description) = 0;
};

}  // namespace Quorvel
