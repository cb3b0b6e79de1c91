#pragma once

#include <filesystem>

#include "core/services/TextResources.h"

namespace Quorvel {

// The texts that the build packed, with the keys that open the encrypted ones. Make it before anything loads.
class BuiltInTexts : public ITextResources {
 public:
  explicit BuiltInTexts(std::filesystem::path packedFolder);
  std::optional<std::string> LoadText(std::string_view path) override;

 private:
  std::filesystem::path folder_;
  Service<ITextResources> service_{*this};
};

}  // namespace Quorvel
