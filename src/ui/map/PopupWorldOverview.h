#pragma once

#include "engine/template/Template.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollArea.h"
#include "presentation/flow/ShowQueue.h"
#include "presentation/popups/PopupBase.h"
#include "ui/map/WorldThumbnail.h"

namespace Quorvel {

struct WorldOverviewData : PopupBaseData {
  enum class TransitionSource { None, LevelsPath, Levelless, CrownRunEnd };
  TransitionSource transition = TransitionSource::None;
  CommandDelegate rewardCommand;                   // between the two worlds; may be none
  std::function<void()> onAnimationEndedCallback;  // once
};

// All worlds, the newest on top, and how long it is until the next one. Opened with a transition it shows how
// one world is finished and the next one opens, and closes itself; a tap makes that faster.
class PopupWorldOverview : public PopupBase {
  COMPONENT_BODY(PopupWorldOverview)
 public:
  bool IsClosable() const override { return !above_->ActiveSelf(); }
  void SetData(const PopupData& popupData) override;
  void OnCloseButtonClicked() override;
  void OnHurried() { pace_ = 3; }

 protected:
  void OnFrame() override;
  void OnDisabled() override;

 private:
  static constexpr int BufferSize = 16;  // thumbnails that keep their pictures
  WorldState FindPlayer() const;
  void UpdateThumbnails();
  void LoadVisible();
  void SnapTo(int world);
  void UpdateCountdown();
  Routine Transition(std::shared_ptr<WorldOverviewData> data);
  WorldThumbnail* Thumbnail(int world) const;
  void Darken(bool isDark);  // the list, behind the world that is looked at
  void Close();

  Handle<UiRect> grid_;
  TemplateRef thumbnailTemplate_;
  Handle<ScrollArea> scroll_;
  Handle<Label> countdownText_;
  Handle<SceneObject> above_, fireworks_, center_, closeButton_;
  Handle<CanvasGroup> darkBackground_;

  std::vector<Handle<WorldThumbnail>> thumbnails_;  // by world
  std::set<int> loaded_;
  WorldState player_;
  ShowQueue transition_;
  float pace_ = 1;  // of the transition and its clips
  double countdownAt_ = 0;
  Subscription scrolled_;
};

}  // namespace Quorvel
