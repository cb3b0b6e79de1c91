#include "ui/map/ButtonColumn.h"

#include "engine/ui/UiRect.h"

namespace Quorvel {

COMPONENT(ButtonColumn, LayoutGroup, FIELDS(smallest_, largest_, unfoldedStep_, opensLeft_), METHODS(Unfold))

namespace {

constexpr float outside = 1e5f;  // where nobody sees or taps it, though it lives on

}  // namespace

void ButtonColumn::Unfold() {
  isUnfolded_ = !isUnfolded_;
  Changed();
}

bool ButtonColumn::Fold() {
  const int buttons = static_cast<int>(Members().size()) - 1;
  if (!isUnfolded_ || Count(buttons).Kept == buttons) return false;
  Unfold();
  return true;
}

bool ButtonColumn::TakeChange() {
  const bool hasOwn = std::exchange(wasUnfolded_, isUnfolded_) != isUnfolded_;
  return LayoutGroup::TakeChange() || hasOwn;
}

ButtonColumn::Places ButtonColumn::Count(int buttons) const {
  const float height = UiRect::Of(Object())->Size().y;
  const int places = std::max(1, static_cast<int>(height / smallest_));
  const int rows = std::clamp(buttons, 1, places);
  // Five stand nearly as close as six, so that a sixth hardly moves them.
  const float step = std::clamp(height / std::max(static_cast<float>(rows), 5.6f), smallest_, largest_);
  return {.Kept = buttons <= places ? buttons : places - 1,
          .Rows = rows,
          .Step = step,
          .Start = height - step * static_cast<float>(rows)};
}

bool ButtonColumn::IsFolded(const SceneObject& button) {
  const auto& members = Members();
  const auto place = std::ranges::find(members, &button, [](const UiRect* rect) { return &rect->Object(); });
  return !isUnfolded_ && place - members.begin() >= Count(static_cast<int>(members.size()) - 1).Kept;
}

void ButtonColumn::Arrange(int axis) {
  const auto& members = Members();
  const int buttons = static_cast<int>(members.size()) - 1;  // without the one that unfolds
  const Places places = Count(buttons);
  const float middle = UiRect::Of(Object())->Size().x / 2;
  const auto heightOf = [&](int row) {
    return places.Start + places.Step * (static_cast<float>(row) + 0.5f);
  };
  const auto place = [&](int member, float x, int row) {
    UiRect& rect = *members[static_cast<std::size_t>(member)];
    const float size = rect.Node().OwnSize(axis);
    rect.Node().Place(axis, (axis == 0 ? x : heightOf(row)) - size / 2, size);
  };
  for (int i = 0; i < places.Kept; ++i) place(i, middle, i);
  const int last = places.Rows - 1;
  for (int i = places.Kept; i < buttons; ++i) {
    const float way = unfoldedStep_ * static_cast<float>(i - places.Kept + 1);
    place(i, isUnfolded_ ? middle + (opensLeft_ ? -way : way) : outside, last);
  }
  place(buttons, places.Kept < buttons ? middle : outside, last);
}

}  // namespace Quorvel
