/*
 * Answers questions about the saved album by counting over its sets and cards; nothing is cached,
 * so the answers follow each change of an amount. Sets and cards are found by position, except in
 * GetSetById, which compares the configured id. Of these methods only NextPackId changes the
 * album.
 */
#include "meta/collectables/CollectablesSetting.h"

#include "base/Clock.h"
#include "framework/settings/SettingPart.h"

namespace Quorvel {

SETTING_PART(CollectablesSetting)

namespace {

template <class T, class P>
int CountIf(const SettingsDict<T>& entries, P predicate) {
  int count = 0;
  entries.ForEach([&](const std::string&, const T& entry) { count += predicate(entry) ? 1 : 0; });
  return count;
}

}  // namespace

int CollectablesSetting::SetSetting::CountOfUniqueCards() const {
  return CountIf(Cards, [](const CardSetting& card) { return card.Amount.Value() > 0; });
}
int CollectablesSetting::SetSetting::CountOfNewCards() const {
  return CountIf(Cards, [](const CardSetting& card) { return card.IsNew.Value(); });
}
// An empty page would have 0 of 0 cards and pass the comparison, so the lower bound rules it out
// too. With nine cards, nine different ones are needed; duplicates don't help.
bool CollectablesSetting::SetSetting::IsComplete() const {
  return Cards.Count() >= 2 && CountOfUniqueCards() == Cards.Count();
}

int CollectablesSetting::NextPackId() {
  // Returns the number before raising it, so the first pack of a fresh album gets 0.
  const int id = packsOpened_.Value();
  packsOpened_.SetValue(id + 1);
  return id;
}

int CollectablesSetting::GetCompletedSets() const {
  return CountIf(Sets, [](const SetSetting& set) { return set.IsComplete(); });
}

int CollectablesSetting::GetLeftSetsToComplete() const {
  return CountIf(Sets, [](const SetSetting& set) { return set.Id.Value() != -1 && !set.IsComplete(); });
}

// The id need not equal the position, hence the search. Positions without an entry are skipped.
CollectablesSetting::SetSetting* CollectablesSetting::GetSetById(int setId) const {
  for (int i = 0; i < Sets.Count(); ++i) {
    SetSetting* set = Sets.Find(i);
    if (set && set->Id.Value() == setId) return set;
  }
  return nullptr;
}

CollectablesSetting::CardSetting* CollectablesSetting::FindCard(int set, int card) const {
  const SetSetting* owner = Sets.Find(set);
  return owner ? owner->Cards.Find(card) : nullptr;
}
int CollectablesSetting::AmountOf(int set, int card) const {
  const CardSetting* found = FindCard(set, card);
  return found ? found->Amount.Value() : 0;
}
bool CollectablesSetting::HasAnySticker() const {
  return CountIf(Sets, [](const SetSetting& set) { return set.CountOfUniqueCards() > 0; }) > 0;
}

TimeSpan CollectablesSetting::TimeTillCollectablesEventEnd() const {
  // Without an album the answer is zero and not a negative span, whatever EndTimestamp holds.
  if (Id.Value() == -1) return {};
  return std::chrono::milliseconds(EndTimestamp.Value() - Clock::UtcNow());
}

}  // namespace Quorvel
