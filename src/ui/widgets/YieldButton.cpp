/*
 * Runs an action for each click and keeps the button locked until that action ends. A click hands
 * the action to a routine on a carrier object of its own, so neither hiding the button nor leaving
 * the scene stops it. The routine reaches the button through a handle, locks it, and leaves the
 * unlocking to a guard. Both steps pass through SetIsYielding, which in turn sets the interactable
 * state and so the sprite.
 */
#include "ui/widgets/YieldButton.h"

#include "core/Assert.h"
#include "engine/Engine.h"

namespace Quorvel {

COMPONENT(YieldButton, Button,
          FIELDS((buttonDisabledSprite_, MayBeUnbound), (buttonEnabledSprite_, MayBeUnbound),
                 ignoreDisabledSprite_, yieldIndicatorGO_, buttonImage_, (buttonText_, MayBeUnbound)))

namespace {

// Carries a routine that must outlive the screen that began it.
class RoutineCarrier : public Component {
  COMPONENT_BODY(RoutineCarrier)
 public:
  static void Run(Engine& engine, Routine routine) {
    SceneObject& carrier = engine.CreateObject("routine");
    engine.KeepAcrossScenes(carrier);
    auto& component = carrier.Add<RoutineCarrier>();
    component.running_ = component.StartRoutine(std::move(routine));
  }

 protected:
  void OnFrame() override {
    // One carrier is made per click and scene changes don't remove it, so it must destroy itself
    // once its routine is over.
    if (!running_.IsRunning()) Object().Destroy();
  }

 private:
  RoutineHandle running_;
};

// Frees the button on every way out of its action, an exception included.
struct Yielding {
  explicit Yielding(Handle<YieldButton> button) : Button(button) {}
  // A copy would unlock the button from its own destructor while the action still runs.
  Yielding(const Yielding&) = delete;
  ~Yielding() {
    // The button may have been destroyed while the action ran, so the handle is tested first.
    if (Button) Button->SetIsYielding(false);
  }
  Handle<YieldButton> Button;
};

}  // namespace

COMPONENT(RoutineCarrier, Component, FIELDS())

void YieldButton::OnWake() {
  Button::OnWake();
  Assert::IsTrue(ignoreDisabledSprite_ || buttonDisabledSprite_, "buttonDisabledSprite != null");
  TakeEnabledSprite();
}

// Learns the enabled sprite from the image, but only while none is known. It must run before a
// sprite is swapped, or the disabled picture would be taken for the enabled one.
void YieldButton::TakeEnabledSprite() {
  if (!buttonEnabledSprite_ && buttonImage_) buttonEnabledSprite_ = buttonImage_->GetSprite();
}

void YieldButton::SetYieldListener(YieldAction yieldAction, bool unlockAfterAction) {
  // The old listener goes first, so an empty action simply leaves the button without one.
  ClearYieldListener();
  if (!yieldAction) return;
  listener_ = Clicked.Subscribe([this, action = std::move(yieldAction), unlockAfterAction] {
    RoutineCarrier::Run(GetEngine(), Yield(this, action, unlockAfterAction));
  });
}

// Static, with parameters by value: the coroutine's frame owns the handle and the action, and
// needs no living button or listener.
Routine YieldButton::Yield(Handle<YieldButton> button, YieldAction action, bool unlockAfterAction) {
  button->CanBeUnlockedAfterYield = unlockAfterAction;
  button->SetIsYielding(true);
  // Needs a name: a temporary would be gone at the end of this line and unlock the button before
  // the action starts.
  const Yielding yielding(button);
  co_yield action();
}

void YieldButton::SetText(const std::string& text) {
  Assert::IsNotNull(buttonText_);
  if (buttonText_) buttonText_->SetText(text);
}

void YieldButton::SetIsYielding(bool isYielding) {
  if (yieldIndicatorGO_) {
    yieldIndicatorGO_->SetActive(isYielding);
    if (buttonText_) buttonText_->SetEnabled(!isYielding);  // the spinner turns in its place
  }
  // Stored before SetInteractable, because IsInteractable reads it.
  isYielding_ = isYielding;
  SetInteractable(!isYielding && CanBeUnlockedAfterYield);
}

void YieldButton::SetButtonEnabledSprite(SpriteRef sprite) {
  buttonEnabledSprite_ = std::move(sprite);
  // A locked button only stores the sprite here.
  if (Interactable() && buttonImage_) buttonImage_->SetSprite(buttonEnabledSprite_);
}

void YieldButton::SetInteractable(bool interactable) {
  TakeEnabledSprite();
  Button::SetInteractable(interactable);
  if (!buttonImage_) return;
  if (interactable) {
    // Swaps only its own disabled sprite back, so a picture set by other code stays.
    if (buttonDisabledSprite_ && buttonImage_->GetSprite() == buttonDisabledSprite_)
      buttonImage_->SetSprite(buttonEnabledSprite_);
  } else if (!ignoreDisabledSprite_ && buttonImage_->GetSprite() == buttonEnabledSprite_) {
    buttonImage_->SetSprite(buttonDisabledSprite_);
  }
}

// While the action runs this is false, even if other code calls SetInteractable(true).
bool YieldButton::IsInteractable() const { return Button::IsInteractable() && !isYielding_; }

void YieldButton::ShowState(ControlState state, bool) {
  TakeEnabledSprite();
  if (!buttonImage_) return;
  const bool isDisabled = state == ControlState::Disabled && !ignoreDisabledSprite_;
  buttonImage_->SetSprite(isDisabled ? buttonDisabledSprite_ : buttonEnabledSprite_);
}

}  // namespace Quorvel
