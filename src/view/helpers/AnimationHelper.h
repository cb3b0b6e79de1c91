#pragma once

#include "core/services/Audio.h"
#include "core/services/Music.h"
#include "engine/animation/SkeletalAnimation.h"
#include "engine/particles/ParticleSystem.h"

namespace Quorvel {

// What clips can call at their moments: sounds, music, particles, shakes, figures and methods of other
// components. Clips name these methods, so they keep their names and arguments.
class AnimationHelper : public Component {
  COMPONENT_BODY(AnimationHelper)
 public:
  void PlayFireSoundEffect(FireSoundEffectType type);
  void PlaySoundEffect(SoundEffectType type);
  void PlayLoopedSoundEffect(const std::string& nameAndFrames);  // "BGPlayerTap:90" repeats it for 1.5 s
  void PlayRandomSoundEffect(SoundEffectType type);
  void PlayNextSoundEffectIndex(SoundEffectType type);  // the clip behind the one played last
  void PlaySoundEffectIndex0(SoundEffectType type);
  void PlaySoundEffectIndex1(SoundEffectType type);
  void PlaySoundEffectIndex2(SoundEffectType type);
  void PlaySoundEffectIndex3(SoundEffectType type);
  void PlaySoundEffectIndex4(SoundEffectType type);
  void PlaySoundEffectIndex5(SoundEffectType type);
  void SwitchMusic(MusicType type);

  void EmitParticles(int amount);
  void CallAttachedEvent(int index);  // beyond either end: the first or the last one
  void ShakeTransform();

  struct SkeletonAnimation {
    int skeleton = 0;  // its place in the list
    std::string animation;
  };
  void SkeletonLoop(const SkeletonAnimation& wanted);
  void SkeletonSingle(const SkeletonAnimation& wanted);
  void SkeletonResetAll();  // hides them

 protected:
  void OnDisabled() override;

 private:
  void PlaySkeleton(const SkeletonAnimation& wanted, bool isLooping);

  std::optional<glm::vec3> sizeBeforeShake_;  // while one runs
  Handle<ParticleSystem> particleSystem_;
  std::vector<Handle<SkeletalAnimation>> skeletons_;
  // Each calls these methods of the nearest object at or above this one that has them.
  std::vector<std::vector<std::string>> events_;
};

}  // namespace Quorvel
