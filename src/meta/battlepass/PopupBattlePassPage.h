#pragma once

#include "base/Random.h"
#include "engine/ui/ScrollArea.h"
#include "meta/battlepass/BattlePassProgressUI.h"
#include "meta/battlepass/BattlePassStageUI.h"
#include "presentation/flow/ShowQueue.h"
#include "presentation/popups/PopupBase.h"
#include "ui/widgets/Countdown.h"
#include "ui/widgets/RowList.h"

namespace Quorvel {

class BattlePass;

// The battle pass: its levels in a list, free rewards on one side and golden ones on the other. It plays what
// the player hasn't seen yet, also what comes while it is open; a tap ends that.
class PopupBattlePassPage : public PopupBase {
  COMPONENT_BODY(PopupBattlePassPage)
 public:
  static constexpr int MaxPointsToShow = 15;
  static constexpr const char *ActivateButtonTrigger = "ActivateButtonIdle",
                              *TicketUnlockTrigger = "VIPTicketUnlock";

  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void SetData(const PopupData& popupData) override;
  void Restore() override;
  void OnCloseButtonClicked() override;

  // The pass of this show, and its pictures.
  const BattlePass& Pass() const { return *pass_; }
  const BattlePassAddressable& Skin() const { return *addressable_; }
  BattlePassLook Look() const;  // how it is

  void ResetUI();                               // closes all bubbles
  bool IsLow(const SceneObject& object) const;  // at the lower edge, so that a bubble has to stand above it

  // The player's bar stands here for rewards that fly, in the place of the page's own head.
  Busy BorrowPlayerBar();

  void OnClickGoldenTicket();
  void OnInfoButtonClicked();
  void OnHurried() {
    if (!isOver_) show_.RunToEnd();
  }

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  void LoadAssets();
  void ShowAll(const BattlePassLook& look);
  void ShowBefore();
  BattlePassLook LookBeforeGold() const;
  int FirstNewLevel() const;
  bool HasNews() const;

  Routine UpdateAnimations();
  CommandDelegate CollectOrbs(int count);
  CommandDelegate CollectOrb(int index, int count);
  Routine UnlockStages(int first);
  Routine ActivateGoldenPass();
  CommandDelegate ScrollTolevel(int level);
  int RestingLevel() const;
  BattlePassStageUI& Stage(int level) const;

  Handle<Countdown> timer_;
  Handle<Label> titleText_;
  Handle<UiImage> titleImage_, bannerImage_, topBarPanel_, timerIcon_, activateButton_, progressMeter_,
      progressMeterFilling_, progressIcon_, levelIcon_, freeSectionIcon_, magicPassSectionIcon_,
      magicPassSectionIconActive_, magicPassSectionIconInActive_;
  Handle<SceneObject> inputBlocker_, orbsTarget_, orbsCollectionParent_, head_;
  Handle<BattlePassProgressUI> battlePassProgressUI_;
  Handle<RowList> list_;
  Handle<ScrollArea> scrollArea_;
  Handle<Animator> topAnimator_;
  std::shared_ptr<const GoodAssetProvider> assetProvider_;

  std::shared_ptr<const BattlePass> pass_;
  std::shared_ptr<const BattlePassAddressable> addressable_;
  ShowQueue show_;
  BusyFlag playing_;
  bool isBroken_ = false;  // a show that broke isn't begun again
  bool isOver_ = false;    // the pass has ended; the page closes when nothing flies
  Random random_;
  Subscription ended_, dragged_;
};

}  // namespace Quorvel
