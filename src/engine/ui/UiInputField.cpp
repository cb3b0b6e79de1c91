/*
 * Edits a line, several lines or digits in UTF-8, with the caret as a byte offset into the text.
 * Typed and pasted characters and deletions all pass through Replace, which filters, applies the
 * limit, shows the result and then tells the listeners. Show brings label and placeholder up to
 * date and ends in PlaceCaret, which moves the bar and slides the label. Whether the field is
 * selected is known by the InputSystem alone, so focus has to change before Show is called.
 */
#include "engine/ui/UiInputField.h"

#include "base/Utf8.h"
#include "engine/Engine.h"
#include "engine/platform/Device.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

ENUM(InputKind, Line, Lines, Digits)
COMPONENT(UiInputField, UiControl,
          FIELDS((text_, As("text")), (label_, As("label")), (placeholder_, As("placeholder"), MayBeUnbound),
                 (kind_, As("kind")), (limit_, As("limit")), (wraps_, As("wraps")),
                 (caretColor_, As("caretColor"))))

namespace {

constexpr double blinkSeconds = 0.5;
constexpr float caretWidth = 4;

// Steps back over continuation bytes (10xxxxxx) to the first byte of a character. In "aé", which
// has three bytes, 3 gives 1; 0 stays 0.
std::size_t Before(const std::string& text, std::size_t byte) {
  while (byte > 0 && (static_cast<unsigned char>(text[--byte]) & 0xc0) == 0x80) {
  }
  return byte;
}
std::size_t After(const std::string& text, std::size_t byte) {
  if (byte < text.size()) Utf8::Next(text, byte);
  return byte;
}

}  // namespace

void UiInputField::OnWake() {
  UiControl::OnWake();
  if (!label_) return;
  label_->SetHasTags(false);
  label_->SetWraps(kind_ == InputKind::Lines || wraps_);
  // As a child of the label the bar slides along with it.
  SceneObject& bar = GetEngine().CreateObject("caret", &label_->Object());
  bar.SetActive(false);
  bar.Add<UiRect>().SetPivot({0, 0});
  UiImage& image = bar.Add<UiImage>();
  image.SetTint(caretColor_);
  image.SetTakesTaps(false);
  caretBar_ = bar;
  // The resting place from which PlaceCaret counts each slide; it is read once, so a later move of
  // the label from elsewhere is overwritten.
  if (const UiRect* rect = UiRect::Of(label_->Object())) labelHome_ = rect->AnchoredPosition();
  caret_ = text_.size();
  Show();
}
void UiInputField::OnDisabled() {
  Deselect();
  UiControl::OnDisabled();
}

void UiInputField::SetLabel(Label* label) { label_ = label; }

// Takes the text as it is: neither Fitting nor the limit applies to what code sets. The caret goes
// to the end because its old offset may not fit the new text.
void UiInputField::SetTextQuietly(std::string text) {
  text_ = std::move(text);
  caret_ = text_.size();
  Show();
}
void UiInputField::SetText(std::string text) {
  if (text == text_) return;
  SetTextQuietly(std::move(text));
  TextChanged.Raise(text_);
}

bool UiInputField::IsSelected() const { return GetEngine().System<InputSystem>().HasFocus(*this); }

void UiInputField::Select() {
  if (IsSelected() || !IsInteractable()) return;
  caret_ = text_.size();
  GetEngine().System<InputSystem>().SetFocus(*this, *this);
  Show();
  // On unscaled time, so the caret blinks in a paused game, too.
  blinking_ = StartRoutine(Blink(), RoutineTime::Unscaled);
  Selected.Raise();
}
void UiInputField::Deselect() {
  if (!IsSelected()) return;
  GetEngine().System<InputSystem>().DropFocus(*this);
  OnFocusTaken();
}
void UiInputField::OnFocusTaken() {
  // Stopped before Show hides the bar, or the next blink would bring it back.
  blinking_.Stop();
  Show();
  Deselected.Raise();
}
void UiInputField::OnPointerClick(const PointerEvent&) {
  if (IsSelected()) GetEngine().System<Device>().ShowKeyboard(true);  // the player may have hidden it
  Select();
}

// What of a text may be entered. Whoever copies a line gets its end, too.
std::string UiInputField::Fitting(std::string_view text) const {
  // For a text of line ends only the search gives npos, and adding 1 wraps to 0: nothing is left.
  // "a\r\nb\n" becomes "a b".
  if (kind_ == InputKind::Line) text = text.substr(0, text.find_last_not_of("\r\n") + 1);
  std::string fitting;
  for (char c : text) {
    if (kind_ == InputKind::Line && (c == '\n' || c == '\t')) c = ' ';
    // Without the cast, bytes of characters beyond ASCII are negative where char is signed, and
    // would count as control characters.
    const bool isControl = static_cast<unsigned char>(c) < ' ' || c == '\x7f';
    if (isControl && !(c == '\n' && kind_ == InputKind::Lines)) continue;
    if (kind_ == InputKind::Digits && (c < '0' || c > '9')) continue;
    fitting += c;
  }
  return fitting;
}

// Both offsets must lie between characters, as Before and After leave them.
void UiInputField::Replace(std::size_t begin, std::size_t end, std::string_view with) {
  std::string added = Fitting(with);
  if (limit_ > 0) {
    const std::size_t kept =
        Utf8::Length(text_) - Utf8::Length(std::string_view(text_).substr(begin, end - begin));
    const auto limit = static_cast<std::size_t>(limit_);
    // With a limit of 10 and 9 characters kept, "abc" adds only "a". A text that code made longer
    // than the limit takes 0 more instead of wrapping around.
    added = Utf8::First(added, limit > kept ? limit - kept : 0);
  }
  std::string text = text_;
  text.replace(begin, end - begin, added);
  caret_ = begin + added.size();
  if (std::exchange(text_, text) != text) {
    Show();
    TextChanged.Raise(text_);
  }
  // Places the caret where it is now, as a listener may have set another text.
  PlaceCaret();
}

void UiInputField::OnText(const std::string& characters) { Replace(caret_, caret_, characters); }

void UiInputField::OnKey(const InputEvent& key) {
  if (key.Text == "Backspace") {
    Replace(Before(text_, caret_), caret_, "");
  } else if (key.Text == "Delete") {
    Replace(caret_, After(text_, caret_), "");
  } else if (key.Text == "Left" || key.Text == "Right") {
    // In text that runs from the right, the Left key moves on through the bytes and Right moves
    // back.
    const bool isBack = (key.Text == "Left") != (label_ && label_->IsFromRight(caret_));
    caret_ = isBack ? Before(text_, caret_) : After(text_, caret_);
  } else if (key.Text == "Home") {
    caret_ = 0;
  } else if (key.Text == "End") {
    caret_ = text_.size();
  } else if (key.IsControl && key.Text == "V") {
    OnText(GetEngine().System<Device>().Clipboard());
  } else if (key.IsControl && key.Text == "C") {
    GetEngine().System<Device>().SetClipboard(text_);
  } else if (key.Text == "Return" || key.Text == "Keypad Enter") {
    if (kind_ == InputKind::Lines && !key.IsControl) return OnText("\n");
    Deselect();  // first, so that a listener may select it again
    // A copy, because a listener may well clear the field while others still read the text.
    Submitted.Raise(std::string(text_));
    return;
  }
  PlaceCaret();
}

void UiInputField::Show() {
  if (!label_) return;
  label_->SetText(text_);
  if (placeholder_) placeholder_->SetActive(text_.empty());
  PlaceCaret();
}

void UiInputField::PlaceCaret() {
  SceneObject* bar = caretBar_.Get();
  UiRect* rect = label_ ? UiRect::Of(label_->Object()) : nullptr;
  if (!bar || !rect) return;
  const bool isSelected = IsSelected();
  bar->SetActive(isSelected);
  const auto [foot, top] = label_->CaretAt(caret_);
  UiRect& place = *UiRect::Of(*bar);
  place.SetSize({caretWidth, top.y - foot.y});
  place.SetAnchoredPosition(foot - rect->LocalRect().Center());
  // The label slides as far as the caret needs to stay in sight.
  glm::vec2 home = labelHome_;
  if (const UiRect* window = rect->ParentRect(); window && isSelected) {
    // Where the caret would be in the parent if the label were at home; the present slide cancels
    // out.
    const float at = rect->Object().LocalPosition().x - rect->AnchoredPosition().x + home.x + foot.x;
    const Rect view = window->LocalRect();
    // With a view from -100 to 100 and the caret at 130, its far edge is 134 and the label slides
    // by -34.
    home.x += std::max(0.0f, view.X - at) - std::max(0.0f, at + caretWidth - view.Right());
  }
  rect->SetAnchoredPosition(home);
}

Routine UiInputField::Blink() {
  for (double time = 0;;) {
    co_yield nullptr;
    time += GetEngine().UnscaledDeltaTime();
    if (time < blinkSeconds) continue;
    time = 0;
    if (caretBar_) caretBar_->SetActive(!caretBar_->ActiveSelf());
  }
}

}  // namespace Quorvel
