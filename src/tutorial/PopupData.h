#pragma once

#include <functional>
#include <optional>

#include "base/Routine.h"
#include "core/services/Audio.h"
#include "core/types/SpriteAsset.h"
#include "engine/render/Sprite.h"

namespace Quorvel {

class Animator;

namespace Tutorial {

// What a lesson's bubble says. Steps have theirs as template fields: there texts, heights and pictures are
// edited.
struct PopupData {
  std::string message;  // a term, or the text itself
  // Where its middle goes, in units of the overlay from the screen's middle up. It makes way for what it
  // speaks of.
  float y = 0;
  bool localizeMessage = true;
  bool formatMessageWithCoin = false;  // into the text's first placeholder
  SpriteRef sprite;                    // beside the text
  std::optional<SoundEffectType> soundToPlay;
  bool withMask = true;  // the screen around it goes dark
  // Plays with the reward that comes out of the bubble after the tap; none for no reward.
  std::function<Routine(Handle<Animator> reward)> rewardCallback;
  SpriteAsset spriteAsset = SpriteAsset::None;  // into the text's first placeholder

  std::string GetFormattedMessage() const;
};

}  // namespace Tutorial
}  // namespace Quorvel
