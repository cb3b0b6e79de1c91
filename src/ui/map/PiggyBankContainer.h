#pragma once

#include "commands/CommandQueue.h"
#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/text/Label.h"
#include "ui/map/FreezableContainer.h"
#include "ui/map/MapRecords.h"
#include "ui/map/VisualProgress.h"

namespace Quorvel {

class ShopMenuButton;

// The gold in the piggy bank, which the gold of a level flies to.
class PiggyVisualProgress : public BaseVisualProgress {
  COMPONENT_BODY(PiggyVisualProgress)
 public:
  void Refresh(int amount) override;
  void UpdateWith(int amount) override;
  void SetGoldText(int amount);

 private:
  Routine Collect(int amount);
  Handle<Label> goldText_;
  Handle<ParticleSystem> coins_, coinHit_;
  Handle<Animator> piggyAnimator_;
};

// The piggy bank beside the shop, which makes room for it. The piggy says once that it is full, and once that
// its last day has begun; to whoever comes from the title, too.
class PiggyBankContainer : public FeatureContainer<PiggyBankOnMap>, public IVisualProgressContainer {
  COMPONENT_BODY(PiggyBankContainer)
 public:
  static constexpr const char* FullLocTag = "piggyBank_SpeechFull";
  static constexpr const char* OnlyLeftLocTag = "piggyBank_SpeechLeft";

  bool ShouldRunWhileDisabled() const override { return true; }
  BaseVisualProgress* VisualProgress() const override { return visualProgress_.Get(); }
  Routine Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) override;
  void UpdateContent() override;

 protected:
  void OnWake() override;
  void OnFrame() override;
  void OnDisabled() override;
  void Fill(const PiggyBankOnMap& piggy) override;

 private:
  void ShowMessage(const std::string& text, double time);
  void WriteSpeech(const std::string& text);

  Handle<UiButton> containerButton_;
  Handle<ShopMenuButton> shopMenuButton_;
  Handle<PiggyVisualProgress> visualProgress_;
  Handle<SceneObject> speechBubble_;
  Handle<Label> speechText_;
  Handle<UiRect> speechPanel_;
  std::unique_ptr<CommandQueue> queue_;  // of what the piggy says
  int showingMessages_ = 0;
  bool readyForMessages_ = false;  // not before the player has come to the map
  bool mustWait_ = false;          // until nothing else greets him
  bool hasSaidFull_ = false, hasSaidOnlyLeft_ = false;
  bool isUpdating_ = false;  // showing and hiding itself calls for an update
  Subscription sceneChanged_;
};

}  // namespace Quorvel
