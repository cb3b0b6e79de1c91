#include "sdk/common/more/SdkPrefs.h"

namespace Kelvora {

Quorvel::Json WithoutNulls(Quorvel::Json json) {
  if (json.IsObject()) {
    std::erase_if(json.Members(), [](const Quorvel::JsonMember& member) { return member.Value.IsNull(); });
    for (Quorvel::JsonMember& member : json.Members()) member.Value = WithoutNulls(std::move(member.Value));
  } else if (json.IsList()) {
    for (Quorvel::Json& item : json.Items()) item = WithoutNulls(std::move(item));
  }
  return json;
}

}  // namespace Kelvora
