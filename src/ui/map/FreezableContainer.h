#pragma once

#include "base/Routine.h"
#include "engine/ui/UiControl.h"
#include "model/results/LevelEndgame.h"
#include "ui/map/IOnMap.h"

namespace Quorvel {

class MapsPage;
class TapGate;

// After a won level those with a higher number come first.
enum class RunnableOrderId {
  Generic = 0,
  ProgressMapContainer = 1,
  PlayContainer = 2,
  StarChestContainer = 3,
  CrownRunContainer = 3,
  TournamentContainer = 3,
  ClubChestContainer = 4
};

// A feature's place on the map page: the path, the Play button, a chest, an event. The page shows those that
// the player has reached, and keeps all of them as they were before a level until they show themselves what
// changed.
class FreezableContainer : public Component {
  COMPONENT_BODY(FreezableContainer)
 public:
  // Refreshes of the page leave its content alone.
  bool Frozen = false;

  virtual RunnableOrderId OrderId() const { return RunnableOrderId::Generic; }
  virtual bool ShouldRunWhileDisabled() const { return false; }  // so that it can appear after a level
  virtual bool ShouldBeActive() const { return true; }
  virtual int UnlocksAtLevelIndex() const { return 0; }
  static constexpr int NeverUnlocks = std::numeric_limits<int>::max();

  virtual void Init(MapsPage& maps);
  // What it does after a won level. Taps are off meanwhile; whoever asks the player something opens the gate.
  virtual Routine Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps);
  // A tap by code, as from a link. The action follows when what it opens has closed.
  virtual void OnClick(std::function<void()> afterAction);
  virtual void UpdateContent() = 0;

  void RefreshContent(bool forced);  // a forced one also while it is frozen, or the page behind a level
  void TryActivateAndUpdate(bool forceRefreshContent);
  // Pops in, when it is not there yet.
  CommandDelegate MakeVisible();

 protected:
  MapsPage* Maps() const;
  // Shows the popup. When it has ended, in whatever way, the container looks again and the action follows.
  void Open(MapPopup popup, std::function<void()> afterAction = {});
  void OpenAndShowNews(MapPopup popup, std::function<void()> afterAction);  // then all of the map looks again
  void ListenTo(UiButton& button);  // a tap is OnClick without an action
  // Six times a second: answers of features look up a lot, and nobody sees a change sooner.
  bool IsTimeToLook();
  // From its address; without one the image keeps what it shows.
  static void LoadIcon(const std::string& address, Handle<UiImage> image);

 private:
  static Routine Show(Handle<FreezableContainer> container, MapPopup popup,
                      std::function<void()> afterAction);

  Handle<MapsPage> maps_;
  RoutineHandle open_;
  double nextLook_ = 0;
  Subscription tap_;
};

// The button of a feature that answers through IOnMap; COMPONENT names FreezableContainer as its base. While
// it is seen it follows the feature, and hides itself when that has ended; only a refresh brings it back.
template <class Record, std::derived_from<FreezableContainer> Base = FreezableContainer>
class FeatureContainer : public Base {
 public:
  bool ShouldBeActive() const override { return IOnMap<Record>::Ask().has_value(); }
  void OnClick(std::function<void()> afterAction) override {
    this->Open(IOnMap<Record>::AskPopup(), std::move(afterAction));
  }
  Routine Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) override {
    if (auto* feature = Service<IOnMap<Record>>::Get()) co_yield feature->AfterLevel(*result, taps);
    co_yield Base::Run(std::move(result), taps);
  }
  void UpdateContent() override {
    shown_ = IOnMap<Record>::Ask();
    if (shown_) Fill(*shown_);
  }

 protected:
  virtual void Fill(const Record& now) = 0;
  void OnFrame() override {
    if (!this->IsTimeToLook()) return;
    if (auto* feature = Service<IOnMap<Record>>::Get()) feature->WhileSeen();
    const std::optional<Record> now = IOnMap<Record>::Ask();
    if (!now) {
      this->Object().SetActive(false);
    } else if (now != shown_) {
      this->RefreshContent(false);
    }
  }

 private:
  std::optional<Record> shown_;
};

}  // namespace Quorvel
