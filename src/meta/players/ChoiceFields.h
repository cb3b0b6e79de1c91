#pragma once

#include "engine/text/Label.h"
#include "ui/widgets/Button.h"

namespace Quorvel {

// Two arrows, and between them one of several values.
class ChoiceTextFieldBehaviour : public Component {
  COMPONENT_BODY(ChoiceTextFieldBehaviour)
 public:
  UiButton& FieldLeftButton() const { return *fieldLeftButton_; }
  UiButton& FieldRightButton() const { return *fieldRightButton_; }
  Label& FieldText() const { return *fieldText_; }

 private:
  Handle<UiButton> fieldLeftButton_, fieldRightButton_;
  Handle<Label> fieldText_;
};

// What such a field means: the model behind its view. Nothing is shown before SetIndex.
class ChoiceTextField {
 public:
  explicit ChoiceTextField(ChoiceTextFieldBehaviour& field, std::optional<int> maxIndex = {});
  virtual ~ChoiceTextField() = default;

  Event<> SelectionChange;  // by the player
  int CurrentIndex() const { return currentIndex_; }
  void SetIndex(int startIndex);  // the nearest one there is; tells nobody

 protected:
  virtual void UpdateValue() = 0;
  void SetText(std::string text);

 private:
  void ChangeSelection(int direction);  // around the ends, where there are two

  Handle<ChoiceTextFieldBehaviour> field_;
  Subscription left_, right_;
  int currentIndex_ = 0;
  std::optional<int> maxIndex_;
};

class IntChoiceTextField : public ChoiceTextField {
 public:
  IntChoiceTextField(ChoiceTextFieldBehaviour& field, int stepSize, std::optional<int> maxIndex = {});
  int Value() const { return stepSize_ * CurrentIndex(); }

 protected:
  void UpdateValue() override { SetText(fmt::format("{}", Value())); }

 private:
  int stepSize_;
};

class StringChoiceTextField : public ChoiceTextField {
 public:
  StringChoiceTextField(ChoiceTextFieldBehaviour& field, std::vector<std::string> options)
      : ChoiceTextField(field, std::max(0, static_cast<int>(options.size()) - 1)),
        availableOptions_(std::move(options)) {}

 protected:
  void UpdateValue() override;

 private:
  std::vector<std::string> availableOptions_;
};

// The second option is the true one.
class BoolChoiceTextField : public StringChoiceTextField {
 public:
  BoolChoiceTextField(ChoiceTextFieldBehaviour& field, std::string no, std::string yes)
      : StringChoiceTextField(field, {std::move(no), std::move(yes)}) {}
  bool Value() const { return CurrentIndex() == 1; }
};

}  // namespace Quorvel
