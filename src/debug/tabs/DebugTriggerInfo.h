#pragma once

#include "debug/DebugMenu.h"
#include "debug/tabs/BaseInfoItem.h"
#include "meta/triggers/TriggerItemSetting.h"

namespace Quorvel {

// When it may run, when it began and ends, and how long it rests.
std::string RunReport(const TriggerConfigurable& item, const TriggerItemSetting& setting);

// For a run that a developer forces: five minutes where nothing says when it ends. Written into the loaded
// configuration, where everybody reads the end of a run.
void GiveDuration(const TriggerConfigurable& item);

// A row for a quest or an offer. What differs says Kind: its types Item and State, its manager, and where its
// states are saved.
template <class Kind>
class DebugTriggerInfo : public BaseInfoItem {
 public:
  using Item = typename Kind::Item;
  using State = typename Kind::State;
  using Items = std::vector<std::shared_ptr<const Item>>;

  void Init(std::shared_ptr<const Item> item) {
    item_ = std::move(item);
    bool hasVariants = false;
    for (const auto& other : Kind::Manager().ItemsSource()) {
      if (other->numericId != item_->numericId || other->variantId == item_->variantId) continue;
      hasVariants = true;
      isInactiveVariant_ = isInactiveVariant_ || WasHad(*other);
    }
    Object().SetName(item_->id);  // by which scripts find it
    ShowName(
        fmt::format("{} {}{}", item_->Key(), item_->id, hasVariants && WasHad(*item_) ? "\tActivated" : ""));
  }

  void Refresh() {
    const State& state = Kind::Saved().Item(*item_);
    ShowState(!isInactiveVariant_ && item_->FitsSegmentation(true), state.IsActive(*item_), ExtraInfo(state));
  }

  // For as long as it is configured to run, else for five minutes.
  void Activate() override {
    if (!item_->IsValid()) return Log::Error("{} {} is not valid", Kind::Name, item_->id);
    MakeRoom();
    State& state = Kind::Saved().Item(*item_);
    if (!state.IsAssigned()) state.Assign(*item_);
    if (!state.IsAvailable()) state.MakeAvailable(*item_);
    GiveDuration(*item_);
    state.Activate(*item_, Placements::DebugMenu, "Forced");
    state.UpdateConfigurable(*item_);
    ShowPopup(state);
    Refresh();
    DebugMenu::CloseAbove(*this);
  }

  // As if the player had never had it.
  void Deactivate() override {
    Forget(*item_);
    Refresh();
  }

 protected:
  virtual std::string ExtraInfo(const State& state) const = 0;
  virtual void ShowPopup(State& state) const = 0;
  virtual bool TakesRoomOnMap(const Item&) const { return true; }

  std::shared_ptr<const Item> item_;
  bool isInactiveVariant_ = false;  // the player has had another one, and keeps it

 private:
  static bool WasHad(const Item& item) {
    return Kind::Saved().Has(item) && Kind::Saved().Item(item).ActivatedBefore();
  }
  static void Forget(const Item& item) {
    Kind::Saved().Item(item).Reset();
    Kind::Manager().EndItems();  // and lets go of its pictures
  }

  // Two have a button there: of those that run the second one goes.
  void MakeRoom() const {
    if (!TakesRoomOnMap(*item_)) return;
    Items running;
    for (const auto& item : Kind::Manager().ItemsSource()) {
      const bool isRunning = Kind::Saved().Has(*item) && Kind::Saved().Item(*item).IsActive(*item);
      if (isRunning && item->Key() != item_->Key() && TakesRoomOnMap(*item)) running.push_back(item);
    }
    if (running.size() > 1) Forget(*running[1]);
  }
};

}  // namespace Quorvel
