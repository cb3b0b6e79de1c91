#pragma once

#include "core/types/Bundle.h"
#include "engine/animation/Animator.h"
#include "engine/template/Template.h"
#include "engine/ui/UiImage.h"
#include "meta/boardgame/BoardGameAddressable.h"
#include "presentation/flow/ShowQueue.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

class ChapterPreview;
class GoldPreview;

// Without anything in it the player just looks.
struct ChapterOverviewData : PopupBaseData {
  bool isChapterCompleted = false;  // by the board that was just done
  // Keeps the chapter's gold, which is paid, out of the top bar until it flies.
  std::shared_ptr<Busy> heldReward;
};

// The chapters of the dice board side by side. A chapter that was just completed is shown as such, then the
// popup closes by itself.
class PopupChapterOverview : public PopupOf<ChapterOverviewData> {
  COMPONENT_BODY(PopupChapterOverview)
 public:
  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void Restore() override;
  void OnCloseButtonClicked() override;
  void OnHurried() { show_.Hurry(); }

 protected:
  void OnFrame() override;

 private:
  void Fill(const ChapterOverviewData& data) override;
  void ShowChapters(bool isChapterCompleted);
  Routine Complete(std::shared_ptr<Busy> heldReward);
  Routine CompleteEvent();

  Handle<SceneObject> chapters_, congratulation_, closeButton_, timer_;
  Handle<UiRawImage> background_;
  Handle<Countdown> timeLeftText_;
  Handle<Label> rewardHeader_;
  Handle<GoldPreview> goldPreview_;
  Handle<Animator> overviewAnimator_;
  TemplateRef chapter_;

  std::shared_ptr<const BoardGame> event_;  // of this show
  std::shared_ptr<const BoardGameAddressable> addressable_;
  std::vector<Handle<ChapterPreview>> previews_;
  ShowQueue show_;
  Busy silence_;
};

}  // namespace Quorvel
