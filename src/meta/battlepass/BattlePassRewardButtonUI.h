#pragma once

#include "core/types/Bundle.h"
#include "engine/animation/Animator.h"
#include "engine/ui/UiImage.h"
#include "meta/battlepass/BattlePassAddressable.h"
#include "presentation/goods/GoodAssetProvider.h"

namespace Quorvel {

class PopupBattlePassPage;
class RewardItemCreator;

// How far the pass is, as a screen shows it: behind the truth until everything new was played.
struct BattlePassLook {
  int CurrentLevel = 0, MaxLevel = 0;
  int LockedLevels = 0;  // whose golden rewards are under a lock, from the first one on
  bool IsGolden() const { return LockedLevels == 0; }
  bool IsReached(int level) const { return level < CurrentLevel || CurrentLevel == MaxLevel; }
};

// What lies over a reward: a lock, a button to take it, or the sign that the player has it.
class BattlePassReardButtonState : public Component {
  COMPONENT_BODY(BattlePassReardButtonState)
 public:
  enum class ButtonState { None, Locked, Claimed, UnClaimed };
  void SetState(ButtonState state, bool showAnimation = false);

 private:
  Handle<SceneObject> lockerObj_, unclaimObj_, claimedObj_;
};

// One reward of a pass level. A tap takes it when it is open, and else shows what it holds.
class BattlePassRewardButtonUI : public Component {
  COMPONENT_BODY(BattlePassRewardButtonUI)
 public:
  static constexpr const char *VIPTicketUnlockTrigger = "VIPTicketUnlock",
                              *UnlockNewStageTrigger = "UnlockNewStage";

  void InitUI(int level, bool isGoldenButton, PopupBattlePassPage& page);
  void Show(const BattlePassLook& look, bool showAnimation = false);
  void PlayUnlockNewStage(const BattlePassLook& look);  // it can be taken from now on
  void PlayTicketUnlock();                              // its lock opens
  void ResetUI();                                       // closes the bubble

  void OnClickReceive();
  void OnRewardPreviewClick();

 private:
  void LoadAssets(const BattlePassAddressable& skin);
  Routine ClaimSingleReward(Bundle reward);
  CommandDelegate ClaimReward(const Bundle& reward);
  Routine ClaimChest(Bundle reward);

  Handle<UiImage> rewardBG_, claimIcon_, lockIcon_;
  Handle<UiImage> lockIconBack_, lockIconFront_;  // stand in for the lock while it opens
  Handle<RewardItemCreator> rewardItemCreator_;
  Handle<BattlePassReardButtonState> rewardButtonState_;
  Handle<Animator> rewardAnimator_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;

  Handle<PopupBattlePassPage> page_;
  int level_ = 0;
  bool isGoldenButton_ = false;
};

}  // namespace Quorvel
