#pragma once

#include "engine/particles/ParticleSystem.h"
#include "meta/clubs/chat/ChatRows.h"
#include "meta/clubs/ClubDeeds.h"
#include "ui/widgets/YieldButton.h"

// Rows with something to do for the club. The deeds themselves stand in ClubDeeds.h.
namespace Quorvel {

// A member asks for free plays.
class DonationRequestItem : public ChatRowOf<ClubDonationRequest> {
  COMPONENT_BODY(DonationRequestItem)
 protected:
  void OnWake() override;
  void Fill(const ClubDonationRequest& request) override;

 private:
  void Refresh();

  Handle<Label> nameText_, objectInfoText_, donationText_;
  Handle<UiImage> donationBar_;
  Handle<YieldButton> helpButton_;
  Handle<ParticleSystem> coinEffect_;
  ClubDonationRequest donationRequest_;
};

// Somebody has bought something for all.
class GiftBoxItem : public ChatRowOf<GiftBox> {
  COMPONENT_BODY(GiftBoxItem)
 protected:
  void OnWake() override;
  void Fill(const GiftBox& giftBox) override;

 private:
  std::vector<SpriteRef> giftBoxes_;
  Handle<UiImage> giftImage_;
  Handle<Label> bodyText_;
  Handle<YieldButton> claimButton_;
  Handle<SceneObject> claimedText_;
  GiftBox giftBox_;
};

// The best of a week, each with a button of thanks.
class WeeklyStatsItem : public ChatRowOf<ClubWeeklyStats> {
  COMPONENT_BODY(WeeklyStatsItem)
 protected:
  void Fill(const ClubWeeklyStats& weeklyStats) override;

 private:
  Handle<class TopWeeklyUserItem> topPlayer_, topDonator_;
};

class TopWeeklyUserItem : public Component {
  COMPONENT_BODY(TopWeeklyUserItem)
 public:
  void Init(const ClubWeeklyStats& weeklyStats);

 protected:
  void OnWake() override;

 private:
  std::optional<WeeklyTopUser>& TopUser();

  ClubWeeklyStatsUserType userType_{};
  Handle<Label> titleText_, nameText_;
  Handle<PlayerImage> playerImage_;
  Handle<YieldButton> rewardTopUserButton_;
  Handle<ParticleSystem> coinEffect_;
  ClubWeeklyStats weeklyStats_;
};

}  // namespace Quorvel
