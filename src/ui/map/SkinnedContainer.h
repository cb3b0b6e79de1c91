#pragma once

#include "core/types/Placements.h"
#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "engine/ui/UiImage.h"
#include "presentation/assets/BaseAddressable.h"
#include "ui/map/FreezableContainer.h"

namespace Quorvel {

// The button of an offer or quest that runs for a while: its picture comes from afar, and it counts down.
// What all kinds share; see BaseSkinnedMultiContainer.
class SkinnedContainer : public FreezableContainer {
  COMPONENT_BODY(SkinnedContainer)
 public:
  bool IsActivated() const { return buttonGO_->ActiveSelf(); }
  Routine Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) override;
  bool ShouldRunWhileDisabled() const override { return HasItem(); }
  bool ShouldBeActive() const override { return HasItem(); }
  void UpdateContent() override;
  void OnClick(std::function<void()> afterAction) override { OnButtonClicked(std::move(afterAction)); }
  virtual void OnButtonClicked(std::function<void()> afterAction);

 protected:
  // What a button shows of an item.
  struct Face {
    std::int64_t EndTimestamp = 0;  // UTC milliseconds
    std::shared_ptr<const BaseAddressable> Skin;
    std::string Icon;  // an address
  };

  virtual bool CanShowItem() const { return true; }
  virtual void EndItems() {}                            // at the start of each refresh
  virtual void SetTime(const std::string& /*time*/) {}  // each new text of the countdown

  virtual std::size_t ItemCount() const = 0;
  virtual int NumericIdOf(std::size_t item) const = 0;  // of a live item
  virtual Face FaceOf(std::size_t item) const = 0;
  virtual bool IsWorthShowing(std::size_t /*item*/) const { return true; }
  virtual void FinishShowing(std::size_t /*item*/) {}
  virtual void OpenPopup(std::size_t item, std::function<void()> afterAction) = 0;
  virtual void RefreshAllOfThisKind() = 0;

  void OnWake() override;
  void OnEnabled() override { UpdateContent(); }
  void OnFrame() override;
  bool IsOnGameView() const { return isOnGameView_; }

 private:
  bool HasItem() const { return CanShowItem() && index_ < static_cast<int>(ItemCount()); }
  std::size_t Place() const { return static_cast<std::size_t>(index_); }
  bool UnderlyingItemChanged() const;
  void UpdateText();
  void LoadIcon(const Face& face);

  Handle<UiButton> button_;
  Handle<SceneObject> highlight_, buttonGO_, themeDecorations_;
  Handle<UiImage> buttonImage_;
  Handle<Label> timeText_;
  int index_ = 0;              // two buttons of a kind show the first and the second live item
  bool isOnGameView_ = false;  // lies on the level's screen

  std::optional<std::int64_t> objectiveDate_;  // UTC milliseconds
  std::int64_t lastSetRemainingTime_ = -1;     // seconds
  int shownNumericId_ = 0;
  bool isUpdating_ = false;
  Subscription click_;
};

// For one kind of item, with what is saved of each for the player. Whenever a popup of that kind closes, all
// its buttons look again.
template <class T, class T1>
class BaseSkinnedMultiContainer : public SkinnedContainer {
 public:
  using Item = std::pair<std::shared_ptr<const T>, T1*>;
  using ShowEvent = std::function<void(const Item&, Placements, std::function<void()>)>;

  // All buttons of this kind on the map look again, also while the page is frozen.
  static void RefreshAll() {
    std::erase_if(containers_, [](const auto& container) { return !container; });
    for (const auto& container : std::vector(containers_)) {
      if (container) container->TryActivateAndUpdate(true);
    }
  }

 protected:
  virtual ShowEvent ShowEventPopup() = 0;
  virtual std::vector<Item> ActiveItems() const = 0;
  virtual std::shared_ptr<const BaseAddressable> GetAddressable(const T& item) const = 0;
  virtual std::string IconAddress(const BaseAddressable& addressable) const = 0;
  virtual void FinalShowSetup(const Item&) {}

  void Init(MapsPage& maps) override {
    SkinnedContainer::Init(maps);
    containers_.push_back(this);
  }

 private:
  std::size_t ItemCount() const override { return ActiveItems().size(); }
  int NumericIdOf(std::size_t item) const override { return ActiveItems()[item].first->numericId; }
  Face FaceOf(std::size_t item) const override {
    const auto [configured, setting] = ActiveItems()[item];
    const auto skin = GetAddressable(*configured);
    return {.EndTimestamp = setting->GetEndTimestamp(*configured, false),
            .Skin = skin,
            .Icon = skin ? IconAddress(*skin) : ""};
  }
  void FinishShowing(std::size_t item) override { FinalShowSetup(ActiveItems()[item]); }
  void OpenPopup(std::size_t item, std::function<void()> afterAction) override {
    ShowEventPopup()(ActiveItems()[item], Placements::MenuButton, std::move(afterAction));
  }
  void RefreshAllOfThisKind() override {
    RefreshAll();
    if (IsOnGameView()) UpdateContent();
  }

  inline static std::vector<Handle<BaseSkinnedMultiContainer>> containers_;
};

}  // namespace Quorvel
