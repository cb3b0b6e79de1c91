#include "backend/logins/FBUser.h"

#include <strings.h>

#include "player/Profiles.h"

namespace Quorvel {

void FBUser::SetFirstName(std::string firstName) {
  firstName_ = std::move(firstName);
  FirstNameChanged.Raise(firstName_);
  UserDataChanged.Raise(*this);
}

void FBUser::SetPicture(std::shared_ptr<const Sprite> picture) {
  picture_ = std::move(picture);
  PictureChanged.Raise(picture_);
  UserDataChanged.Raise(*this);
}

void FBUser::SetProfile(std::shared_ptr<FacebookUserProfile> profile) {
  if (profile) profile->facebook = {.id = FacebookID, .name = firstName_};
  facebookUserProfile_ = std::move(profile);
  FacebookUserProfileChanged.Raise(facebookUserProfile_);
  UserDataChanged.Raise(*this);
}

std::string FBUser::GetId() const { return facebookUserProfile_ ? facebookUserProfile_->GetId() : ""; }
bool FBUser::IsMine() const { return facebookUserProfile_ && facebookUserProfile_->IsMine(); }

void FBUser::Clear() {
  FacebookID.clear();
  SetFirstName("");
  SetPicture(nullptr);
  SetProfile(nullptr);
}

int FBUser::CompareTo(const FBUser& other) const {
  return strcasecmp(firstName_.c_str(), other.firstName_.c_str());
}

}  // namespace Quorvel
