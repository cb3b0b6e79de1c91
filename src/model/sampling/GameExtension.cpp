#include "model/sampling/GameExtension.h"

#include <cmath>
#include <stdexcept>

#include "core/extension/GenericEnumerableExtension.h"

namespace Quorvel::Sampling {
namespace {

constexpr int MostPurchases = 100;  // more mean that the level cannot be won

int PriceOf(const std::optional<int>& price, const char* what) {
  if (!price) throw std::runtime_error(fmt::format("the current cost has no {} price", what));
  return *price;
}

// One play. Finds out what to do next from the rules alone.
class Player {
 public:
  Player(Game& game, const SampleParameter& parameter, const Cost& cost, const Spending& spending)
      : game_(game), parameter_(parameter), cost_(cost), spending_(spending) {}

  PlayResult Play() {
    Spend(GetCurrentGoldCosts(parameter_, cost_));
    const bool won = PlayToTheEnd();
    return {won, game_.Board().BoardClearance(), static_cast<double>(game_.Score().CurrentScore),
            static_cast<double>(game_.Chest().Gold()), static_cast<double>(countedDraws_)};
  }

 private:
  bool PlayToTheEnd() {
    for (;;) {
      const Card* top = game_.Waste().Top();
      if (top) {
        std::vector<Card*> candidates = game_.Board().SamplerPlayableCards();
        std::erase_if(candidates, [top](const Card* card) { return !top->CanBePlayedWith(*card); });
        if (!candidates.empty()) {
          if (game_.PlayBoardCard(Extension::Random(candidates)->Id)) return true;
          continue;
        }
      }
      if (!TryPreventLose()) return game_.State() == GameState::Won;
    }
  }

  bool TryPreventLose() {
    if (game_.State() == GameState::Won) return false;
    if (!game_.Stock().IsEmpty()) {
      game_.DrawStockCard();
      return true;
    }
    const bool isClose = game_.Board().BoardClearance() >= parameter_.CloseClearance;
    switch (parameter_.PlayType) {
      case PlayType::DontBuy:
        return false;
      case PlayType::OnlyBuyDrawCardsOnceWhenClose:
        return isClose && cardDrawCount_ == 0 && BuyStockCards();
      case PlayType::OnlyBuyDrawCardsOnce:
        return cardDrawCount_ == 0 && BuyStockCards();
      case PlayType::BuyDrawCardsUntilWon:
        if (cardDrawCount_ > MostPurchases) throw std::runtime_error("Can Not Win");
        if (parameter_.SampleType == SampleType::RequiredDrawsClearance &&
            game_.Board().BoardClearance() > parameter_.StartDrawCountsClearance) {
          ++countedDraws_;
        }
        return BuyStockCards();
      case PlayType::OnlyBuyWildcardOnceWhenClose:
        return isClose && wildcardCount_ == 0 && BuyWildcard();
      case PlayType::OnlyBuyWildcardOnce:
        return wildcardCount_ == 0 && BuyWildcard();
      case PlayType::BuyWildcardsUntilWon:
        if (wildcardCount_ > MostPurchases) throw std::runtime_error("Can Not Win");
        return BuyWildcard();
    }
    return false;
  }

  bool BuyStockCards() {
    if (cost_.cardDraw.empty()) throw std::runtime_error("the current cost has no card-draw prices");
    game_.DrawNewCards(false, false);
    Spend(cost_.cardDraw[std::min(static_cast<std::size_t>(cardDrawCount_), cost_.cardDraw.size() - 1)]);
    ++cardDrawCount_;
    game_.DrawStockCard();
    return true;
  }
  bool BuyWildcard() {
    game_.AddWildcard();
    Spend(PriceOf(cost_.wildcard, "wildcard"));
    ++wildcardCount_;
    return true;
  }
  void Spend(int gold) { spending_.Set(spending_.Get() + gold); }

  Game& game_;
  const SampleParameter& parameter_;
  const Cost& cost_;
  const Spending& spending_;
  int cardDrawCount_ = 0, countedDraws_ = 0, wildcardCount_ = 0;
};

}  // namespace

PlayResult PlayWithParameters(Game& game, const SampleParameter& sampleParameter, const Cost& cost,
                              const Spending& spending) {
  return Player(game, sampleParameter, cost, spending).Play();
}

int GetCurrentGoldCosts(const SampleParameter& sampleParameter, const Cost& cost) {
  const double factor = sampleParameter.IsCrownRunLevel ? sampleParameter.CrownRunFactor : 1;
  return static_cast<int>(std::nearbyint(PriceOf(cost.levelEntry, "entry") * factor));
}

int GetStockCardCount(const GameDefinition& gameDefinition, Random random) {
  const auto stock = Game::GetStockDefinition(&gameDefinition, ArtTuning(), random);
  return stock ? stock->CardCount : 0;
}

}  // namespace Quorvel::Sampling
