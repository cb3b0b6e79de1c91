#include "engine/platform/Device.h"

#include "base/Log.h"

namespace Quorvel {

void Device::SetFolders(std::filesystem::path data, std::filesystem::path cache) {
  data_ = std::move(data);
  cache_ = std::move(cache);
  preferences_ = PreferenceFile(data_.empty() ? data_ : data_ / "preferences.json");
}

bool Device::IsOpenable(std::string_view address) {
  // Schemes are written in any case.
  return std::ranges::any_of(std::array<std::string_view, 3>{"http://", "https://", "mailto:"},
                             [&](std::string_view scheme) {
                               return address.size() > scheme.size() &&
                                      std::ranges::equal(address.substr(0, scheme.size()), scheme, {},
                                                         [](unsigned char c) { return std::tolower(c); });
                             });
}

bool Device::OpenAddress(const std::string& address) {
  if (!IsOpenable(address)) {
    const std::size_t colon = address.find(':');  // what follows can name the player
    Log::Warning("refused to open an address of the kind \"{}\": only web and mail addresses are opened",
                 address.substr(0, colon == std::string::npos ? 0 : colon));
    return false;
  }
  return actions_.OpenAddress && actions_.OpenAddress(address);
}

void Device::SetClipboard(const std::string& text) {
  clipboard_ = text;
  if (actions_.SetClipboard) actions_.SetClipboard(text);
}

void Device::KeepAwake(bool stayAwake) {
  staysAwake_ = stayAwake;
  if (actions_.KeepAwake) actions_.KeepAwake(staysAwake_ && hasFocus_);
}

void Device::SetFocus(bool hasFocus) {
  hasFocus_ = hasFocus;
  KeepAwake(staysAwake_);
}

void Device::ShowKeyboard(bool shown) {
  if (actions_.ShowKeyboard) actions_.ShowKeyboard(shown);
}

}  // namespace Quorvel
