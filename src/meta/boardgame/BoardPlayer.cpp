/*
 * Moves and animates the figure: it stands on a tile, appears, leaves and jumps from tile to tile.
 * JumpTo returns the command for a single jump, in which animator, flight, sound and the tiles'
 * bounces run side by side on delays that have to agree; the number of the jump is shown after it.
 */
#include "meta/boardgame/BoardPlayer.h"

#include "commands/CommandBehaviour.h"
#include "commands/Curves.h"
#include "core/types/Sounds.h"
#include "meta/boardgame/BoardStepIndicator.h"
#include "meta/boardgame/BoardTile.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(BoardStepIndicator, Component, FIELDS(numbersText_))
COMPONENT(BoardPlayer, Component,
          FIELDS(playerSprites_, playerStepPos_, playerImage_, playerShadow_, playerAnimator_,
                 playerStepIndicator_))

void BoardPlayer::OnWake() { playerAnimator_->SetKeepsStateWhileDisabled(true); }

void BoardPlayer::Dress(const BoardGameAddressable& skin) {
  using enum BoardGameAddressable::Picture;
  SolitaireAddressableManager& assets = Lookups::Assets();
  assets.LoadOnImage(skin.KeyOf(Player), playerImage_);
  assets.LoadOnImage(skin.KeyOf(PlayerShadow), playerShadow_);
  playerAnimator_->Play("Rest");
}

void BoardPlayer::StandOn(const BoardTile& tile) {
  Object().SetLocalPosition(tile.Object().LocalPosition());
  Object().SetAsLastSibling();  // so that the stone's own place doesn't change
  // With the figure at 2 and the tile at 5, the line above leaves the tile at 4, so the figure
  // goes to 5, right over it.
  Object().SetSiblingIndex(tile.Object().SiblingIndex() + 1);
}

void BoardPlayer::Spawn() {
  SetVisible(true);
  playerAnimator_->SetTrigger("Spawn");
}

CommandDelegate BoardPlayer::Despawn() {
  return Commands::Sequence(Commands::Do([this] { playerAnimator_->SetTrigger("Despawn"); }),
                            Commands::WaitForSeconds(95.0 / 60));
}

CommandDelegate BoardPlayer::JumpTo(const Jump& jump) {
  const bool isHigh = jump.IsLast && jump.To->HasPrize();
  // Three jumps that end on a tile without a prize take 20, 20 and 30 sixtieths of a second.
  const double all = isHigh ? 61.0 / 60 : jump.IsLast ? 30.0 / 60 : 20.0 / 60;
  // Deferred, so the flight aims at where the tile is when the jump is played.
  const auto fly = [this, to = jump.To, isHigh] {
    return Commands::MoveOnCurve(Object(), to->Object().Position(), isHigh ? 0.7667f : 0.3167f, false);
  };
  CommandList parts{
      Commands::Do([this, jump, isHigh] {
        playerAnimator_->SetTrigger(isHigh ? "JumpHigh" : "Jump");
        jump.From->Bounce(jump.Number == 1, isHigh);
        if (isHigh) PlayAudio(SoundEffectType::BGPlayerJumpReward);
      }),
      Commands::WaitForSeconds(all),
      Commands::Delayed(
          isHigh ? 1.0 / 12 : 1.0 / 60,
          Commands::Sequence(Commands::Defer(fly),
                             Commands::PlayAudio(jump.IsGolden ? SoundEffectType::BGPlayerGoldenTile
                                                               : SoundEffectType::BGPlayerTap)))};
  // Timed to the landing: 1/12 + 0.7667 is 0.85 for a high jump, 1/60 + 0.3167 is 1/3 otherwise.
  if (jump.IsLast)
    parts.push_back(Commands::Delayed(isHigh ? 0.85 : 1.0 / 3,
                                      Commands::Call(jump.To, &BoardTile::Bounce, false, isHigh)));
  return Commands::Sequence(Commands::Parallel(std::move(parts)),
                            Commands::Do([this, number = jump.Number] { ShowStep(number); }));
}

void BoardPlayer::ShowStep(int number) {
  constexpr int shownSteps = 6;
  if (number > shownSteps) return;
  // Hung beside the figure, not on it, so the number stays behind when the figure jumps on.
  SceneObject& step = playerStepIndicator_->Instantiate(Object().Parent());
  step.Get<BoardStepIndicator>()->Set(number);
  step.SetPosition(playerStepPos_->Position());
  // Runs apart from the jump, so the next one doesn't wait for the number to go.
  Commands::RunOn(Commands::Delayed(2.0 / 3, Commands::Destroy(step)), *this);
}

}  // namespace Quorvel
