#include "backend/logins/FBUser.h"

#include <strings.h>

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

void FBUser::Clear() {
  FacebookID.clear();
  SetFirstName("");
  SetPicture(nullptr);
}

int FBUser::CompareTo(const FBUser& other) const {
  return strcasecmp(firstName_.c_str(), other.firstName_.c_str());
}

}  // namespace Quorvel
