#include "meta/referral/ReferralLinks.h"

#include <sstream>

#include "backend/DeploymentSettings.h"
#include "base/Text.h"
#include "base/Types.h"
#include "core/extension/StringExtensions.h"
#include "player/ProfileSettings.h"

namespace Quorvel {

ENUM(ShareType, Facebook, WhatsApp, Email, SMS, Other)

// The "&" is escaped: services that make links short would take what follows for themselves.
std::string ReferralLinks::LongLink(std::string_view referralCode, ShareType shareType) {
  return fmt::format("{}?referrer={}%26share_type={}", DeploymentSettings::Get().BaseDynamicLinkUrl,
                     EscapeText(referralCode), static_cast<int>(shareType));
}

static bool IsOfTheGame(std::string_view link) {
  const DeploymentSettings& settings = DeploymentSettings::Get();
  const auto begins = [&](const std::string& address) {
    return !address.empty() && link.starts_with(address);
  };
  return begins(settings.BaseDynamicLinkUrl) || std::ranges::any_of(settings.EarlierDynamicLinkUrls, begins);
}

std::map<std::string, std::string> ReferralLinks::Read(std::string_view link) {
  std::map<std::string, std::string> parts;
  const std::size_t begin = link.find('?');
  if (!IsOfTheGame(link) || begin == std::string_view::npos) return parts;
  const std::string query = UnescapeName(link.substr(begin + 1));  // as a whole: see above
  for (std::size_t at = 0; at < query.size();) {
    const std::size_t end = std::min(query.find('&', at), query.size());
    const std::string_view part = std::string_view(query).substr(at, end - at);
    if (const std::size_t sign = part.find('='); sign != 0 && sign != std::string_view::npos)
      parts[std::string(part.substr(0, sign))] = UnescapeName(part.substr(sign + 1));
    at = end + 1;
  }
  return parts;
}

std::string ReferralLinks::CodeIn(std::string_view text) {
  const std::string plain = UnescapeName(text);  // of a message that was copied as an address
  const auto link = Read("https" + plain.substr(std::min(plain.find("://"), plain.size())));
  if (const auto code = link.find("referrer"); code != link.end()) return code->second;

  std::string words(text), code;
  for (char& c : words) {
    if (c <= ' ' || c > '~' || std::string_view("\"'`*()[]{}<>.,:;!?").contains(c)) c = ' ';
  }
  std::istringstream stream(words);
  // The longest word in capitals, before phone numbers and the like. "I" and "CODE" are none.
  std::pair<bool, std::size_t> best;
  for (std::string word; stream >> word;) {
    const bool hasSmallLetters = std::ranges::any_of(word, [](char c) { return c >= 'a' && c <= 'z'; });
    const bool isInCapitals = !hasSmallLetters && word.size() > 4 && LowerCase(word) != word;
    const std::pair rank(isInCapitals, hasSmallLetters ? 0 : word.size());
    if (rank < best) continue;
    best = rank;
    code = word;
  }
  return code.empty() && !Extension::IsInvisible(text) ? std::string(text) : code;
}

std::string ReferralLinks::EscapeText(std::string_view text) {
  std::string escaped;
  for (const char c : text) {
    const bool isPlain = std::isalnum(static_cast<unsigned char>(c)) || std::string_view("-_.~").contains(c);
    if (isPlain) {
      escaped += c;
    } else {
      escaped += fmt::format("%{:02X}", static_cast<unsigned char>(c));
    }
  }
  return escaped;
}

}  // namespace Quorvel
