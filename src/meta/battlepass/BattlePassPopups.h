#pragma once

#include "core/types/Bundle.h"
#include "engine/text/Label.h"
#include "meta/battlepass/BattlePassAddressable.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/Countdown.h"

// What frames the battle pass: its announcement, its help, and what was left when it ended.
namespace Quorvel {

// Announces a new pass. The pass begins when this has closed, and then its page may open.
class PopupBattlePassEntry : public PopupBase {
  COMPONENT_BODY(PopupBattlePassEntry)
 public:
  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void SetData(const PopupData& popupData) override;
  void OnCloseButtonClicked() override;
  void OnShowBattlePassClicked();

 private:
  Handle<UiImage> eventBG_, eventHeader_;
  Handle<Label> titleText_;
  Handle<Countdown> timeLeftText_;
  std::shared_ptr<const BattlePassAddressable> addressable_;
};

struct BattlePassInfoData : PopupBaseData {
  std::shared_ptr<const BattlePassAddressable> addressable;
};

// The pass in four steps.
class PopUpBattlePassInfo : public PopupOf<BattlePassInfoData> {
  COMPONENT_BODY(PopUpBattlePassInfo)
 private:
  void Fill(const BattlePassInfoData& data) override;

  Handle<Label> titleText_;
  Handle<UiImage> title_, cards_, progressBar_, rewardChest_, magicPass_, arrow1_, arrow2_, arrow3_;
  Handle<SceneObject> continueButtonPanel_, closeButtonPanel_;  // the first one leads back to the lesson
};

struct BattlePassEndData : PopupBaseData {
  Bundle endReward;            // in the wallet already
  std::shared_ptr<Busy> held;  // no counter tells it before the chest has shown it
  std::shared_ptr<const BattlePassAddressable> addressable;
};

// A surprise when a pass has ended: what was left lying.
class PopUpBattlePassEnd : public PopupOf<BattlePassEndData> {
  COMPONENT_BODY(PopUpBattlePassEnd)
 public:
  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void OnCloseButtonClicked() override;  // shows it before

 private:
  void Fill(const BattlePassEndData& data) override;
  Routine ClaimChest(Bundle rewardBundle);

  Handle<UiImage> eventBG_, eventHeader_, rewardImage_;
  Handle<Label> titleText_;
  std::shared_ptr<const BattlePassAddressable> addressable_;
  Bundle reward_;
};

}  // namespace Quorvel
