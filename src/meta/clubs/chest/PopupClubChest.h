#pragma once

#include "base/Clock.h"
#include "meta/clubs/chest/ClubChestMeter.h"
#include "meta/clubs/chest/ClubChestViews.h"
#include "presentation/flow/ShowQueue.h"
#include "presentation/popups/PopupBase.h"
#include "ui/map/IOnMap.h"
#include "ui/map/MapRecords.h"
#include "ui/widgets/Countdown.h"
#include "ui/widgets/ScrollView.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

struct ClubChestsSetting;

// The chest that the player's club fills: how far it is, who has helped, and what it brings. What was won
// since the player looked last runs over the meter.
class PopupClubChest : public PopupBase {
  COMPONENT_BODY(PopupClubChest)
 public:
  static constexpr int SecondsUntilNextRequest = 20;

  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void SetData(const PopupData& popupData) override;
  void Restore() override { show_.Clear(); }
  void OnInfoButton();
  void OnHurried() { show_.Hurry(); }
  YieldButton& ClaimButton() const { return *claimButton_; }

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  void RefreshView();
  void ShowMeter(const ClubChestMeter& meter, float levels);
  void ShowState();
  void ShowMembers();
  Routine FlyStar();
  Routine Grow(std::vector<int> tiers, int seen, int levels);
  static Routine OnClaimReward(Handle<PopupClubChest> self);

  Handle<ClubChestView> chest_;
  Handle<ClubChestView> chestCurrent_, chestNext_;  // at the meter's ends
  Handle<SceneObject> meterGO_, sign_, star_, completionTitleGO_;
  Handle<UiImage> counterFillbar_;
  Handle<Label> mainCounter_, fromText_, message_, bottomBarInfo_;
  Handle<Countdown> timeTillClaim_;
  Handle<YieldButton> claimButton_;
  Handle<ScrollView> scrollView_;
  TemplateRef clubMemberItemTemplate_;

  ScrollView::Rows clubMemberItems_;
  ShowQueue show_;
  Subscription clubChanged_;
  NotBefore nextUpdate_;
  bool isGrowing_ = false, wasOver_ = false, playedFailSound_ = false;
};

// The club begins to fill a chest. Who is sent away while he reads it is led to another club.
class PopupClubChestEvent : public PopupBase {
  COMPONENT_BODY(PopupClubChestEvent)
 public:
  void SetData(const PopupData& popupData) override;
  void OnOkButtonClicked();

 protected:
  void OnWake() override;

 private:
  void ShowWayOn();

  Handle<Label> descriptionText_, okButtonText_;
  Handle<Countdown> timeLeftText_;
  Subscription clubChanged_;
};

// The chest's button on the map.
class ClubChestAnswers : public Component, public IOnMap<ClubChestOnMap> {
  COMPONENT_BODY(ClubChestAnswers)
 public:
  std::optional<ClubChestOnMap> Now() const override;
  MapPopup Popup() override;

 private:
  Service<IOnMap> onMap_{*this};
};

// Tells the player once when a chest begins.
CommandDelegate TellOfClubChest();

}  // namespace Quorvel
