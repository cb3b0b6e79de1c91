#pragma once

#include "commands/CommandQueue.h"
#include "ui/map/BasePage.h"
#include "ui/map/FreezableContainer.h"
#include "ui/map/ProgressWidgets.h"
#include "ui/map/TapGate.h"

namespace Quorvel {

class MenuFTUEBehaviour;
class RawImageResizer;
class UIRoot;

// The menu's main page: the world with the way through it, Play, and a container for each feature. When the
// player comes back from a level it lets them show, one after the other, what has changed.
class MapsPage : public BasePage {
  COMPONENT_BODY(MapsPage)
 public:
  static MapsPage* Instance();  // none while no menu is loaded

  void Init(UIRoot& uiRoot);
  void UpdateContent();  // and the background
  void Refresh();
  bool ContainersFrozen() const { return containersFrozen_; }
  void SetContainersFrozen(bool areFrozen);
  void SetDidWorldTransition() { didWorldTransition_ = true; }

  void StartLevel(int boost);
  // From the tap on Play until the level's end: nothing of the map may open meanwhile.
  bool IsPlayerAway() const { return isPlayerAway_; }
  // Everything that follows a level, in the queue that is given. Ends with the page as it rests.
  Routine ShowUpdates(std::shared_ptr<const LevelEndgame> result, std::weak_ptr<CommandQueue> commandQueue);
  void ClearQueue();  // runs what is left of it at once
  void UpdateBackground(bool forced);
  void OnScreenScrolledIn() override;
  bool CloseList() override;
  void ShowNews();  // what has changed, while the page is in view

  template <class T>
  T* GetContainer() const {
    for (const auto& container : containers_) {
      if (T* found = dynamic_cast<T*>(container.Get())) return found;
    }
    return nullptr;
  }
  // Also while there is no map.
  template <class T>
  static T* Find() {
    const MapsPage* map = Instance();
    return map ? map->GetContainer<T>() : nullptr;
  }
  FreezableContainer* GetContainer(const ClassInfo& type) const;
  // A lesson that the map has, if any.
  static MenuFTUEBehaviour* FindFTUE(const ClassInfo& lesson);
  template <class T>
  static MenuFTUEBehaviour* FindFTUE() {
    return FindFTUE(T::StaticClass());
  }
  PlayerImageVisualProgress* PlayerVisualProgress() const { return playerVisualProgress_.Get(); }
  UiRawImage& MapBackground() const { return *mapBackgroundRawImage_; }

 protected:
  void OnWake() override;
  void OnStart() override;
  void OnFocus(bool hasFocus) override;

 private:
  Routine ScrollInLater();
  Routine RunContainers(std::shared_ptr<const LevelEndgame> result);
  MenuFTUEBehaviour* GetStartableFTUE(LevelEndgame::EndgameState state) const;
  Routine StartFTUEOrPopup(Handle<MenuFTUEBehaviour> ftue, LevelEndgame::EndgameState state);
  void ComeToRest();
  bool IsCrownRunWaiting() const;
  Routine InviteToCrownRun();
  Routine ShowCrownRunEntry();
  void ActiveSceneChanged(const std::string& oldScene);
  Routine ShowAfterSceneChange();
  void PlayMenuSong();
  void CheckNextPathAddressable();
  void LoadBackground(const std::string& address, bool replaces);

  Handle<UIRoot> uiRoot_;
  std::vector<Handle<FreezableContainer>> containers_;
  Handle<UiRawImage> mapBackgroundRawImage_, previousMenuBackground_;
  Handle<UiImage> goldenWorldBanner_;
  Handle<SceneObject> ftueContainerGO_;  // holds the tutorials of the map
  Handle<PlayerImageVisualProgress> playerVisualProgress_;
  bool containersFrozen_ = false, didWorldTransition_ = false, nextWorldAddressableAssertFired_ = false,
       isShowingCrownRunEntry_ = false, isPlayerAway_ = false;
  std::weak_ptr<CommandQueue> commandQueue_;
  std::optional<TapGate> taps_;
  Subscription sceneChanged_, progressApplied_, popupHidden_, textsChanged_, eventsUpdated_,
      configurationsLoaded_;
};

}  // namespace Quorvel
