#pragma once

#include "commands/Commands.h"

namespace Quorvel {

// What a popup plays, one step after another, while a tap may hurry it. What it shows has been settled
// before, so a step that breaks costs the rest of the show, and the player goes on.
class ShowQueue {
 public:
  void Play(CommandDelegate step) { queue_->Enqueue(std::move(step)); }
  void Play(CommandCoroutine step) { Play(Commands::Coroutine(std::move(step))); }
  void Hurry(bool isHurried = true) { isHurried_ = isHurried; }  // three times as fast
  void RunToEnd() { queue_->RunToEnd(); }                        // as far as one frame can take it
  void Clear();

  // Call it in each frame. False when a step broke: the rest is dropped, and whoever waits must be let go.
  [[nodiscard]] bool Update(double deltaTime, std::string_view place);

 private:
  std::shared_ptr<CommandQueue> queue_ = std::make_shared<CommandQueue>();
  bool isHurried_ = false;
};

}  // namespace Quorvel
