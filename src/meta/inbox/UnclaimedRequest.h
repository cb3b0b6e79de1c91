#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/Json.h"
#include "core/types/Bundle.h"

namespace Quorvel {

struct AnalyticsItemReceivedData;
class Inbox;

// A gift that waits at the server. Each kind says when the player may have it, and how it is shown.
struct UnclaimedRequest {
  enum class Type { None, Support, Tournament, Donation, WeeklyStat };

  std::string redeemCode;  // unique
  std::string bundleId;
  std::optional<Bundle> bundle;

  virtual ~UnclaimedRequest() = default;
  // Whoever may not be disturbed gets it with a later answer.
  virtual bool CanBeClaimedNow() const { return true; }
  // Whether it brings goods, which are then in `bundle`. One without them is claimed all the same.
  virtual bool MayGiveGoods() { return bundle.has_value(); }
  // Whether this program can pay it at all; else it stays at the server.
  virtual bool IsKnown() const { return true; }
  virtual void Describe(AnalyticsItemReceivedData& record) const = 0;
  // After it was paid, with the goods that were given, if any.
  virtual void Show(Inbox& inbox, const std::optional<Bundle>& paid) const = 0;

 protected:
  bool HasKnownBundle() const;  // if it names one
};
using UnclaimedRequestPointer = std::shared_ptr<UnclaimedRequest>;

// From the players' support.
struct SupportRequest : UnclaimedRequest {
  bool CanBeClaimedNow() const override;
  bool MayGiveGoods() override;
  bool IsKnown() const override;
  void Describe(AnalyticsItemReceivedData& record) const override;
  void Show(Inbox& inbox, const std::optional<Bundle>& paid) const override;
};

// From somebody in the player's club.
struct ContributedRequest : UnclaimedRequest {
  std::string contributorId, contributorName, donationRequestId;  // the name is escaped as in a URL
  std::string EscapedContributorName() const;                     // and this one isn't
};
struct DonationRequest : ContributedRequest {
  void Describe(AnalyticsItemReceivedData& record) const override;
  void Show(Inbox& inbox, const std::optional<Bundle>& paid) const override;
};
struct WeeklyStatRewardRequest : ContributedRequest {
  void Describe(AnalyticsItemReceivedData& record) const override;
  void Show(Inbox& inbox, const std::optional<Bundle>& paid) const override;
};

// None for a kind that this program doesn't know, or with goods that all are new to it: that waits at the
// server. None, too, for one that can't be read, which is logged.
UnclaimedRequestPointer ReadRequest(const Json& entry);

}  // namespace Quorvel
