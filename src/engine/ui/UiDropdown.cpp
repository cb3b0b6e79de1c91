/*
 * Lets the player pick one text from a list that exists only while it is open. A tap instantiates
 * the list template under the root canvas, where Show adds a toggle for each option and places the
 * sheet. A row that changes raises Chosen with its index, on which the dropdown closes the list
 * and sets the value; Closed just closes it. The choice is an index, and SetValue, SetOptions and
 * enabling bring it into range through SetValueQuietly.
 */
#include "engine/ui/UiDropdown.h"

#include "engine/Engine.h"
#include "engine/input/InputSystem.h"
#include "engine/input/PointerRelay.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutSystem.h"
#include "engine/ui/ScrollArea.h"

namespace Quorvel {

COMPONENT(UiDropdown, UiControl,
          FIELDS((options_, As("options")), (value_, As("value")), (text_, As("text")), (list_, As("list")),
                 (methods_, As("methods"))),
          METHODS(BindClick, Open, Close))
COMPONENT(UiDropdownList, Component,
          FIELDS((sheet_, As("sheet")), (content_, As("content")), (option_, As("option"))),
          METHODS(OnShadeClicked))

void UiDropdown::OnEnabled() {
  UiControl::OnEnabled();
  SetValueQuietly(value_);
}
void UiDropdown::OnDisabled() {
  // The list hangs below the root canvas, not below this object, so it would stay behind.
  Close();
  UiControl::OnDisabled();
}

void UiDropdown::SetOptions(std::vector<std::string> options) {
  options_ = std::move(options);
  Close();
  SetValueQuietly(value_);
}

const std::string& UiDropdown::ValueText() const {
  static const std::string none;
  return value_ < 0 ? none : options_[value_];
}

void UiDropdown::SetValueQuietly(int value) {
  const int last = static_cast<int>(options_.size()) - 1;
  // With no options `last` is -1 and the outer min wins; among three options 7 becomes 2 and -5
  // becomes 0.
  value_ = std::min(std::max(value, 0), last);
  if (text_) text_->SetText(ValueText());
}

void UiDropdown::SetValue(int value) {
  const int before = value_;
  SetValueQuietly(value);
  if (value_ == before) return;
  const Handle<UiDropdown> self = this;
  // Walks a copy and asks the handle each time, since a called method may bind more or destroy the
  // dropdown.
  for (const std::string& method : BoundMethods(methods_)) {
    if (self) CallMethodAbove(Object(), method, Json(value_));
  }
  if (self) Changed.Raise(value_);
}

void UiDropdown::OnPointerClick(const PointerEvent&) {
  if (IsInteractable()) Open();
}

void UiDropdown::Open() {
  Canvas* canvas = Canvas::Above(Object());
  if (IsOpen() || options_.empty() || !canvas || !list_) return;
  SceneObject& list = list_->Instantiate(&canvas->Root().Object());
  open_ = list.Get<UiDropdownList>();
  if (!open_) return;
  open_->Chosen.SubscribeForever([self = Handle<UiDropdown>(this)](int value) {
    if (!self) return;
    // Closed first, so that listeners of the new value find no open list and may open it again.
    self->Close();
    self->SetValue(value);
  });
  open_->Closed.SubscribeForever([self = Handle<UiDropdown>(this)] {
    if (self) self->Close();
  });
  open_->Show(*UiRect::Of(Object()), options_, value_);
  list.SetLayer(Object().Layer(), true);
}

void UiDropdown::Close() {
  if (UiDropdownList* list = std::exchange(open_, nullptr).Get()) list->Object().Destroy();
}

void UiDropdownList::Show(const UiRect& control, const std::vector<std::string>& options, int value) {
  float height = 32;  // the sheet's own edges
  for (int i = 0; i < std::ssize(options); ++i) {
    SceneObject& row = option_->Instantiate(&content_->Object());
    row.Find("text")->Get<Label>()->SetText(options[i]);
    UiToggle& toggle = *row.Get<UiToggle>();
    toggle.SetOnQuietly(i == value);
    toggle.Changed.SubscribeForever([this, i](bool) { Chosen.Raise(i); });
    height += UiRect::Of(row)->Size().y;
  }
  Place(control, height);
  GetEngine().System<LayoutSystem>().Settle();
  if (auto* area = Object().GetBelow<ScrollArea>()) {  // the choice is in sight
    // The first option gives 1, the last 0, the second of five 0.75; a single option divides by 1,
    // not by 0.
    area->SetFraction(
        {0, 1 - static_cast<float>(value) / static_cast<float>(std::max(std::ssize(options) - 1, 1L))});
  }
  backKey_ = GetEngine().System<InputSystem>().ListenToBack(std::numeric_limits<int>::max(), [this] {
    Closed.Raise();
    return true;
  });
}

void UiDropdownList::Place(const UiRect& control, float wanted) {
  constexpr float gap = 8, rim = 24;
  const auto corners = control.WorldCorners();
  const glm::vec2 low(Object().InverseTransformPoint(corners[0])),
      high(Object().InverseTransformPoint(corners[2]));
  const Rect screen = UiRect::Of(Object())->LocalRect();
  // With the screen's lower edge at -500 and the control's at -100, 368 are left below, so a sheet
  // of 332 hangs.
  const float below = low.y - gap - rim - screen.Y, above = screen.Top() - high.y - gap - rim;
  const bool hangs = below >= wanted || below >= above;
  sheet_->SetPivot({0, hangs ? 1 : 0});
  sheet_->SetSize({high.x - low.x, std::min(wanted, hangs ? below : above)});
  // The offset counts from the middle of the list's rectangle, so the sheet has to be anchored
  // there.
  sheet_->SetAnchoredPosition(glm::vec2(low.x, hangs ? low.y - gap : high.y + gap) - screen.Center());
}

}  // namespace Quorvel
