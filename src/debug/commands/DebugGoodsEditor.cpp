/*
 * Sets the amount of a good, or of spins on a running wheel, to a wanted number by booking the
 * difference to what the player has. UpdateConsumablesDropDown builds the choices, OnChosen picks
 * one by its index and shows its amount, and SetGoldTo books the change. The current choice is
 * shared state: NameOfChoice and CurrentAmount both read it, so it has to be set before they are
 * called.
 */
#include "debug/commands/DebugGoodsEditor.h"

#include "analytics/records/GameRecords.h"
#include "base/Text.h"
#include "core/types/Bundle.h"
#include "debug/commands/ForcedEvents.h"
#include "debug/DebugMenu.h"
#include "framework/DataFramework.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "meta/wheel/LuckyWheel.h"
#include "meta/wheel/LuckyWheels.h"
#include "meta/wheel/LuckyWheelSetting.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"

namespace Quorvel {

COMPONENT(DebugGoodsEditor, Component, FIELDS(goodTypesDropdown_, goldText_),
          METHODS(OnChosen, SetGoldTo, StartLuckyWheel))

void DebugGoodsEditor::UpdateConsumablesDropDown() {
  // The dropdown gets its names in the order of this list, and OnChosen relies on that to turn an
  // option into a choice.
  choices_.clear();
  for (const auto& member : Types::FindEnum(typeid(GoodTypes))->Members)
    choices_.emplace_back(static_cast<GoodTypes>(member.second));
  if (const auto* events = Service<ParsedQuorvelEvents>::Get(); events && DataFramework::IsNotNull()) {
    for (const QuorvelEventPointer& event : events->All()) {
      if (!std::dynamic_pointer_cast<const LuckyWheel>(event)) continue;
      if (LuckyWheels::IsActive(event->numericId)) choices_.emplace_back(Wheel{event->numericId});
    }
  }
  std::vector<std::string> names;
  for (const Choice& choice : choices_) {
    // NameOfChoice reads the member, so the loop borrows it; gold is put back below.
    currentSelectedGoodType_ = choice;
    names.push_back(NameOfChoice());
  }
  DebugMenu::InitDropDown(*goodTypesDropdown_, std::move(names), false);
  currentSelectedGoodType_ = GoodTypes::Gold;
  // Only text so far: the wallet changes when SetGoldTo is called.
  goldText_->SetTextQuietly("99999");
}

std::string DebugGoodsEditor::NameOfChoice() const {
  if (const auto* wheel = std::get_if<Wheel>(&currentSelectedGoodType_))
    return fmt::format("Wheel_{}", wheel->Id);
  return std::string(NameOf(std::get<GoodTypes>(currentSelectedGoodType_)));
}

int DebugGoodsEditor::CurrentAmount() const {
  UserConsumables& wallet = Lookups::Wallet();
  // A wheel without an entry counts as 0 spins.
  if (const auto* wheel = std::get_if<Wheel>(&currentSelectedGoodType_))
    return wallet.LeftLuckySpins.Has(wheel->Id) ? wallet.LeftLuckySpins[wheel->Id].Value() : 0;
  return wallet.CountOf(std::get<GoodTypes>(currentSelectedGoodType_));
}

void DebugGoodsEditor::ChooseGold() {
  const auto* good = std::get_if<GoodTypes>(&currentSelectedGoodType_);
  // If gold is chosen already, the typed amount stays.
  if (!good || *good != GoodTypes::Gold) UpdateConsumablesDropDown();
}

void DebugGoodsEditor::OnChosen(int option) {
  // An index outside the list throws; a negative one becomes huge through the cast and throws as
  // well.
  currentSelectedGoodType_ = choices_.at(static_cast<std::size_t>(option));
  goldText_->SetTextQuietly(fmt::format("{}", CurrentAmount()));
}

void DebugGoodsEditor::SetGoldTo(std::optional<int> amount) {
  // Without an argument the field's text counts. Text that is no number ends as -1 and is refused,
  // while 0 is accepted and takes everything.
  const std::optional<int> target = amount ? amount : ToNumber<int>(goldText_->Text());
  if (target.value_or(-1) < 0) return;  // nobody owes goods
  auto record = GrantRecord("DebugSet" + NameOfChoice(), "Debug", GrantAction::Bonus);
  // With 30 in the wallet, a target of 100 credits 70 and a target of 10 debits 20.
  const int change = *target - CurrentAmount();
  if (const auto* wheel = std::get_if<Wheel>(&currentSelectedGoodType_)) {
    Bundle spins;
    // The bundle carries only a gain; a loss goes along as a separate debit with a positive count.
    if (change >= 0) spins.spins[wheel->Id] = change;
    Lookups::Wallet().UpdateVirtualGoods(
        std::move(record), spins, {},
        change < 0 ? std::optional(SpinDebit(wheel->Id, -change)) : std::nullopt);
    return;
  }
  Goods credits, debits;
  (change < 0 ? debits : credits)[std::get<GoodTypes>(currentSelectedGoodType_)] = std::abs(change);
  Lookups::Wallet().UpdateVirtualGoods(std::move(record), credits, {}, debits);
}

void DebugGoodsEditor::StartLuckyWheel() {
  ForcedEvents::StartHidden(EventTypes::LuckyWheel);
  // Built anew so that a wheel just started can be chosen. The choice returns to gold.
  UpdateConsumablesDropDown();
}

}  // namespace Quorvel
