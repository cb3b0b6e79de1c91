#pragma once

#include <map>

#include "backend/logins/AccountLogin.h"
#include "backend/logins/FacebookClient.h"
#include "backend/logins/FBCaches.h"
#include "backend/logins/FBUser.h"
#include "framework/IStartable.h"

namespace Quorvel {

// The player's account at the social network, his friends there, and their names and pictures.
class FBHandler : public AccountLogin, public IStartable {
  COMPONENT_BODY(FBHandler)
 public:
  static constexpr const char* NoInternetConnectionError = "No Internet Connection";
  static constexpr std::string_view ReadPermissionStrings[] = {"public_profile", "email", "user_friends"};

  using Callback = std::function<void()>;
  using TextCallback = std::function<void(const std::string&)>;
  using PictureCallback = std::function<void(const std::shared_ptr<const Sprite>&)>;
  // The fields that one request asks for, and who gets each.
  using Fields = std::vector<std::pair<std::string, std::function<void(const Json&)>>>;

  ThirdPartyLoginTypes LoginType() const override { return ThirdPartyLoginTypes::Facebook; }
  bool IsSupported() const { return Service<IFacebookClient>::Get() != nullptr; }
  bool IsLoggedIn() const override;
  std::string LoginId() const override { return AccessToken().UserId; }
  std::string LoginToken() const override { return AccessToken().TokenString; }
  void LogOut() override;  // also without a network
  bool IsInitialized() const;
  FBUser& Me() { return me_; }
  std::vector<FBUser*> Friends() const;
  int FriendsCount() const { return static_cast<int>(cachedFriends_.size()); }
  Event<const std::vector<FBUser*>&> FriendsUpdated;  // once their profiles of the game are there

  // One of the two is called, whatever goes wrong.
  void Init(Callback loggedInDelegate, Callback notLoggedInDelegate);
  // Calls nobody when somebody is logged in already.
  void Login(Callback successCallback, Callback networkErrorCallback, Callback otherFailCallback);
  void Logout(Callback networkErrorCallback = {});
  void UpdateMe();
  void ForgetEverybody() { caches_.Close(); }  // for the rest of this run

  // From the caches, else by a request. Nobody is called when there is none.
  void GetPicture(const std::string& fbId, PictureCallback pictureCallback, TextCallback errorCallback = {});
  void GetFirstName(const std::string& fbId, TextCallback firstNameCallback, TextCallback errorCallback = {});
  // The same; what is missing only joins the fields of a request that the caller makes.
  void GetPicture(const std::string& fbId, Fields& fields, PictureCallback pictureCallback);
  void GetFirstName(const std::string& fbId, Fields& fields, TextCallback firstNameCallback);
  // The same, from an answer that the caller has already.
  void GetPicture(const std::string& fbId, const Json& answer, PictureCallback pictureCallback);

  // Asks for the fields of a user, page or list.
  void FBAPICall(const std::string& id, Fields fields, TextCallback successCallback = {},
                 TextCallback errorCallback = {});

  Routine Start() override;
  Routine LateStart() override;

 protected:
  void OnPause(bool isPaused) override;
  void OnAccountRefused() override { Logout(); }

 private:
  static FacebookToken AccessToken();
  void OnFacebookInitialized(const Callback& loggedInDelegate, const Callback& notLoggedInDelegate);
  void OnLoginAnswer(const std::optional<FacebookLoginResult>& result, const Callback& successCallback,
                     const Callback& otherFailCallback);
  Routine StartClient();
  Routine TrackDelayedLogin();
  Routine AfterLogout();
  void TakeFriends(const Json& friends);
  void AddFriend(const std::string& id);
  Routine AskForProfiles();
  void TakeProfiles(const std::vector<FacebookUserProfile>& profiles);
  std::shared_ptr<const Sprite> FindPicture(const std::string& fbId);
  void TakePicture(const std::string& fbId, const Json& picture, const PictureCallback& pictureCallback);
  void OnGraphError(const std::string& error, const std::string& id, const std::string& asked);

  FBUser me_;
  FBCaches caches_;
  std::map<std::string, std::unique_ptr<FBUser>> cachedFriends_;
  int profilesAsked_ = 0;  // so that only the latest question goes on
};

}  // namespace Quorvel
