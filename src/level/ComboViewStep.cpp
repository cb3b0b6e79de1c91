#include "level/ComboViewStep.h"

#include "commands/ColorTweens.h"
#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"

namespace Quorvel {

COMPONENT(ComboViewStep, Component,
          FIELDS(overlayImage_, chip_, flash_, redSprite_, blackSprite_, wildSprite_))

void ComboViewStep::SetColor(ComboColor color, bool fromReverse) {
  if (std::exchange(currentColor_, color) == color) return;
  motion_.Stop();
  SceneObject& light = *overlayImage_;
  light.SetLocalPosition(glm::vec3(0));
  flash_->SetLocalScale(glm::vec3(0));  // it may have been stopped half way
  if (color == ComboColor::Unassigned) {
    motion_ = Commands::RunOn(Commands::ScaleTo(light, 0, 0.2, Ease::InOutSin()), *this);
    return;
  }
  chip_->SetSprite(color == ComboColor::Red     ? redSprite_
                   : color == ComboColor::Black ? blackSprite_
                                                : wildSprite_);
  light.SetLocalScale(glm::vec3(0));
  const CommandDelegate flash =
      fromReverse ? Commands::None()
                  : Commands::Sequence(Commands::ScaleTo(flash_, 1.6f, 0.12, Ease::OutSin()),
                                       Commands::ScaleTo(flash_, 0, 0.35, Ease::InSin()));
  motion_ =
      Commands::RunOn(Commands::Parallel(Commands::ScaleTo(light, 1, 0.3, Ease::OutBack(0.5)), flash), *this);
}

// Its next colour lights it anew, whichever that is.
void ComboViewStep::GoOut() {
  motion_.Stop();
  currentColor_ = ComboColor::Unassigned;
  for (const Handle<SceneObject>& part : {overlayImage_, flash_}) {
    if (!part) continue;
    part->SetLocalPosition(glm::vec3(0));
    part->SetLocalScale(glm::vec3(0));
  }
}

void ComboViewStep::OnDisabled() {
  if (!Object().ActiveSelf()) GoOut();  // a shorter row doesn't need it, wherever its light is now
}

CommandDelegate ComboViewStep::MeltInto(const glm::vec3& place) {
  const Handle<SceneObject> light = overlayImage_;
  return Commands::Sequence(Commands::Parallel(Commands::MoveTo(light, place, 0.22, Ease::InCubic()),
                                               Commands::ScaleTo(light, 0.35f, 0.22, Ease::InCubic())),
                            Commands::Call(Handle<ComboViewStep>(this), &ComboViewStep::GoOut));
}

CommandDelegate ComboViewStep::ShowComboJump(int index) {
  const glm::vec3 up(0, 50, 0);
  return Commands::Sequence(index > 0 ? Commands::WaitForSeconds(index * 0.1) : Commands::None(),
                            Commands::MoveBy(overlayImage_, up, 0.2, {}, true),
                            Commands::MoveBy(overlayImage_, -up, 0.1, {}, true));
}

}  // namespace Quorvel
