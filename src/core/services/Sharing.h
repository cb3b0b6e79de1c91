#pragma once

#include <string>
#include <string_view>

#include "core/services/Service.h"

namespace Quorvel {

// What a phone has, beside mail, to pass a text on. A device that has it provides Service<ISharing>. Both
// requests answer whether something has opened.
class ISharing {
 public:
  virtual ~ISharing() = default;
  virtual bool IsInstalled(std::string_view packageName) const = 0;
  // Of text messages or a messenger. Device::OpenAddress refuses those, as it also gets addresses from
  // outside.
  virtual bool OpenAddress(const std::string& address) = 0;
  // Lets the player choose among all programs that take plain text.
  virtual bool ShowChooser(const std::string& title, const std::string& subject, const std::string& text) = 0;
};

}  // namespace Quorvel
