#pragma once

#include "meta/events/EventSetting.h"

namespace Quorvel {

struct Bundle;
class PiggyBank;

// The player's piggy while the event runs. It holds between 0 and FullGold, and only ends give gold away.
class PiggyBankSetting : public EventSetting {
 public:
  PiggyBankSetting(Setting<>* owner, Sync sync, std::string_view name)
      : EventSetting(EventTypes::PiggyBank, owner, sync, name) {}

  Setting<double> GoldFactor{this, Sync::Yes, "goldFactor"};  // of offers, when the player got the piggy
  Setting<int> CurrentAmountOfGold{this, Sync::Yes, "currentAmountOfGold"};
  Setting<int> FullGold{this, Sync::Yes, "fullAmountOfGold"};
  Setting<int> MinPurchaseGold{this, Sync::Yes, "minPurchaseGold"};
  Setting<int> StartGold{this, Sync::Yes, "startGold"};
  Setting<bool> IsSold{this, Sync::Yes, "isSold"};

  bool IsFull() const { return CurrentAmountOfGold.Value() == FullGold.Value() && FullGold.Value() > 0; }
  bool CanBeOpened() const {
    return CurrentAmountOfGold.Value() > 0 &&
           (IsFull() || CurrentAmountOfGold.Value() >= MinPurchaseGold.Value());
  }
  bool IsValid() const { return FullGold.Value() >= 1 && MinPurchaseGold.Value() > 0; }
  // What the next won level adds; the bet on the level doesn't matter.
  int CurrentReward(int boost) const;
  int Win(int boost);

  // For quests that ask for an opened piggy, or sell a better one, it never rests, and stays as long as they
  // do.
  bool IsInCooldown() const override;
  std::int64_t GetEndTimestamp(const ConfigurableItem& event, bool previewActivation) const override;
  void Assign(const ConfigurableItem& event) override;
  void Deactivate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  bool CanShowConfigurable(const ConfigurableItem& event) override;
  void FillReport(AnalyticsQuorvelEventData& report) const override;
  void FillConfigurationReport(AnalyticsQuorvelEventConfigurationData& report) const override;

  static bool IsValidEvent(const ConfigurableItem& event);
};

}  // namespace Quorvel
