#pragma once

#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "engine/template/Template.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

class BoardGameAddressable;
class BoardTile;

// The figure on the dice board.
class BoardPlayer : public Component {
  COMPONENT_BODY(BoardPlayer)
 public:
  void Dress(const BoardGameAddressable& skin);  // and put an end to what it was doing
  void SetVisible(bool isVisible) { playerSprites_->SetActive(isVisible); }
  // Over its stone, and behind what lies nearer.
  void StandOn(const BoardTile& tile);

  void Spawn();
  CommandDelegate Despawn();
  struct Jump {
    Handle<BoardTile> From, To;
    int Number = 1;  // of this move, from 1
    bool IsLast = false;
    bool IsGolden = false;  // the move leads into the finish
  };
  CommandDelegate JumpTo(const Jump& jump);

 protected:
  void OnWake() override;

 private:
  void ShowStep(int number);

  Handle<SceneObject> playerSprites_, playerStepPos_;
  Handle<UiImage> playerImage_, playerShadow_;
  Handle<Animator> playerAnimator_;
  TemplateRef playerStepIndicator_;
};

}  // namespace Quorvel
