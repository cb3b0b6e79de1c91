/*
 * Turns a list of boosters into card definitions and hands them to the board group by group. The
 * list first loses values out of range, then its stock boosters are merged, its wild ones grouped
 * and the groups put in flying order; only then do the definitions get their ids. The helpers work
 * on plain lists and know nothing of the game, so UseBoosters alone touches the board, the undo
 * points and the win check.
 */
#include "model/Game.h"

// The boosters of a win streak, placed as cards at the start of a level.
namespace Quorvel {
namespace {

constexpr int firstBoosterId = 5000;
constexpr int largestPlus = 5;
using Group = std::vector<Booster>;

// Tests the upper bound alone, so a value below Plus1 would pass: UseBoosters removes those first.
bool IsPlus(Booster booster) { return booster <= Booster::Plus5; }
bool IsWild(Booster booster) {
  return booster == Booster::Wildcard || booster == Booster::WildRed || booster == Booster::WildBlack;
}

std::shared_ptr<CardDefinition> GetBoosterDefinition(Booster booster, int id, int drawId) {
  std::shared_ptr<CardDefinition> definition;
  const auto make = [&]<class T>(std::shared_ptr<T> made) -> T& {
    definition = made;
    return *made;
  };
  const auto color = [](CardColor color) { return ValueCardDataFilter(std::nullopt, std::nullopt, color); };
  switch (booster) {
    case Booster::Wildcard:
      make(std::make_shared<WildCardDefinition>()).HasGoldRim = true;
      break;
    case Booster::WildRed:
      make(std::make_shared<WildCardDefinition>()).Filter = color(CardColor::Red);
      break;
    case Booster::WildBlack:
      make(std::make_shared<WildCardDefinition>()).Filter = color(CardColor::Black);
      break;
    case Booster::Gold:
      make(std::make_shared<GoldCardDefinition>()).Amount = 200;
      break;
    case Booster::Wand:
      make(std::make_shared<ClearCardsCardDefinition>()).Type = ClearCardsType::MagicWand;
      break;
    case Booster::Arrow:
      make(std::make_shared<ClearCardsCardDefinition>()).Type = ClearCardsType::SuitClearer;
      break;
    default:
      if (!IsPlus(booster)) return nullptr;
      // The enumerator is one less than the cards it stands for: Plus3 has the value 2 and changes
      // the stock by 3.
      make(std::make_shared<StockModifierCardDefinition>()).StockChangeAmount = static_cast<int>(booster) + 1;
  }
  definition->Id = id;
  definition->View.DrawingOrder = drawId;
  definition->IsFrontSideAlways = true;
  return definition;
}

// As few and as large ones as give the same number of cards.
void CombinePlusNBoosters(std::vector<Booster>& boosters) {
  int remaining = 0;
  for (const Booster booster : boosters) {
    if (IsPlus(booster)) remaining += static_cast<int>(booster) + 1;
  }
  std::vector<Booster> combined;
  for (const Booster booster : boosters) {
    if (!IsPlus(booster)) {
      combined.push_back(booster);
    } else if (remaining > 0) {
      // Plus3, Wildcard, Plus4 add up to 7 and become Plus5, Wildcard, Plus2. Once the sum is used
      // up, the plus boosters left over are dropped.
      const int cards = std::min(remaining, largestPlus);
      remaining -= cards;
      combined.push_back(static_cast<Booster>(cards - 1));
    }
  }
  boosters = std::move(combined);
}

// Wild boosters come together, up to five at a time, at the place of the first one.
std::vector<Group> CombineWildGroups(const std::vector<Booster>& boosters) {
  std::vector<Group> groups;
  // An index, not a reference, since push_back can move the groups.
  std::size_t open = 0;
  bool isOpen = false;
  for (const Booster booster : boosters) {
    // Wand, Wildcard, Plus2, WildRed gives three groups: Wand, then Wildcard with WildRed, then
    // Plus2. A sixth wild one opens a new group, which takes those after it.
    if (IsWild(booster) && isOpen && groups[open].size() < 5) {
      groups[open].push_back(booster);
      continue;
    }
    if (IsWild(booster)) {
      open = groups.size();
      isOpen = true;
    }
    groups.push_back({booster});
  }
  return groups;
}

// The order in which they come flying. Only four and five of them have one of their own.
void ReorderList(std::vector<Group>& groups) {
  static constexpr std::array four{0, 3, 1, 2};
  static constexpr std::array five{0, 3, 1, 4, 2};
  const std::span<const int> order = groups.size() == 4   ? std::span<const int>(four)
                                     : groups.size() == 5 ? std::span<const int>(five)
                                                          : std::span<const int>();
  std::vector<Group> ordered;
  // A place may occur just once in its table, as its group is moved out. Groups A B C D come as A
  // D B C; for counts without a table the new list stays empty and the old one is kept.
  for (const int place : order) ordered.push_back(std::move(groups[static_cast<std::size_t>(place)]));
  if (!ordered.empty()) groups = std::move(ordered);
}

}  // namespace

void Game::UseBoosters(std::vector<Booster> boosters, WinStreakType streakType) {
  if (state_ == GameState::Won) return;
  std::erase_if(boosters,
                [](Booster booster) { return booster < Booster::Plus1 || booster > Booster::Arrow; });
  CombinePlusNBoosters(boosters);
  std::vector<Group> groups;
  if (std::ranges::count_if(boosters, IsWild) < 2 || streakType == WinStreakType::Juggling) {
    for (const Booster booster : boosters) groups.push_back({booster});
  } else {
    groups = CombineWildGroups(boosters);
  }
  ReorderList(groups);

  // Counts over all groups, so ids run on from 5000 without a repeat while the drawing order falls
  // 0, -1, -2.
  int made = 0;
  for (std::size_t i = 0; i < groups.size(); ++i) {
    CardDefinitionList cards;
    for (const Booster booster : groups[i]) {
      cards.push_back(GetBoosterDefinition(booster, firstBoosterId + made, -made));
      ++made;
    }
    board_->AddBoosterCardsInternal(cards, groups[i], static_cast<int>(i), static_cast<int>(groups.size()),
                                    streakType);
    ClearUndoHistory();
  }
  CheckForWin();  // arrows and wands can clear a small board
}

}  // namespace Quorvel
