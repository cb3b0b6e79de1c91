#include "model/sampling/Person.h"

#include "base/Contains.h"
#include "core/extension/GenericEnumerableExtension.h"

namespace Quorvel::Sampling {
namespace {

// The runs that can be played over the cards whose faces are seen. A card's place in the list is its bit.
class Outlook {
 public:
  explicit Outlook(Game& game) : game_(game) {
    const Board& board = game.Board();
    cards_ = board.AllCards();
    if (cards_.size() > 64) cards_.resize(64);
    const CardList open = board.PlayableCardsEvenIfConnected();
    for (const Card* card : cards_) {
      const bool isSeen = card->IsFrontSideAlways || Contains(open, card->Id);
      canBeRun_.push_back(isSeen && Is<ValueCard>(card) && !board.IsCardRestricted(*card) &&
                          card->FlameStrength() <= 1);
      std::uint64_t& covers = covers_.emplace_back();
      for (std::size_t other = 0; other < cards_.size(); ++other) {
        if (Contains(card->BlockingMyselfCardIds, cards_[other]->Id)) covers |= Bit(other);
      }
    }
  }

  // Of a tap on a card that fits: about how many cards it clears.
  double WorthOf(const Card& card, int sees) {
    const auto place = static_cast<std::size_t>(std::ranges::find(cards_, &card) - cards_.begin());
    if (place == cards_.size()) return 0;
    looks_ = 0;
    if (card.HasUncompletedConstraint()) {  // takes the card from the waste, and the one below goes on
      const CardList& waste = game_.Waste().Cards();
      return 1 + (waste.size() > 1 ? BestRun(*waste[waste.size() - 2], 0, sees - 1) : 0);
    }
    if (!Is<ValueCard>(card)) return 0;  // wildcards are kept for when nothing else fits
    return Follow(place, 0, sees);
  }

 private:
  static constexpr std::uint64_t Bit(std::size_t place) { return std::uint64_t(1) << place; }

  double Follow(std::size_t place, std::uint64_t cleared, int sees) {
    cleared |= Bit(place);
    double worth = 1;
    for (std::size_t i = 0; i < cards_.size(); ++i) {
      const bool isFreed = (covers_[i] & Bit(place)) && !(covers_[i] & ~cleared);
      if (isFreed && !canBeRun_[i]) ++worth;  // who knows what turns up
    }
    return worth + BestRun(*cards_[place], cleared, sees - 1);
  }

  double BestRun(const Card& top, std::uint64_t cleared, int sees) {
    double best = 0;
    for (std::size_t i = 0; sees > 0 && i < cards_.size(); ++i) {
      const bool isOpen = !(cleared & Bit(i)) && !(covers_[i] & ~cleared);
      if (!isOpen || !canBeRun_[i] || !top.CanBePlayedWith(*cards_[i])) continue;
      if (++looks_ > mostLooks) break;
      best = std::max(best, Follow(i, cleared, sees));
    }
    return best;
  }

  static constexpr int mostLooks = 3'000;  // for one tap, on boards that lie wide open
  Game& game_;
  CardList cards_;
  std::vector<bool> canBeRun_;
  std::vector<std::uint64_t> covers_;
  int looks_ = 0;
};

const Card& Choose(Game& game, const CardList& matches, const Skill& skill) {
  Random& dice = Random::Shared();
  if (matches.size() == 1 || dice.NextDouble() >= skill.Plans) return *Extension::Random(matches);
  Outlook outlook(game);
  const Card* best = matches.front();
  double most = -1;
  for (const Card* card : matches) {
    const double worth = outlook.WorthOf(*card, skill.Sees) + 0.01 * dice.NextDouble();  // of equal ones any
    if (worth <= most) continue;
    best = card;
    most = worth;
  }
  return *best;
}

// False when nothing fitted, or when the tap moved nothing and would do so for ever.
bool PlayCard(Game& game, const Skill& skill, Attempt& attempt) {
  const CardList matches = game.Board().Matches();
  if (matches.empty()) return false;
  if (matches.size() > 1) ++attempt.Choices;
  const int id = Choose(game, matches, skill).Id;
  const Card* top = game.Waste().Top();
  return game.PlayBoardCard(id) || game.Waste().Top() != top || !game.Board().HasCard(id);
}

}  // namespace

const Card* ChooseCard(Game& game, const Skill& skill) {
  const CardList matches = game.Board().Matches();
  return matches.empty() ? nullptr : &Choose(game, matches, skill);
}

Attempt PlayLevel(Game& game, const Skill& skill, const std::function<bool()>& getHelp) {
  Attempt attempt;
  int blank = 0;
  while (game.State() != GameState::Won) {
    if (PlayCard(game, skill, attempt)) continue;
    if (game.Stock().IsEmpty()) {
      if (!getHelp || !getHelp()) break;
      continue;
    }
    const int cards = game.Board().CardCount();
    const bool fits =
        game.DrawStockCard() || game.Board().CardCount() < cards || game.Board().HasPlayableMatch();
    ++attempt.Draws;
    attempt.FittingDraws += fits;
    blank = fits ? 0 : blank + 1;
    attempt.LongestBlank = std::max(attempt.LongestBlank, blank);
  }
  attempt.IsWon = game.State() == GameState::Won;
  attempt.CardsLeft = game.Board().CardCount();
  attempt.Gold = game.Chest().Gold();
  return attempt;
}

Attempt TryLevel(const GameDefinition& level, int index, const LevelValues& values, const Skill& skill,
                 int seed, std::shared_ptr<ResultQueue> records) {
  Extension::SeedRandom(static_cast<std::uint64_t>(seed));
  Random stockSize(static_cast<std::uint64_t>(index));
  GameParameters parameters;
  parameters.gameDefinition = &level;
  parameters.viewQueue = std::move(records);
  parameters.stockCardCountRandom = &stockSize;
  parameters.levelTuning = values.Tuning.For(index);
  parameters.levelReward = values.Tuning.levelReward;
  parameters.comboReward = values.Tuning.comboReward;
  parameters.actionCountToFlameMove =
      values.ActionCountToFlameMove.value_or(parameters.actionCountToFlameMove);
  const double entry = values.Tuning.cost.levelEntry.value_or(0);
  const double highest = parameters.levelTuning.HighestTarget(level.Board->Cards.size());
  parameters.artParameter = ArtParameter::ForLevel([entry] { return entry; }, entry * UsualTargetFactor,
                                                   ArtSystem::GetTargetValue(0, highest));
  parameters.artParameter.ArtTuning = values.Luck;
  Game game(std::move(parameters));
  return PlayLevel(game, skill);
}

}  // namespace Quorvel::Sampling
