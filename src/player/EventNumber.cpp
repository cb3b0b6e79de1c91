#include "player/EventNumber.h"

#include "base/Text.h"
#include "core/services/PreferenceStore.h"

namespace Quorvel {

void EventNumber::Load() {
  const IPreferenceStore* store = Service<IPreferenceStore>::Get();
  const std::string text = store ? store->GetString(key_).value_or("") : "";
  next_ = stored_ = ToNumber<std::int64_t>(text).value_or(0);
}

std::int64_t EventNumber::Take() {
  constexpr std::int64_t ahead = 5000;  // an evening: saving waits for the disk, which a level would show
  if (next_ >= stored_) {
    Store(next_ + ahead);
    if (auto* store = Service<IPreferenceStore>::Get()) store->Save();
  }
  return next_++;
}

void EventNumber::CloseGap() { Store(next_); }

void EventNumber::Store(std::int64_t number) {
  stored_ = number;
  if (auto* store = Service<IPreferenceStore>::Get()) store->SetString(key_, fmt::format("{}", number));
}

}  // namespace Quorvel
