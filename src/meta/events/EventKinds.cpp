#include "meta/events/EventKinds.h"

#include "core/Logger.h"
#include "meta/battlepass/BattlePass.h"
#include "meta/battlepass/BattlePassSetting.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/events/PlayApartSetting.h"
#include "meta/events/PlayApartTogether.h"
#include "meta/events/theme/Theme.h"
#include "meta/events/theme/ThemeSetting.h"
#include "meta/events/WinStreak.h"
#include "meta/events/WinStreakSetting.h"
#include "meta/piggy/PiggyBank.h"
#include "meta/piggy/PiggyBankSetting.h"
#include "player/configuration/ConfiguredItems.h"
#include "player/UserProgress.h"

namespace Quorvel {
namespace {

template <class Record>
QuorvelEventPointer Read(const Json& entry) {
  return ReadConfiguredItem<Record>(entry);
}
// Without levels it would be over at once, and pay its last reward.
template <>
QuorvelEventPointer Read<BattlePass>(const Json& entry) {
  auto pass = ReadConfiguredItem<BattlePass>(entry);
  if (!pass || !pass->pointsRequired.empty()) return pass;
  Logger::Log(LogCode::ConfigurationLoadError, "a battle pass without pointsRequired", pass->id);
  return nullptr;
}

template <class Record, auto Setting>
constexpr EventKind Kind(EventTypes type, bool isForPlayers) {
  return {type, &Read<Record>, [](UserProgress& progress) -> EventSetting& { return *(progress.*Setting); },
          isForPlayers};
}

constexpr EventKind kinds[] = {
    Kind<WinStreak, &UserProgress::WinStreak>(EventTypes::WinStreak, true),
    Kind<PlayApartTogether, &UserProgress::PlayApart>(EventTypes::PlayApartTogether, true),
    Kind<PiggyBank, &UserProgress::PiggyBank>(EventTypes::PiggyBank, true),
    Kind<Theme, &UserProgress::Theme>(EventTypes::Theme, true),
    Kind<BattlePass, &UserProgress::BattlePass>(EventTypes::BattlePass, true),
    Kind<BoardGame, &UserProgress::BoardGame>(EventTypes::BoardGame, false),
};

}  // namespace

std::vector<EventSetting*> UserProgress::Events() {
  std::vector<EventSetting*> settings;
  for (const EventKind& kind : kinds) {
    if (kind.IsForPlayers) settings.push_back(&kind.SettingOf(*this));
  }
  return settings;
}

std::span<const EventKind> EventKinds() { return kinds; }

const EventKind* FindEventKind(std::optional<EventTypes> type) {
  const auto kind = std::ranges::find_if(kinds, [type](const EventKind& one) { return one.Type == type; });
  return kind == std::end(kinds) ? nullptr : kind;
}

}  // namespace Quorvel
