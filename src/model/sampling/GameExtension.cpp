#include "model/sampling/GameExtension.h"

#include "model/Game.h"
#include "model/sampling/Person.h"

namespace Quorvel::Sampling {
namespace {

constexpr int MaxPurchases = 100;  // more say that a level cannot be won

// What the player buys when nothing fits any more, by its policy.
class Shopper {
 public:
  Shopper(Game& game, const SampleParameter& parameter, const Cost& cost, double& spending)
      : game_(game), parameter_(parameter), cost_(cost), spending_(spending) {}

  int CountedDraws() const { return countedDraws_; }

  // Whether the play goes on.
  std::expected<bool, std::string> Buy() {
    const bool isClose = !(game_.Board().BoardClearance() < parameter_.CloseClearance);
    switch (parameter_.PlayType) {
      case PlayType::DontBuy:
        return false;
      case PlayType::OnlyBuyDrawCardsOnce:
        return cardDrawCount_ == 0 ? BuyDrawCards() : false;
      case PlayType::OnlyBuyDrawCardsOnceWhenClose:
        return isClose && cardDrawCount_ == 0 ? BuyDrawCards() : false;
      case PlayType::BuyDrawCardsUntilWon:
        if (cardDrawCount_ > MaxPurchases) return std::unexpected("Can Not Win");
        if (parameter_.SampleType == SampleType::RequiredDrawsClearance &&
            game_.Board().BoardClearance() > parameter_.StartDrawCountsClearance)
          ++countedDraws_;
        return BuyDrawCards();
      case PlayType::OnlyBuyWildcardOnce:
        return wildcardCount_ == 0 ? BuyWildcard() : false;
      case PlayType::OnlyBuyWildcardOnceWhenClose:
        return isClose && wildcardCount_ == 0 ? BuyWildcard() : false;
      case PlayType::BuyWildcardsUntilWon:
        if (wildcardCount_ > MaxPurchases) return std::unexpected("Can Not Win");
        return BuyWildcard();
    }
    return false;
  }

 private:
  std::expected<bool, std::string> BuyDrawCards() {
    if (cost_.cardDraw.empty()) return std::unexpected("There is no price for new stock cards");
    const auto last = cost_.cardDraw.size() - 1;
    game_.DrawNewCards(false, false);
    spending_ += cost_.cardDraw[std::min(static_cast<std::size_t>(cardDrawCount_), last)];
    ++cardDrawCount_;
    game_.DrawStockCard();
    return true;
  }

  std::expected<bool, std::string> BuyWildcard() {
    if (!cost_.wildcard) return std::unexpected("There is no price for a wildcard");
    game_.AddWildcard();
    spending_ += *cost_.wildcard;
    ++wildcardCount_;
    return true;
  }

  Game& game_;
  const SampleParameter& parameter_;
  const Cost& cost_;
  double& spending_;
  int cardDrawCount_ = 0, countedDraws_ = 0, wildcardCount_ = 0;
};

}  // namespace

std::expected<PlayResult, std::string> PlayWithParameters(Game& game, const SampleParameter& parameter,
                                                          const Cost& cost, double& spending) {
  const auto entry = GetCurrentGoldCosts(parameter, cost);
  if (!entry) return std::unexpected("There is no price for a level");
  spending += *entry;
  Shopper shopper(game, parameter, cost, spending);
  std::string fault;
  const Attempt attempt = PlayLevel(game, playsAnyhow, [&] {
    const auto goesOn = shopper.Buy();
    if (!goesOn) fault = goesOn.error();
    return goesOn.value_or(false);
  });
  if (!fault.empty()) return std::unexpected(fault);
  return PlayResult{attempt.IsWon, game.Board().BoardClearance(),
                    static_cast<double>(game.Score().CurrentScore), attempt.Gold, shopper.CountedDraws()};
}

std::optional<int> GetCurrentGoldCosts(const SampleParameter& parameter, const Cost& cost) {
  if (!cost.levelEntry) return std::nullopt;
  const double factor = parameter.IsCrownRunLevel ? parameter.CrownRunFactor : 1;
  return static_cast<int>(std::nearbyint(*cost.levelEntry * factor));
}

int GetStockCardCount(const GameDefinition& definition, Random& random) {
  const auto stock = Game::GetStockDefinition(&definition, ArtTuning(), random);
  return stock ? stock->CardCount : 0;
}

}  // namespace Quorvel::Sampling
