// What the effects of running quests change for the level, the shop and the map.
#include "framework/config/GameConfiguration.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/tournaments/TournamentsSetting.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "player/UserProgress.h"

namespace Quorvel {

float ActiveMicroEventData::EffectValue(const MicroEventSetting& setting) const {
  return setting.IsUpgraded.Value() ? upgradeEffectValue : effectValue;
}
const MicroEvent::BonusBundles& ActiveMicroEventData::BonusBundle(const MicroEventSetting& setting) const {
  return setting.IsUpgraded.Value() ? upgradedBonusBundles : bonusBundles;
}

ActiveMicroEvents MicroEventsManager::GetActiveMicroEvents(
    std::span<const MicroEvent::Effect> effects) const {
  ActiveMicroEvents found;
  const Items active = GetActive();
  for (const MicroEvent::Effect wanted : effects) {
    for (const auto& [me, setting] : active) {
      const auto effect = std::ranges::find(me->effects, wanted, &EffectConfig::effect);
      if (effect == me->effects.end() || found.Contains(wanted)) continue;
      found[wanted] = {
          {.levelFilter = effect->levelFilter.value_or(MicroEvent::LevelFilter::None),
           .effectValue = effect->effectValue,
           .upgradeEffectValue = effect->upgradeEffectValue,
           .endTimestamp = setting->GetEndTimestamp(*me),
           .bonusBundles = effect->bonusBundles.value_or(MicroEvent::BonusBundles()),
           .upgradedBonusBundles = effect->upgradedBonusBundles.value_or(MicroEvent::BonusBundles())},
          setting};
    }
  }
  return found;
}

MicroEventsManager::Items MicroEventsManager::GetActiveOpenPiggyEvents() const {
  Items quests = GetActive();
  std::erase_if(quests, [](const Item& item) {
    const auto& [me, setting] = item;
    const auto swapsIt = [](const EffectConfig& effect) {
      return effect.effect == MicroEvent::Effect::PiggySwapBundle;
    };
    const bool asksForIt = me->IsFor(MicroEvent::Goal::OpenPiggyBank) && !setting->ReachedTarget();
    return !asksForIt && std::ranges::none_of(me->effects, swapsIt);
  });
  return quests;
}

float MicroEventsManager::GetDiscount(const ActiveMicroEvents& events, MicroEvent::Effect effect) {
  const auto* found = events.Find(effect);
  if (!found || !GetLevelFilter(found->first)) return 1;
  return 1 - found->first.EffectValue(*found->second);
}

int MicroEventsManager::CurrentLevel() {
  const UserProgress& progress = Lookups::Progress();
  if (Lookups::Configuration()->IsInCrownRun()) return progress.Tournaments->CrownRunLevelIndex.Value() + 1;
  return Lookups::Player().UseLevellessProgress() ? progress.LevellessIndex.Value()
                                                  : progress.CurrentLevelNumber();
}

bool MicroEventsManager::GetLevelFilter(const ActiveMicroEventData& event, std::optional<int> levelNumber) {
  using enum MicroEvent::LevelFilter;
  const int level = levelNumber ? *levelNumber : CurrentLevel();
  switch (event.levelFilter) {
    case None:
      return true;
    case Even:
      return level % 2 == 0;
    case Odd:
      return level % 2 != 0;
    case _5th:
      return level % 5 == 0;
    case _10th:
      return level % 10 == 0;
    case _25th:
      return level % 25 == 0;
    case _50th:
      return level % 50 == 0;
    case _100th:
      return level % 100 == 0;
    case Hard:
      return Lookups::Configuration()->IsHardLevel();
  }
  return false;
}

}  // namespace Quorvel
