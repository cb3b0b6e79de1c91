#include "model/album/PackDraw.h"

#include "base/Contains.h"
#include "base/Log.h"
#include "base/Random.h"
#include "base/Types.h"
#include "core/extension/GenericEnumerableExtension.h"

namespace Quorvel {
namespace {

using Rarity = CollectablesModel::Rarity;
using Sticker = DefinedCollectablesPack::Collectable;

// The rarities with the lightest first, each with the number that a draw must exceed.
class RarityLadder {
 public:
  explicit RarityLadder(const Collectables::Weights& weights) {
    float total = 0;
    for (const auto& [rarity, weight] : weights) total += static_cast<float>(std::max(weight, 0));
    for (const auto& [rarity, weight] : weights) {
      const float share = total > 0 ? static_cast<float>(std::max(weight, 0)) / total : 0;
      steps_.emplace_back(rarity, 1 - share);
    }
    std::ranges::stable_sort(steps_, std::ranges::greater(), &std::pair<Rarity, float>::second);
  }
  Rarity Draw(Random& random) const {
    for (const auto& [rarity, bound] : steps_) {
      if (random.NextDouble() > static_cast<double>(bound)) return rarity;
    }
    return steps_.empty() ? Rarity::Common : steps_.back().first;
  }

 private:
  std::vector<std::pair<Rarity, float>> steps_;
};

// A choice within one set.
struct Choice {
  Sticker Card;
  int Difference = 0;  // of its rarity from the wanted one
  int Held = 0;
};

class PackDraw {
 public:
  PackDraw(const Collectables& album, HeldStickers& held, Random& random)
      : album_(album), held_(held), random_(random) {}

  // None when the album has no sticker at all.
  std::optional<Sticker> DrawOne(Rarity rarity, bool isRarityAssured, std::optional<int> set, bool wantsNew) {
    std::vector<int> candidates = SetsWhere([&](int i) { return set ? Set(i).id == *set : Has(i, rarity); });
    const bool isAnySet = candidates.empty();
    if (isAnySet) candidates = SetsWhere([](int) { return true; });
    if (candidates.empty()) return {};
    if (set && !isAnySet && !Has(candidates.front(), rarity) && !std::exchange(isReported_, true))
      Log::Warning("Album {}: set {} has no {} sticker for a pack that draws from it alone.", album_.id, *set,
                   NameOf(rarity));
    if (!wantsNew) {
      const auto random = [&](int i) { return RandomElement(Nearest(i, rarity)); };
      return isAnySet ? Best(candidates, random, &ByDifference).Card : random(RandomElement(candidates)).Card;
    }
    if (!isRarityAssured) {
      const auto leastHeld = [&](int i) { return First(All(i, rarity), &ByHeldAndDifference); };
      return Best(candidates, leastHeld, &ByDifference).Card;
    }
    const auto leastHeld = [&](int i) { return First(Nearest(i, rarity), &ByHeldAndDifference); };
    return Best(candidates, leastHeld, &ByDifferenceAndHeld).Card;
  }

 private:
  // Of equal ones the first is taken.
  static int ByDifference(const Choice& choice) { return choice.Difference; }
  static std::pair<int, int> ByDifferenceAndHeld(const Choice& c) { return {c.Difference, c.Held}; }
  static std::pair<int, int> ByHeldAndDifference(const Choice& c) { return {c.Held, c.Difference}; }

  const Collectables::Set& Set(int i) const { return album_.sets[static_cast<std::size_t>(i)]; }
  bool Has(int i, Rarity rarity) const {
    return Contains(Set(i).cards, rarity, &CollectablesModel::BaseSet::Card::rarity);
  }
  template <class P>
  std::vector<int> SetsWhere(P predicate) const {
    std::vector<int> found;
    for (int i = 0; std::cmp_less(i, album_.sets.size()); ++i) {
      if (!Set(i).cards.empty() && predicate(i)) found.push_back(i);
    }
    return found;
  }

  std::vector<Choice> All(int set, Rarity rarity) const {
    std::vector<Choice> choices;
    for (int i = 0; std::cmp_less(i, Set(set).cards.size()); ++i) {
      const auto place = static_cast<std::size_t>(i);
      choices.push_back({{set, i},
                         std::abs(static_cast<int>(Set(set).cards[place].rarity) - static_cast<int>(rarity)),
                         held_[static_cast<std::size_t>(set)][place]});
    }
    return choices;
  }
  std::vector<Choice> Nearest(int set, Rarity rarity) const {
    std::vector<Choice> choices = All(set, rarity);
    const int least = std::ranges::min(choices, {}, &Choice::Difference).Difference;
    std::erase_if(choices, [least](const Choice& choice) { return choice.Difference > least; });
    return choices;
  }
  template <class T>
  T RandomElement(const std::vector<T>& list) {
    return Extension::RandomElement(list, random_);
  }
  template <class Order>
  static Choice First(const std::vector<Choice>& choices, Order order) {
    return *std::ranges::min_element(choices, {}, order);
  }
  template <class F, class Order>
  static Choice Best(const std::vector<int>& sets, F choose, Order order) {
    std::vector<Choice> choices;
    for (const int set : sets) choices.push_back(choose(set));
    return First(choices, order);
  }

  const Collectables& album_;
  HeldStickers& held_;
  Random& random_;
  bool isReported_ = false;
};

}  // namespace

HeldStickers NoStickers(const Collectables& album) {
  HeldStickers held;
  for (const Collectables::Set& set : album.sets) held.emplace_back(set.cards.size());
  return held;
}

std::vector<Sticker> GetCardsFromPack(const CollectablesModel::CardPack& pack, const Collectables& album,
                                      HeldStickers& held, Random& random, const PackWishes& wishes) {
  const auto* weights = album.probabilities.Find(pack.type);
  if (wishes.Live && wishes.Live->probabilities) weights = &*wishes.Live->probabilities;
  const RarityLadder ladder(weights ? *weights : Collectables::Weights());
  const auto& assurances =
      wishes.Live && wishes.Live->assurances ? *wishes.Live->assurances : pack.assurances;

  PackDraw draw(album, held, random);
  std::vector<Sticker> drawn;
  constexpr int most = 50;
  for (int i = 0; i < std::min(pack.cardsCount, most); ++i) {
    const bool isAssured = std::cmp_less(i, assurances.size());
    const auto assurance =
        isAssured ? assurances[static_cast<std::size_t>(i)] : CollectablesModel::CardPack::Assurance();
    const Rarity rarity = assurance.rarity ? *assurance.rarity : ladder.Draw(random);
    const bool wantsNew = assurance.newOne || i < wishes.HasNew.value_or(0);
    const auto set = wishes.SetOverride ? wishes.SetOverride : assurance.setId;
    const auto card = draw.DrawOne(rarity, assurance.rarity.has_value(), set, wantsNew);
    if (!card) break;
    ++held[static_cast<std::size_t>(card->setId)][static_cast<std::size_t>(card->cardId)];
    drawn.push_back(*card);
  }
  std::ranges::stable_sort(drawn, {}, [&](const Sticker& card) {
    return album.sets[static_cast<std::size_t>(card.setId)]
        .cards[static_cast<std::size_t>(card.cardId)]
        .rarity;
  });
  return drawn;
}

}  // namespace Quorvel
