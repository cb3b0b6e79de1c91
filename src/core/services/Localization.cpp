/*
 * Forwards each request to the current localization, looked up anew on every call, so a service
 * that starts or ends later counts at once.
 */
#include "core/services/Localization.h"

namespace Quorvel {

std::string Translate(std::string_view term) {
  const ILocalization* localization = Service<ILocalization>::Get();
  return localization ? localization->Translate(term) : std::string(term);
}

std::string TranslatePlural(std::string_view term, int n) {
  const ILocalization* localization = Service<ILocalization>::Get();
  // Without a service n goes unused: the caller gets the bare term, with no number filled in.
  return localization ? localization->TranslatePlural(term, n) : std::string(term);
}

}  // namespace Quorvel
