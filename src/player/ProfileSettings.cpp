#include "player/ProfileSettings.h"

#include <charconv>

#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "player/Profiles.h"

namespace Quorvel {

std::string ProfileSettings::UrlReadyProfileName() const {
  constexpr std::string_view mark = "\u200B";
  std::string name = UnescapeName(UserName.Value());
  name.resize(std::min(name.find(mark), name.size()));
  // Who hasn't chosen a name that can be seen is a guest in the language in use, whatever is stored.
  const bool isChosen = UserName.Value() != UserName.DefaultValue() && !Extension::IsInvisible(name);
  return isChosen || !Service<ILocalization>::Get() ? name : BaseProfile::GetGuestString();
}

// Taking a guest's name is having none.
void ProfileSettings::SetUrlReadyProfileName(std::string_view name) {
  const bool isGuest = Service<ILocalization>::Get() && name == BaseProfile::GetGuestString();
  UserName.SetValue(isGuest ? UserName.DefaultValue() : EscapeName(name));
}

std::optional<int> ProfileSettings::UserLeaguesFrameId() const {
  const int* frame = SharedLeaguesFrames.ParsedValue().Find(SharedLeagues::UserLeagues);
  return frame ? std::optional(*frame) : std::nullopt;
}

std::string EscapeName(std::string_view name) {
  constexpr std::string_view special = "@&;:<>=?\"'/\\!#%+$,{}|^[]`";
  std::string escaped;
  for (const char c : name) {
    if (c == ' ') {
      escaped += '+';
    } else if (c < 0x20 || c > 0x7E || special.contains(c)) {  // bytes from 0x80 on are negative
      escaped += fmt::format("%{:02x}", static_cast<unsigned char>(c));
    } else {
      escaped += c;
    }
  }
  return escaped;
}

std::string UnescapeName(std::string_view escaped) {
  std::string name;
  for (std::size_t i = 0; i < escaped.size(); ++i) {
    const char* digits = escaped.data() + i + 1;
    unsigned char byte = 0;
    if (escaped[i] == '%' && i + 2 < escaped.size() &&
        std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2) {
      name += static_cast<char>(byte);
      i += 2;
    } else {
      name += escaped[i] == '+' ? ' ' : escaped[i];
    }
  }
  return name;
}

}  // namespace Quorvel
