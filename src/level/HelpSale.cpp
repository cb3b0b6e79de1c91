#include "level/HelpSale.h"

#include "analytics/records/GameRecords.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"

namespace Quorvel {

bool Help::CanBePaid() const {
  const UserConsumables& wallet = Lookups::Wallet();
  return wallet.CountOf(Good) > 0 || wallet.CountOf(GoodTypes::Gold) >= FinalCost;
}

bool HelpSale::Sell(const Help& help) {
  if (!help.CanBePaid()) return false;
  const bool isOwned = Lookups::Wallet().CountOf(help.Good) > 0;
  if (Pay(help, isOwned ? help.Good : GoodTypes::Gold, help.IsFree ? 0 : isOwned ? 1 : help.FinalCost)) {
    help.OnSuccess();
  } else if (help.OnFailure) {
    help.OnFailure();
  }
  return true;
}

bool HelpSale::Pay(const Help& help, GoodTypes fee, int amount) {
  const bool isOwned = fee == help.Good;
  const std::string good(NameOf(help.Good));
  const std::string immediate(NameOf(help.Immediate));
  const auto record = GrantRecord("LevelAction" + (isOwned ? good : immediate), "LevelAction",
                                  help.IsFree || amount == 0 ? GrantAction::Bonus
                                  : isOwned                  ? GrantAction::Use
                                                             : GrantAction::BuyWithGameCurrency);
  record->SetProductId(isOwned ? "" : immediate);
  record->SetGameStockCards(model_.Stock().CardCount());
  record->SetGameBoardCards(model_.Board().CardCount());
  if (hasCombo_) record->SetGameTillNextCombo(model_.CardsTillNextCombo());

  const auto isWanted = [&] { return !help.Condition || help.Condition(); };
  const auto note = [&] { record->SetUseCountInRound(Note(help, isOwned, amount)); };
  Bundle bought;
  if (!isOwned) bought.immediateGoods.push_back(help.Immediate);
  return GrantOnce(isWanted, note, bought, record, {{fee, amount}}).has_value();
}

// What a help is worth counts for the draw luck, also when a discount or the wallet pays for it.
int HelpSale::Note(const Help& help, bool isOwned, int amount) {
  const auto count = [&](const char* format, int added) {
    const std::string key = fmt::format(fmt::runtime(format), NameOf(help.Good));
    const int sum = data_.GetValueOrDefault<std::int32_t>(key).value_or(0) + added;
    data_.SetValue<std::int32_t>(key, sum);
    return sum;
  };
  const int used = count("level.used{}", 1);
  const int usedFromStock = count("level.usedStock{}", isOwned ? amount : 0);
  if (!isOwned) count("level.spend{}", amount);
  const double worth = (isOwned ? 0.5 : 1) * help.Cost;
  data_.SetValue<double>("level.spend", data_.GetValueOrDefault<double>("level.spend").value_or(0) + worth);
  Lookups::Progress().LevelSpendings.Add(worth);
  return isOwned ? usedFromStock : used - usedFromStock;
}

}  // namespace Quorvel
