#include "commands/Curves.h"
#include "core/Assert.h"
#include "view/CardView.h"

// The card's queues, and the motions that most of its animations are made of.
namespace Quorvel::View {

void CardView::AddCommands(const CommandList& commands) {
  if (mainQueue_) mainQueue_->Enqueue(commands);
}

CommandDelegate CardView::InternalDoCommand(const std::shared_ptr<CommandQueue>& queue,
                                            CommandDelegate command, bool yieldAndWait) {
  if (!command) return Commands::None();
  const auto block = [card = Handle<CardView>(this)](bool isBlocked) {
    return Commands::Do([=] {
      if (card) card->inputBlocked_ = isBlocked;
    });
  };
  CommandDelegate blocking = Commands::Sequence(block(true), std::move(command), block(false));
  if (yieldAndWait) return blocking;
  if (queue) queue->Enqueue(std::move(blocking));
  return Commands::None();
}

CommandDelegate CardView::DoCommand(CommandDelegate command, bool yieldAndWait) {
  return InternalDoCommand(mainQueue_, std::move(command), yieldAndWait);
}
CommandDelegate CardView::DoSequence(CommandList commands, bool yieldAndWait) {
  if (commands.empty()) return Commands::None();
  return InternalDoCommand(mainQueue_, Commands::Sequence(std::move(commands)), yieldAndWait);
}
CommandDelegate CardView::DoParallel(CommandList commands, bool yieldAndWait) {
  if (commands.empty()) return Commands::None();
  return InternalDoCommand(mainQueue_, Commands::Parallel(std::move(commands)), yieldAndWait);
}
CommandDelegate CardView::DoCommandInterruptable(CommandDelegate command) {
  return InternalDoCommand(interruptableQueue_, std::move(command), false);
}

void CardView::FinishQueuesIfNeeded() {
  Drive(&CardView::mainQueue_, {});
  Drive(&CardView::interruptableQueue_, {});
}

void CardView::Drive(std::shared_ptr<CommandQueue> CardView::* queue, std::optional<double> deltaTime) {
  const std::shared_ptr<CommandQueue> driven = this->*queue;  // a skipped flight replaces it meanwhile
  if (!driven || driven->Updating() || Object().IsDestroyed()) return;  // it lives to the end of the frame
  if (queue == &CardView::mainQueue_ && driven->HasWork()) EndRefusal();
  const bool isWhole = Guarded("card animation", [&] {
    if (deltaTime) {
      driven->Update(*deltaTime);
    } else if (driven->HasWork()) {  // also what came since the last update, though it still reads as done
      driven->RunToEnd();
    }
  });
  if (isWhole) return;
  if (this->*queue == driven) this->*queue = std::make_shared<CommandQueue>();
  inputBlocked_ = false;
  liesOpen_ = !ShowsBack();  // a turn may be lost with the queue
}

void CardView::AddRotation(CommandList& commands, const CommandStruct& command, float duration) {
  if (!command.rotate) return;
  const auto& [isLocal, yTarget, zTarget] = *command.rotate;
  if (yTarget)
    commands.push_back(
        Commands::ChangeTo(ToSignedEulerRef(Object(), &glm::vec3::y, isLocal), *yTarget, duration));
  if (zTarget)
    commands.push_back(
        Commands::ChangeTo(ToSignedEulerRef(Object(), &glm::vec3::z, isLocal), *zTarget, duration));
}

void CardView::AddScale(CommandList& commands, const CommandStruct& command, float toDuration,
                        float backDuration) {
  if (!command.scale) return;
  const CommandStruct::Scale& scale = *command.scale;
  commands.push_back(Commands::Sequence(
      Commands::ScaleTo(Object(), scale.target, scale.toDuration.value_or(toDuration), Ease::OutSin()),
      Commands::ScaleTo(Object(), 1, scale.backDuration.value_or(backDuration), Ease::InSin())));
}

void CardView::AddActions(CommandList& commands, const CommandStruct& command, float duration) {
  if (command.halfwayAction) {
    commands.push_back(Commands::DelayedAction(duration * 0.5, command.halfwayAction));
  }
  if (command.endAction) commands.push_back(Commands::DelayedAction(duration, command.endAction));
}

CommandList CardView::CreateCommands(const CommandStruct& command) {
  Assert::IsTrue(command.timing.index() != 0, "command.timing");
  CommandList commands;
  if (command.startAction) commands.push_back(Commands::Do(command.startAction));
  if (const auto* thrown = std::get_if<CommandStruct::PhysicsTiming>(&command.timing)) {
    Assert::IsTrue(command.move.has_value(), "command.move");
    if (!command.move) return commands;
    const auto [reverse, v0, g] = *thrown;
    const glm::vec3& target = command.move->target;
    const auto [total, rise, fall] =
        Commands::GetDurationForPhysicsThrow(defaultPosition_.y, target.y, v0, g, reverse);
    commands.push_back(Commands::MoveToWithPhysicsThrowY(Object(), target, total, v0, g, true, reverse));
    AddRotation(commands, command, total);
    AddScale(commands, command, reverse ? fall : rise, reverse ? rise : fall);
    AddActions(commands, command, total);
  } else if (const auto* timed = std::get_if<CommandStruct::DurationTiming>(&command.timing)) {
    const float duration = timed->duration;
    if (command.move) {
      commands.push_back(
          Commands::MoveTo(Object(), command.move->target, duration, {}, command.move->isLocal));
    }
    AddRotation(commands, command, duration);
    AddScale(commands, command, duration / 2, duration / 2);
    AddActions(commands, command, duration);
  }
  return commands;
}

}  // namespace Quorvel::View
