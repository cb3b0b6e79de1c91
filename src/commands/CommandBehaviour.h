#pragma once

#include "commands/Commands.h"
#include "engine/scene/SceneObject.h"

namespace Quorvel {

// The host of a scene object's queues: ticks each of them once a frame, then what was scheduled. Queues that
// are done stay until they are removed or nobody else holds them.
class CommandBehaviour : public Component {
  COMPONENT_BODY(CommandBehaviour)
 public:
  std::shared_ptr<CommandQueue> Queue(const CommandList& commands = {});
  void AddQueue(std::shared_ptr<CommandQueue> queue);
  void RemoveQueue(const std::shared_ptr<CommandQueue>& queue);
  void Schedule(CommandList commands);

 protected:
  void OnFrame() override;

 private:
  std::vector<std::shared_ptr<CommandQueue>> queues_;
  CommandScheduler scheduler_;
};

// The same on a scene object, which gets a host when it has none.
std::shared_ptr<CommandQueue> Queue(Handle<SceneObject> sceneObject, const CommandList& commands = {});
void RemoveQueue(Handle<SceneObject> sceneObject, const std::shared_ptr<CommandQueue>& queue);
void Schedule(Handle<SceneObject> sceneObject, CommandList commands);

// Tick a queue with each frame's time until it is done. The first tick comes at once, when the routine is
// started.
Routine WaitTillFinished(std::shared_ptr<CommandQueue> queue, Engine& engine);
Routine WaitTillFinishedUnscaled(std::shared_ptr<CommandQueue> queue, Engine& engine);
RoutineHandle RunOn(std::shared_ptr<CommandQueue> queue, Component& host);
RoutineHandle RunOnUnscaled(std::shared_ptr<CommandQueue> queue, Component& host);

namespace Commands {
RoutineHandle RunOn(CommandDelegate command, Component& host);
RoutineHandle RunOnUnscaled(CommandDelegate command, Component& host);
Routine WaitTillFinished(CommandDelegate command, Engine& engine);
// One command that runs the flow once; run again, it is done at once.
CommandDelegate Await(Routine commands);
}  // namespace Commands

}  // namespace Quorvel
