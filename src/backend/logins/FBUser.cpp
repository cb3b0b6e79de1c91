#include "backend/logins/FBUser.h"

#include "base/Utf8.h"
#include "player/Profiles.h"

namespace Quorvel {
namespace {

std::u32string WithoutCaseAndAccents(std::string_view name) {
  constexpr std::string_view plain =  // in place of the letters from ß to ž; "-": they stay
      "saaaaaa-ceeeeiiii-nooooo-ouuuuy-y"
      "aaaaaaccccccccddddeeeeeeeeeegggggggghhhhiiiiiiiiii--jjkk-llllll-"
      "-llnnnnnn---oooooo--rrrrrrssssssssttttttuuuuuuuuuuuuwwyyyzzzzzz";
  std::u32string letters;
  for (std::size_t at = 0; at < name.size();) {
    const char32_t letter = Utf8::ToLower(Utf8::Next(name, at));
    const std::size_t index = letter - U'ß';  // huge for plain letters
    letters += index < plain.size() && plain[index] != '-' ? static_cast<char32_t>(plain[index]) : letter;
  }
  return letters;
}

}  // namespace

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
  return WithoutCaseAndAccents(firstName_).compare(WithoutCaseAndAccents(other.firstName_));
}

}  // namespace Quorvel
