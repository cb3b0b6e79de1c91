#pragma once

#include <functional>
#include <map>
#include <string>

#include "core/services/Service.h"

// The links by which players invite others: who opens one says who has invited him.
namespace Quorvel {

enum class ShareType { Facebook, WhatsApp, Email, SMS, Other };

namespace ReferralLinks {

std::string LongLink(std::string_view referralCode, ShareType shareType);
// "referrer", "share_type", "location", "rwb". Nothing for a link that isn't the game's.
std::map<std::string, std::string> Read(std::string_view link);
// Of whoever invites, in what a friend has typed or pasted, be it a whole message: that of the game's link,
// else the longest word in capitals, else the last word. "" when nothing can be seen.
std::string CodeIn(std::string_view text);
std::string EscapeText(std::string_view text);  // for an address

}  // namespace ReferralLinks

// A service that makes links short. It may answer on any thread. Without one, or without its answer, they
// stay long.
class ILinkShortener {
 public:
  virtual ~ILinkShortener() = default;
  // Answers "" when it fails.
  virtual void Shorten(const std::string& longLink, std::function<void(const std::string&)> onEnd) = 0;
};

}  // namespace Quorvel
