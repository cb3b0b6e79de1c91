#include "model/sampling/GameExtension.h"

#include "core/extension/GenericEnumerableExtension.h"
#include "model/Game.h"

namespace Quorvel::Sampling {
namespace {

constexpr int MaxPurchases = 100;  // more say that a level cannot be won

class AutoPlayer {
 public:
  AutoPlayer(Game& game, const SampleParameter& parameter, const Cost& cost, double& spending)
      : game_(game), parameter_(parameter), cost_(cost), spending_(spending) {}

  std::expected<PlayResult, std::string> Play() {
    const auto entry = GetCurrentGoldCosts(parameter_, cost_);
    if (!entry) return std::unexpected("There is no price for a level");
    spending_ += *entry;
    bool won = false;
    while (!won) {
      if (PlayAnyMatch(won)) continue;
      const auto goesOn = TryPreventLose();
      if (!goesOn) return std::unexpected(goesOn.error());
      if (!*goesOn) break;
      won = game_.State() == GameState::Won;  // a drawn special card can clear the last cards
    }
    return PlayResult{won, game_.Board().BoardClearance(), static_cast<double>(game_.Score().CurrentScore),
                      static_cast<double>(game_.Chest().Gold()), countedDraws_};
  }

 private:
  using GoesOn = std::expected<bool, std::string>;

  // False when there was nothing to play, or when the tap moved nothing and would do so for ever.
  bool PlayAnyMatch(bool& won) {
    const CardList matches = game_.Board().Matches();
    if (matches.empty()) return false;
    const int cardId = Extension::Random(matches)->Id;
    const Card* top = game_.Waste().Top();
    won = game_.PlayBoardCard(cardId);
    return won || game_.Waste().Top() != top || !game_.Board().HasCard(cardId);
  }

  GoesOn TryPreventLose() {
    if (!game_.Stock().IsEmpty()) {
      game_.DrawStockCard();
      return true;
    }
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

  GoesOn BuyDrawCards() {
    if (cost_.cardDraw.empty()) return std::unexpected("There is no price for new stock cards");
    const auto last = cost_.cardDraw.size() - 1;
    game_.DrawNewCards(false, false);
    spending_ += cost_.cardDraw[std::min(static_cast<std::size_t>(cardDrawCount_), last)];
    ++cardDrawCount_;
    game_.DrawStockCard();
    return true;
  }

  GoesOn BuyWildcard() {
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
  return AutoPlayer(game, parameter, cost, spending).Play();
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
