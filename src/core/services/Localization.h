#pragma once

#include <string>
#include <string_view>

#include "base/Event.h"
#include "core/services/Service.h"

namespace Quorvel {

// The texts of the current language. A translation may hold {0}, {1} ... for Extension::FormatWith.
class ILocalization {
 public:
  virtual ~ILocalization() = default;
  // In the order of reading, also in right-to-left languages: labels turn their letters.
  virtual std::string Translate(std::string_view term) const = 0;
  // The form that the language uses for n, with n filled in.
  virtual std::string TranslatePlural(std::string_view term, int n) const = 0;

  // Whoever shows a term asks for it again. The first texts come after the first screen, so this is here
  // before the service.
  inline static Event<> TextsChanged;
};

// The term itself while there is no localization yet.
std::string Translate(std::string_view term);
std::string TranslatePlural(std::string_view term, int n);

}  // namespace Quorvel
