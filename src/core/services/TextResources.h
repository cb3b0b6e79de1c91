#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/services/Service.h"

namespace Quorvel {

// The texts that ship with the program, by path without an extension ("Data/gameConfiguration").
class ITextResources {
 public:
  virtual ~ITextResources() = default;
  virtual std::optional<std::string> LoadText(std::string_view path) = 0;
};

}  // namespace Quorvel
