#pragma once

#include <memory>
#include <string>

#include "base/Event.h"

namespace Quorvel {

struct FacebookUserProfile;
struct Sprite;

// Somebody with an account at the social network, as the game shows him. Names and pictures come late.
class FBUser {
 public:
  std::string FacebookID;

  const std::string& FirstName() const { return firstName_; }
  void SetFirstName(std::string firstName);
  const std::shared_ptr<const Sprite>& Picture() const { return picture_; }
  void SetPicture(std::shared_ptr<const Sprite> picture);
  // Of the game, as the servers know this user; none until they answered.
  const std::shared_ptr<const FacebookUserProfile>& Profile() const { return facebookUserProfile_; }
  void SetProfile(std::shared_ptr<FacebookUserProfile> profile);
  std::string GetId() const;  // in rankings; "" without a profile
  bool IsMine() const;
  void Clear();
  void FireContentChanged() { UserDataChanged.Raise(*this); }
  // By first name, as people sort them: "Émile" before "Frank". Below 0 when this one comes first.
  int CompareTo(const FBUser& other) const;

  Event<const std::string&> FirstNameChanged;
  Event<const std::shared_ptr<const Sprite>&> PictureChanged;
  Event<const std::shared_ptr<const FacebookUserProfile>&> FacebookUserProfileChanged;
  Event<FBUser&> UserDataChanged;  // after each of the others

 private:
  std::string firstName_;
  std::shared_ptr<const Sprite> picture_;
  std::shared_ptr<const FacebookUserProfile> facebookUserProfile_;
};

}  // namespace Quorvel
