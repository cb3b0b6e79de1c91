#include "meta/clubs/chat/DeedRows.h"

#include "base/Contains.h"
#include "commands/Commands.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Audio.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "engine/text/RichText.h"
#include "framework/config/GameConfiguration.h"
#include "meta/clubs/ClubSettings.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"
#include "presentation/flow/Answer.h"

namespace Quorvel {

COMPONENT(DonationRequestItem, FetchableItem,
          FIELDS(nameText_, objectInfoText_, donationText_, donationBar_, helpButton_, coinEffect_))
COMPONENT(GiftBoxItem, FetchableItem, FIELDS(giftBoxes_, giftImage_, bodyText_, claimButton_, claimedText_))
COMPONENT(WeeklyStatsItem, FetchableItem, FIELDS(topPlayer_, topDonator_))
COMPONENT(TopWeeklyUserItem, Component,
          FIELDS(userType_, titleText_, nameText_, playerImage_, rewardTopUserButton_, coinEffect_))

namespace {

constexpr int mostCoins = 30;  // that fly at once

const std::string& Me() { return Lookups::Configuration()->myLinkedCognitoId; }

using Deed = std::function<void(const ClubDeeds::OnEnd&)>;
using OnEnd = std::function<void(bool isDone)>;

Routine Do(Handle<YieldButton> button, Deed deed, OnEnd onEnd) {
  const Answer<bool> isDone;
  deed([isDone](bool done) { isDone.Give(done); });
  co_yield Commands::WaitWhile([isDone] { return !isDone.HasCome(); });  // every call ends by itself
  if (button) button->CanBeUnlockedAfterYield = !*isDone.Get();          // once is enough
  onEnd(*isDone.Get());
}
// The button is locked until the deed has ended. The row hears of it, if it is still there.
void Bind(YieldButton& button, const std::function<Deed()>& prepare, const OnEnd& onEnd) {
  button.SetYieldListener([=, &button] { return Do(&button, prepare(), onEnd); });
}

void Burst(ParticleSystem& coins) {
  coins.Emit(mostCoins);
  PlayAudio(SoundEffectType::GoldCard);
}

}  // namespace

// --- free plays

void DonationRequestItem::OnWake() {
  Bind(
      *helpButton_, [this] { return std::bind_front(ClubDeeds::Help, donationRequest_); },
      WhileAlive(*this, [this](bool isDone) {
        if (isDone) Burst(*coinEffect_);
        Refresh();
      }));
}

void DonationRequestItem::Fill(const ClubDonationRequest& request) {
  donationRequest_ = request;
  Refresh();
}

void DonationRequestItem::Refresh() {
  const ClubDonationRequest& request = donationRequest_;
  SetOwner(request.cognitoId);
  nameText_->SetText(Lookups::Club().GetUserName(request.cognitoId, ""));
  objectInfoText_->SetText(Translate(IsMine() ? "donationrequest_item_your" : "donationrequest_item_other"));

  // The servers may not have counted the player's help yet.
  const bool isListed = Contains(request.contributions, Me());
  const bool hasHelped = isListed || Lookups::Club().AlreadyDonatedItems.contains(request.requestId);
  const int most = std::max(1, request.maxContributions);
  const int count = std::min(static_cast<int>(request.contributions.size()) + (hasHelped && !isListed), most);
  donationBar_->SetFillAmount(static_cast<float>(count) / static_cast<float>(most));
  donationText_->SetText(request.expired ? Translate("club_chat_donationExpired")
                                         : fmt::format("{}/{}", count, most));
  helpButton_->Object().SetActive(!IsMine());
  const bool canHelp = !hasHelped && !request.expired && count < most;
  helpButton_->SetInteractable(canHelp);
  helpButton_->CanBeUnlockedAfterYield = canHelp;  // its time may end while he waits for an answer
}

// --- gifts

void GiftBoxItem::OnWake() {
  Bind(
      *claimButton_, [this] { return std::bind_front(ClubDeeds::OpenGift, giftBox_); },
      WhileAlive(*this, [this](bool isDone) {
        if (isDone) giftBox_.allowedClaimers[Me()] = true;
        Fill(GiftBox(giftBox_));
      }));
}

void GiftBoxItem::Fill(const GiftBox& giftBox) {
  giftBox_ = giftBox;
  SetOwner(giftBox.gifter.id);
  const bool* claimed = giftBox.allowedClaimers.Find(Me());
  const bool isClaimed = claimed && *claimed;
  claimButton_->Object().SetActive(!IsMine() && !isClaimed);
  claimedText_->SetActive(!IsMine() && isClaimed);
  if (!giftBoxes_.empty())
    giftImage_->SetSprite(
        giftBoxes_[std::min(giftBoxes_.size() - 1, static_cast<std::size_t>(std::max(0, giftBox.spriteId)))]);
  const std::string name = Extension::WithTextMaterial(
      WithoutTags(Lookups::Club().GetUserName(giftBox.gifter)), "AmsiProCond-Ultra SDF - ChatDark");
  bodyText_->SetText(IsMine() ? Translate("club_giftBoxSent_you_message")
                              : Extension::FormatWith(Translate("club_giftBoxSent_message"), name));
}

// --- the best of a week

void WeeklyStatsItem::Fill(const ClubWeeklyStats& weeklyStats) {
  topPlayer_->Init(weeklyStats);
  topDonator_->Init(weeklyStats);
}

void TopWeeklyUserItem::OnWake() {
  const auto thank = [this](const ClubDeeds::OnEnd& onEnd) {
    ClubDeeds::Thank(weeklyStats_, userType_, onEnd);
  };
  Bind(
      *rewardTopUserButton_, [thank] { return thank; }, WhileAlive(*this, [this](bool isDone) {
        if (isDone) Burst(*coinEffect_);
        if (auto& user = TopUser(); user && isDone) user->contributors.push_back(Me());
        Init(ClubWeeklyStats(weeklyStats_));
      }));
}

std::optional<WeeklyTopUser>& TopWeeklyUserItem::TopUser() {
  return userType_ == ClubWeeklyStatsUserType::topDonator ? weeklyStats_.topDonator : weeklyStats_.topPlayer;
}

void TopWeeklyUserItem::Init(const ClubWeeklyStats& weeklyStats) {
  weeklyStats_ = weeklyStats;
  const auto& user = TopUser();
  const bool isMember = user && Lookups::Club().FindMember(user->id);
  Object().SetActive(isMember);
  if (!isMember) return;
  titleText_->SetText(Translate(userType_ == ClubWeeklyStatsUserType::topDonator
                                    ? "chat_weeklyStats_topDonator"
                                    : "chat_weeklyStats_topPlayer"));
  nameText_->SetText(Lookups::Club().GetUserName(*user));
  playerImage_->SetProfile(user->id, true);
  rewardTopUserButton_->Object().SetActive(user->id != Me());
  const bool canThank = !weeklyStats.expired && !Contains(user->contributors, Me());
  rewardTopUserButton_->SetInteractable(canThank);
  rewardTopUserButton_->CanBeUnlockedAfterYield = canThank;  // the news may come before the answer
}

}  // namespace Quorvel
