/*
 * Steers live particles by a function of their age, frame by frame, as a command that runs until
 * they are gone. MoveParticlesToTargetBezier4 only supplies such a function; the loop and its end
 * are in MoveParticlesToTarget.
 */
#include "commands/more/ParticleSystemExtension.h"

#include "core/Assert.h"
#include "core/extension/Extensions.h"
#include "core/types/Sounds.h"

namespace Quorvel::Extension {

CommandDelegate MoveParticlesToTarget(Handle<ParticleSystem> particleSystem, Handle<SceneObject>,
                                      ParticlePosition particlePosFunc, bool playAudio) {
  Assert::IsNotNull(particleSystem, "particleSystem != null");
  struct Flight {
    bool ParticlesSpawn = false;
    std::size_t Count = 0;
  };
  // Shared, because the step writes it and the loop's condition reads it, each from its own
  // lambda.
  auto flight = std::make_shared<Flight>();
  const auto step = [=] {
    // Setting {true, 0} makes the condition below false, so the command ends instead of waiting
    // for particles that can't come.
    if (!particleSystem) {  // gone with what it flew over
      *flight = {true, 0};
      return;
    }
    const std::span<Particle> particles = particleSystem->Particles();
    flight->Count = particles.size();
    // Stays true once set, which tells "none yet" from "none left": a count of 0 goes on waiting
    // before the first particle and ends the loop after it.
    if (flight->Count > 0) flight->ParticlesSpawn = true;
    for (Particle& particle : particles)
      particle.Position = particlePosFunc(particle.Age(), particle.Position);
  };
  return Commands::Parallel(
      playAudio ? Commands::PlayAudio(SoundEffectType::TopBarGoldMoving) : Commands::None(),
      Commands::While([flight] { return !flight->ParticlesSpawn || flight->Count != 0; },
                      {Commands::Do(step), Commands::WaitForFrames(1)}));
}

CommandDelegate MoveParticlesToTargetBezier4(Handle<ParticleSystem> particleSystem,
                                             Handle<SceneObject> target, const glm::vec3& controlPoint1,
                                             const glm::vec3& controlPoint2) {
  return MoveParticlesToTarget(particleSystem, target, [=](float t, const glm::vec3& position) {
    // Without a target the particles stay where they are.
    if (!target) return position;
    const glm::vec3 point =
        Bezier4(particleSystem->Object().Position(), controlPoint1, controlPoint2, target->Position(), t);
    return glm::vec3(point.x, point.y, position.z);
  });
}

CommandDelegate UpdateDuration(ParticleSystem& particleSystem, double duration) {
  particleSystem.StopAndClear();
  particleSystem.Duration = duration;
  return Commands::WaitForSeconds(duration);
}

}  // namespace Quorvel::Extension
