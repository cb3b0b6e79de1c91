#include "commands/CommandBehaviour.h"

#include "base/Contains.h"
#include "engine/Engine.h"

namespace Quorvel {

COMPONENT(CommandBehaviour, Component)

namespace {

CommandBehaviour& HostOf(Handle<SceneObject> sceneObject) {
  if (!sceneObject) throw ArgumentNullError("sceneObject");
  return sceneObject->GetOrAdd<CommandBehaviour>();
}

Routine TickEachFrame(std::shared_ptr<CommandQueue> queue, Engine* engine, bool unscaled) {
  for (bool finished = false; !finished;) {
    finished = queue->Update(unscaled ? engine->UnscaledDeltaTime() : engine->DeltaTime());
    co_yield nullptr;
  }
}

std::shared_ptr<CommandQueue> QueueOf(CommandDelegate command) {
  auto queue = std::make_shared<CommandQueue>();
  queue->Enqueue(std::move(command));
  return queue;
}

}  // namespace

std::shared_ptr<CommandQueue> CommandBehaviour::Queue(const CommandList& commands) {
  auto queue = std::make_shared<CommandQueue>();
  queue->Enqueue(commands);
  AddQueue(queue);
  return queue;
}

void CommandBehaviour::AddQueue(std::shared_ptr<CommandQueue> queue) {
  if (!queue) throw ArgumentNullError("queue");
  if (!Contains(queues_, queue)) queues_.push_back(std::move(queue));
}

void CommandBehaviour::RemoveQueue(const std::shared_ptr<CommandQueue>& queue) {
  if (!queue) throw ArgumentNullError("queue");
  std::erase(queues_, queue);
}

void CommandBehaviour::Schedule(CommandList commands) {
  scheduler_.Add(Commands::Sequence(std::move(commands)));
}

void CommandBehaviour::OnFrame() {
  const double deltaTime = GetEngine().DeltaTime();
  std::erase_if(queues_, [](const auto& queue) {
    return queue.use_count() == 1 && queue->IsDone() && !queue->HasWork();
  });
  const auto now = queues_;  // commands may add and remove queues
  for (const auto& queue : now) queue->Update(double(deltaTime));
  scheduler_.Update(deltaTime);
}

std::shared_ptr<CommandQueue> Queue(Handle<SceneObject> sceneObject, const CommandList& commands) {
  return HostOf(sceneObject).Queue(commands);
}
void RemoveQueue(Handle<SceneObject> sceneObject, const std::shared_ptr<CommandQueue>& queue) {
  HostOf(sceneObject).RemoveQueue(queue);
}
void Schedule(Handle<SceneObject> sceneObject, CommandList commands) {
  HostOf(sceneObject).Schedule(std::move(commands));
}

Routine WaitTillFinished(std::shared_ptr<CommandQueue> queue, Engine& engine) {
  return TickEachFrame(std::move(queue), &engine, false);
}
Routine WaitTillFinishedUnscaled(std::shared_ptr<CommandQueue> queue, Engine& engine) {
  return TickEachFrame(std::move(queue), &engine, true);
}
RoutineHandle RunOn(std::shared_ptr<CommandQueue> queue, Component& host) {
  return host.StartRoutine(WaitTillFinished(std::move(queue), host.GetEngine()));
}
RoutineHandle RunOnUnscaled(std::shared_ptr<CommandQueue> queue, Component& host) {
  return host.StartRoutine(WaitTillFinishedUnscaled(std::move(queue), host.GetEngine()));
}

RoutineHandle Commands::RunOn(CommandDelegate command, Component& host) {
  return Quorvel::RunOn(QueueOf(std::move(command)), host);
}
RoutineHandle Commands::RunOnUnscaled(CommandDelegate command, Component& host) {
  return Quorvel::RunOnUnscaled(QueueOf(std::move(command)), host);
}
Routine Commands::WaitTillFinished(CommandDelegate command, Engine& engine) {
  return Quorvel::WaitTillFinished(QueueOf(std::move(command)), engine);
}
CommandDelegate Commands::Await(Routine commands) { return std::move(commands); }

}  // namespace Quorvel
