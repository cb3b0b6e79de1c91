/*
 * Draws which reward bundles lie on which tiles of a board, keeping those that already lie there.
 * The tiles outside the finish and those in it are two zones, each with the rule nearest to the
 * current try. Within a zone every colour has its own share of tiles and its own budget, filled by
 * random picks that avoid repeats as long as they can. placed_ carries the result along, so a tile
 * taken by one colour is not free for the next.
 */
#include "meta/boardgame/BoardRewards.h"

#include "base/Contains.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "framework/config/GameConfiguration.h"
#include "meta/collectables/Album.h"
#include "player/Bundles.h"
#include "player/Player.h"

namespace Quorvel {
namespace {

bool HasDice(const Bundle& bundle) { return bundle.goods.Contains(GoodTypes::Dice); }

// Its first pack and its first good: the pack is what players see of it.
std::vector<std::string> ItemsOf(const Bundle& bundle) {
  std::vector<std::string> items;
  const auto addFirst = [&](std::string_view kind, const auto& amounts) {
    for (const auto& [item, amount] : amounts) {
      if (amount <= 0) continue;
      items.push_back(fmt::format("{} {}", kind, static_cast<int>(item)));
      return;
    }
  };
  // The pack comes first when there is one, and ChooseFor compares only the first entry.
  addFirst("pack", bundle.cardPacks);
  addFirst("good", UpdatedGoldCopy(bundle, 0).goods);
  return items;
}

}  // namespace

PlacedRewards BoardRewards::Draw(const BoardGame::SubChapter& board, int attempt, PlacedRewards placed,
                                 std::span<const FTUE_Step> lesson) {
  placed_ = std::move(placed);
  Fill(false, board.rewardsRulesRegular, attempt, lesson);
  Fill(true, board.rewardsRulesFinish, attempt, lesson);
  return std::move(placed_);
}

void BoardRewards::Fill(bool isFinish, const std::vector<std::string>& ruleIds, int attempt,
                        std::span<const FTUE_Step> lesson) {
  Zone zone;
  for (int tile = 1; tile < path_.LastStep(); ++tile) {
    if (path_.AtStep(tile).IsFinish == isFinish) zone.tiles.push_back(tile);
  }
  // Counted before the lesson takes tiles out, so the fill share still refers to the whole zone.
  zone.count = static_cast<int>(zone.tiles.size());
  for (const FTUE_Step& step : lesson) {
    const auto tile = std::ranges::find(zone.tiles, step.tileIndex);
    if (tile == zone.tiles.end() || step.rewardType == FTUERewardTypes::None) continue;
    if (step.rewardType == FTUERewardTypes::Empty) {
      zone.tiles.erase(tile);
    } else {
      zone.forced.push_back(step);
    }
  }

  // The rule that is meant for the nearest lap.
  const GameConfigurationWrapper& configuration = *player_.Configuration();
  const BoardGame::Rewards* rule = nullptr;
  const auto distance = [attempt](const BoardGame::Rewards& one) { return std::abs(attempt - one.tryIndex); };
  for (const BoardGame::Rewards& one : BoardGame::ConfigValues::Of(configuration).rewards) {
    if (!Contains(ruleIds, one.ruleId) || !configuration.IsInSegment(one.segmentationId)) continue;
    // On a tie the earlier rule stays: at try 2, rules for tries 1 and 3 are equally far, and the
    // first one listed wins.
    if (!rule || distance(one) < distance(*rule)) rule = &one;
  }
  if (!rule || zone.count == 0) return;
  using enum BoardGame::RewardType;
  for (const auto& [type, color] :
       {std::pair(Regular, RewardColor::Regular), {Medium, RewardColor::Medium}, {Top, RewardColor::Top}}) {
    if (const BoardGame::RewardConfig* config = rule->rewards.Find(type)) FillColor(zone, *config, color);
  }
}

BoardRewards::Candidates BoardRewards::CandidatesOf(const BoardGame::RewardConfig& rule) const {
  Candidates candidates;
  for (const std::string& id : rule.bundles) {
    const auto bundle = player_.Configuration()->GetBundleById(id, true);
    if (!bundle || (HasPacksOnly(*bundle) && !Album::CanGrantStickerPacks()) ||
        (HasDice(*bundle) && !CanGrantDice()))
      continue;
    candidates.push_back({bundle, DollarValueOf(*bundle), ItemsOf(*bundle)});
  }
  return candidates;
}

const BoardRewards::Candidate* BoardRewards::Choose(const Candidates& candidates, Decimal budget,
                                                    const Filter& fits) {
  std::vector<const Candidate*> choice;
  for (const Candidate& one : candidates) {
    if (one.worth <= budget && fits(one)) choice.push_back(&one);
  }
  return choice.empty() ? nullptr : Extension::RandomElement(choice, random_);
}

const BoardRewards::Candidate* BoardRewards::ChooseFor(const Zone& zone, const Candidates& candidates,
                                                       Decimal budget) {
  const auto isUnused = [&](const Candidate& one) { return !zone.usedBundles.contains(one.bundle->id); };
  const auto isNew = [&](const Candidate& one) {
    return isUnused(one) && (one.items.empty() || !zone.usedItems.contains(one.items.front()));
  };
  // Each filter is looser than the one before: new item and bundle, new bundle, anything within
  // the budget.
  for (const Filter& filter :
       {Filter(isNew), Filter(isUnused), Filter([](const Candidate&) { return true; })}) {
    if (const Candidate* chosen = Choose(candidates, budget, filter)) return chosen;
  }
  return nullptr;
}

void BoardRewards::FillColor(Zone& zone, const BoardGame::RewardConfig& rule, RewardColor color) {
  // What already lies in this colour uses up count and budget: with 3 wanted for 10 dollars and
  // one lying worth 4, two more are drawn for 6.
  int lying = 0;
  Decimal budget = Decimal::FromDouble(rule.dollarValue);
  for (const int tile : zone.tiles) {
    const auto placed = placed_.find(tile);
    if (placed == placed_.end() || placed->second.Color != color) continue;
    ++lying;
    if (const auto bundle = player_.Configuration()->GetBundleById(placed->second.BundleId, true))
      budget = budget - DollarValueOf(*bundle);
  }
  // A zone of 17 tiles with a fill of 20 gives 3.4, so 3.
  const int wanted = static_cast<int>(std::lround(static_cast<float>(zone.count * rule.fill) / 100.0f));
  // Waiting lesson steps raise the number of tries when the fill asks for fewer.
  const int target = std::max(wanted - lying, static_cast<int>(zone.forced.size()));
  if (target <= 0 || budget <= Decimal()) return;

  std::vector<int> free;
  std::ranges::copy_if(zone.tiles, std::back_inserter(free),
                       [this](int tile) { return !placed_.contains(tile); });
  Extension::Shuffle(free, random_);
  const Candidates candidates = CandidatesOf(rule);
  // Counts tries, not rewards, so fewer than target may be placed.
  for (int attempt = 0; attempt < target && !free.empty(); ++attempt) {
    const Candidate* chosen = ChooseFor(zone, candidates, budget);
    // Nothing fits the budget; a waiting lesson step is kept for a later colour.
    if (!chosen) continue;
    auto tile = std::prev(free.end());
    if (!zone.forced.empty()) {
      const FTUE_Step step = zone.forced.front();
      // Taken off before the choice is known, so a step that can't be met isn't tried again.
      zone.forced.erase(zone.forced.begin());
      const bool wantsDice = step.rewardType == FTUERewardTypes::Dice;
      // Replaces the pick above: dice when the step wants them, otherwise a bundle without dice
      // that isn't packs only. Repeats are allowed here.
      chosen = Choose(candidates, budget, [&](const Candidate& one) {
        return HasDice(*one.bundle) == wantsDice && (wantsDice || !HasPacksOnly(*one.bundle));
      });
      const auto its = std::ranges::find(free, step.tileIndex);
      if (!chosen) {
        // No bundle suits the step, so its tile gets nothing else of this colour.
        if (its != free.end()) free.erase(its);
        continue;
      }
      // If the lesson's tile is already taken, the random one from the end of the shuffled list
      // stands in.
      if (its != free.end()) tile = its;
    }
    budget = budget - chosen->worth;
    placed_[*tile] = {chosen->bundle->id, color};
    free.erase(tile);
    // Remembered for the whole zone, so later colours avoid these too.
    zone.usedBundles.insert(chosen->bundle->id);
    zone.usedItems.insert(chosen->items.begin(), chosen->items.end());
  }
}

}  // namespace Quorvel
