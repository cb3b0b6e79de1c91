#pragma once

#include "commands/Commands.h"
#include "engine/particles/ParticleSystem.h"

// Particles that fly to a target: gold into its counter.
namespace Quorvel::Extension {

// The new place of a particle in the system's own space, from its age (0 to 1) and where it is.
using ParticlePosition = std::function<glm::vec3(float t, const glm::vec3& position)>;

// Places all live particles in each frame. Ends one frame after the last of them has gone, and waits for the
// first one: a system that never emits keeps it running. The function itself knows where the target is.
CommandDelegate MoveParticlesToTarget(Handle<ParticleSystem> particleSystem, Handle<SceneObject> target,
                                      ParticlePosition particlePosFunc, bool playAudio = true);
// Along the cubic curve from the system to the target, which may both move. Each keeps its depth.
CommandDelegate MoveParticlesToTargetBezier4(Handle<ParticleSystem> particleSystem,
                                             Handle<SceneObject> target, const glm::vec3& controlPoint1,
                                             const glm::vec3& controlPoint2);
// Clears the system at once and gives its rounds another length. The command waits that long; the system
// isn't started.
CommandDelegate UpdateDuration(ParticleSystem& particleSystem, double duration);

}  // namespace Quorvel::Extension
