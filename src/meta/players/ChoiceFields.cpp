#include "meta/players/ChoiceFields.h"

#include "core/Assert.h"

namespace Quorvel {

COMPONENT(ChoiceTextFieldBehaviour, Component, FIELDS(fieldLeftButton_, fieldRightButton_, fieldText_))

ChoiceTextField::ChoiceTextField(ChoiceTextFieldBehaviour& field, std::optional<int> maxIndex)
    : field_(&field),
      left_(field.FieldLeftButton().Clicked.Subscribe([this] { ChangeSelection(-1); })),
      right_(field.FieldRightButton().Clicked.Subscribe([this] { ChangeSelection(1); })),
      maxIndex_(maxIndex) {}

void ChoiceTextField::SetIndex(int startIndex) {
  Assert::IsTrue(startIndex >= 0, "startIndex >= 0");
  currentIndex_ = std::clamp(startIndex, 0, maxIndex_.value_or(std::numeric_limits<int>::max()));
  UpdateValue();
}

void ChoiceTextField::ChangeSelection(int direction) {
  currentIndex_ += direction;
  if (currentIndex_ < 0) currentIndex_ = maxIndex_.value_or(0);
  if (maxIndex_ && currentIndex_ > *maxIndex_) currentIndex_ = 0;
  UpdateValue();
  SelectionChange.Raise();
}

void ChoiceTextField::SetText(std::string text) {
  if (field_) field_->FieldText().SetText(std::move(text));
}

IntChoiceTextField::IntChoiceTextField(ChoiceTextFieldBehaviour& field, int stepSize,
                                       std::optional<int> maxIndex)
    : ChoiceTextField(field, maxIndex), stepSize_(stepSize) {
  Assert::IsTrue(stepSize > 0, "stepSize > 0");
}

void StringChoiceTextField::UpdateValue() {
  const auto index = static_cast<std::size_t>(CurrentIndex());
  SetText(index < availableOptions_.size() ? availableOptions_[index] : "");
}

}  // namespace Quorvel
