/*
 * Turns calls from animation clips into sounds, music, particles, shakes, skeleton animations and
 * calls to other components. Most methods pass straight on to a service or a bound object, and
 * missing particles or skeletons are skipped quietly. Only the shake keeps state between calls:
 * sizeBeforeShake_ holds the size to go back to and also marks that a shake is running. A method
 * that clips call by name has to stay in the METHODS list below.
 */
#include "view/helpers/AnimationHelper.h"

#include "base/Text.h"
#include "commands/CommandBehaviour.h"
#include "commands/extension/SceneObjectExtension.h"
#include "commands/Shakes.h"
#include "core/extension/EnumUtil.h"
#include "core/services/Audio.h"
#include "core/services/Music.h"
#include "engine/input/PointerRelay.h"

namespace Quorvel {

RECORD(AnimationHelper::SkeletonAnimation, skeleton, animation)
COMPONENT(AnimationHelper, Component,
          FIELDS((particleSystem_, MayBeUnbound), (skeletons_, MayBeUnbound), events_),
          METHODS(PlayFireSoundEffect, PlaySoundEffect, PlayLoopedSoundEffect, PlayRandomSoundEffect,
                  PlayNextSoundEffectIndex, PlaySoundEffectIndex0, PlaySoundEffectIndex1,
                  PlaySoundEffectIndex2, PlaySoundEffectIndex3, PlaySoundEffectIndex4, PlaySoundEffectIndex5,
                  SwitchMusic, EmitParticles, CallAttachedEvent, ShakeTransform, SkeletonLoop, SkeletonSingle,
                  SkeletonResetAll))

void AnimationHelper::PlayFireSoundEffect(FireSoundEffectType type) { PlayAudio(type, {.Index = -1}); }
void AnimationHelper::PlaySoundEffect(SoundEffectType type) { PlayAudio(type); }
void AnimationHelper::PlayRandomSoundEffect(SoundEffectType type) { PlayRandomAudio(type); }
void AnimationHelper::PlayNextSoundEffectIndex(SoundEffectType type) {
  PlayAudio(type, {.PlayNextIndex = true});
}
// The index is fixed by the method's name, as the argument carries only the sound.
void AnimationHelper::PlaySoundEffectIndex0(SoundEffectType type) { PlayAudio(type, {.Index = 0}); }
void AnimationHelper::PlaySoundEffectIndex1(SoundEffectType type) { PlayAudio(type, {.Index = 1}); }
void AnimationHelper::PlaySoundEffectIndex2(SoundEffectType type) { PlayAudio(type, {.Index = 2}); }
void AnimationHelper::PlaySoundEffectIndex3(SoundEffectType type) { PlayAudio(type, {.Index = 3}); }
void AnimationHelper::PlaySoundEffectIndex4(SoundEffectType type) { PlayAudio(type, {.Index = 4}); }
void AnimationHelper::PlaySoundEffectIndex5(SoundEffectType type) { PlayAudio(type, {.Index = 5}); }

void AnimationHelper::PlayLoopedSoundEffect(const std::string& nameAndFrames) {
  const std::size_t colon = nameAndFrames.find(':');
  // Without a colon the number part is made empty. Adding 1 to npos would wrap round to 0 and take
  // the whole text as the number.
  const auto frames = ToNumber<int>(
      std::string_view(nameAndFrames).substr(colon == std::string::npos ? nameAndFrames.size() : colon + 1));
  const auto sound = Extension::ParseEnum<SoundEffectType>(nameAndFrames.substr(0, colon));
  // A missing number counts as -1 and so fails together with the negative ones, while 0 frames
  // pass. A name that matches no sound is caught by its empty NameOf.
  if (frames.value_or(-1) < 0 || NameOf(sound).empty()) {
    throw std::invalid_argument(fmt::format("\"{}\" is no sound and number of frames", nameAndFrames));
  }
  // The cast comes before the division, or 45 frames would become 0 s in place of 0.75 s.
  PlayAudio(sound, {.LoopDuration = static_cast<float>(*frames) / 60});
}

void AnimationHelper::SwitchMusic(MusicType type) { FadeMusicTo(type, false); }

void AnimationHelper::EmitParticles(int amount) {
  if (amount > 0 && particleSystem_) particleSystem_->Emit(amount);
}

void AnimationHelper::CallAttachedEvent(int index) {
  // This has to come before the clamp, whose upper bound would be -1 for an empty list, below its
  // lower one. With three lists, an index of -3 calls the first and 7 the last.
  if (events_.empty()) return;
  const int last = static_cast<int>(events_.size()) - 1;
  for (const std::string& method : events_[static_cast<std::size_t>(std::clamp(index, 0, last))]) {
    CallMethodAbove(Object(), method);
  }
}

void AnimationHelper::ShakeTransform() {
  if (sizeBeforeShake_) return;  // a second one would take the swollen size for the object's own
  sizeBeforeShake_ = Object().LocalScale();
  // The size is released only when the shake is over, so calls during it do nothing and the next
  // one after it measures afresh.
  Commands::RunOn(Commands::Sequence(Commands::ShakeTransform(Object()),
                                     Commands::Do([this] { sizeBeforeShake_.reset(); })),
                  *this);
}

void AnimationHelper::OnDisabled() {
  // The routines stop first, so that a running shake cannot change the size after it is put back.
  // The step that clears sizeBeforeShake_ is cut off with them, so it is cleared here; otherwise
  // each later shake would return at once.
  StopRoutines();
  if (sizeBeforeShake_) Object().SetLocalScale(*sizeBeforeShake_);
  sizeBeforeShake_.reset();
}

void AnimationHelper::SkeletonLoop(const SkeletonAnimation& wanted) { PlaySkeleton(wanted, true); }
void AnimationHelper::SkeletonSingle(const SkeletonAnimation& wanted) { PlaySkeleton(wanted, false); }

void AnimationHelper::PlaySkeleton(const SkeletonAnimation& wanted, bool isLooping) {
  // Unlike the index of CallAttachedEvent, one out of range is ignored and not moved to the
  // nearest entry.
  if (wanted.skeleton < 0 || wanted.skeleton >= static_cast<int>(skeletons_.size())) return;
  const Handle<SkeletalAnimation>& skeleton = skeletons_[static_cast<std::size_t>(wanted.skeleton)];
  if (!skeleton) return;
  // SkeletonResetAll may have hidden the figure, so it is shown again before it gets its
  // animation.
  Extension::SetActiveState(skeleton->Object(), true);
  skeleton->Set(0, wanted.animation, isLooping);
}

void AnimationHelper::SkeletonResetAll() {
  for (const auto& skeleton : skeletons_) {
    if (skeleton) Extension::SetActiveState(skeleton->Object(), false);
  }
}

}  // namespace Quorvel
