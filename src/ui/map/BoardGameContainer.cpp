#include "ui/map/BoardGameContainer.h"

#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

COMPONENT(BoardGameVisualProgress, BaseVisualProgress, FIELDS(scoreIndicator_))
COMPONENT(BoardGameContainer, BaseImpactContainer,
          FIELDS(boardGameButton_, eventIcon_, timeLeftText_, diceIndicator_, animator_, visualProgress_))

void BoardGameVisualProgress::Show(int missing) {
  constexpr float pace = 2.5f;
  scoreIndicator_->SetSpeed(pace);
  scoreIndicator_->SetAmount(Before(Lookups::Wallet().CountOf(GoodTypes::Dice), missing));
}

void BoardGameContainer::Fill(const BoardGameOnMap& board) {
  LoadIcon(board.Icon, eventIcon_);
  timeLeftText_->SetEnd(board.End);
  diceIndicator_->SetAmount(board.Dice, true);
  animator_->SetBool("Is Full", board.Dice > 0);
}

}  // namespace Quorvel
