#pragma once

#include <variant>

#include "core/types/GoodTypes.h"
#include "engine/ui/UiDropdown.h"
#include "engine/ui/UiInputField.h"

namespace Quorvel {

// Gives the player any amount of any good, and spins on the wheels that run.
class DebugGoodsEditor : public Component {
  COMPONENT_BODY(DebugGoodsEditor)
 public:
  struct Wheel {
    int Id = 0;
  };
  using Choice = std::variant<GoodTypes, Wheel>;

  void UpdateConsumablesDropDown();  // gold is chosen then, and plenty of it
  void ChooseGold();                 // the amount of another good doesn't stay in the field
  void OnChosen(int option);
  void SetGoldTo(std::optional<int> amount);
  void StartLuckyWheel();  // players don't get it

 protected:
  void OnEnabled() override { UpdateConsumablesDropDown(); }

 private:
  std::string NameOfChoice() const;
  int CurrentAmount() const;

  Handle<UiDropdown> goodTypesDropdown_;
  Handle<UiInputField> goldText_;
  std::vector<Choice> choices_;
  Choice currentSelectedGoodType_ = GoodTypes::Gold;
};

}  // namespace Quorvel
