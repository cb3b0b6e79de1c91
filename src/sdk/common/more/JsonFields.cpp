#include "sdk/common/more/JsonFields.h"

#include <arpa/inet.h>

namespace Kelvora {

using Quorvel::Json;
using Quorvel::Reading;

bool UnixSeconds::Read(const Json& json, Reading& reading) {
  constexpr std::int64_t most = std::numeric_limits<std::int64_t>::max() / 1000;
  if (!json.IsInt() || json.Int() > most || json.Int() < -most) {
    reading.Refuse("expected whole seconds");
    return false;
  }
  Milliseconds = json.Int() * 1000;
  return true;
}

bool TextOrList::Read(const Json& json, Reading& reading) {
  if (!json.IsText()) return Quorvel::FromJson(json, Texts, reading);
  Texts = {json.Text()};
  return true;
}

bool IpAddress::Read(const Json& json, Reading& reading) {
  in6_addr address;
  const std::string& text = json.Text();
  const bool isAddress = json.IsText() && (inet_pton(AF_INET, text.c_str(), &address) == 1 ||
                                           inet_pton(AF_INET6, text.c_str(), &address) == 1);
  if (isAddress) {
    Text = text;
  } else {
    reading.Refuse("expected an IP address");
  }
  return isAddress;
}

}  // namespace Kelvora
