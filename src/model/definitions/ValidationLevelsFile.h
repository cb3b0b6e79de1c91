#pragma once

#include <expected>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "model/definitions/GameDefinition.h"

namespace Quorvel {

// All levels of one content version, as they are shipped: Base64 of gzip of a JSON list of level documents.
// Keeps the texts; a level is read when it is asked for.
class ValidationLevelsFile {
 public:
  static std::expected<ValidationLevelsFile, std::string> Open(std::string_view content);

  int Count() const { return static_cast<int>(documents_.size()); }
  // Positions start at 0. Why not, for a position without a level or a level that cannot be played.
  std::expected<std::shared_ptr<GameDefinition>, std::string> GetLevel(int position) const;

 private:
  std::vector<std::string> documents_;
};

}  // namespace Quorvel
