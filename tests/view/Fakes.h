#pragma once

#include "core/services/Audio.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "engine/render/SpriteLibrary.h"
#include "view/children/ValueCardView.h"
#include "view/InputHandler.h"

// What surrounds cards in a game, as far as tests ask for it.
namespace Quorvel::View {

struct TapLog : IInputHandler {
  void OnUndoButtonClicked() override {}
  void OnDrawNewCardsButtonClicked() override {}
  void OnAddWildcardButtonClicked() override {}
  void OnQuitButtonClicked() override {}
  void OnBuyGoldButtonClicked(PopupShopReason) override {}
  void OnCardClicked(int cardId) override { Taps.push_back(cardId); }
  std::vector<int> Taps;
};

// Each sound as "AddCard 2", with its index; a loop has its duration behind that.
struct SoundLog : IAudio {
  void PlayAudio(SoundEffectType type, const AudioOptions& options) override {
    Sounds.push_back(fmt::format("{} {}", NameOf(type), options.Index));
    if (options.LoopDuration > 0) Sounds.back() += fmt::format(" {}", options.LoopDuration);
  }
  void PlayAudio(FireSoundEffectType type, const AudioOptions&) override {
    Sounds.emplace_back(NameOf(type));
  }
  void PlayRandomAudio(SoundEffectType, float, float) override {}
  void PlayRandomAudio(FireSoundEffectType, float, float) override {}
  void ResetIndexOn(SoundEffectType) override {}
  std::vector<std::string> Sounds;
  Service<IAudio> Provided{*this};
};

// The face of an ordinary card.
inline ValueCardViewContent OrdinaryFace(const std::string& rank = "7-red",
                                         const std::string& suit = "heart") {
  const auto picture = [](const std::string& name) {
    return Engine::Current().System<SpriteLibrary>().Get(name);
  };
  ValueCardViewContent content;
  content.frontSprite = picture("cards/front");
  content.numberBig = picture("cards/rank-" + rank);
  content.numberSmall = picture("cards/rank-small-" + rank);
  content.suitSprite = picture("suits/" + suit);
  return content;
}

}  // namespace Quorvel::View
