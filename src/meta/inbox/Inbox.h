#pragma once

#include "base/CommandDelegate.h"
#include "core/types/GoodTypes.h"
#include "meta/inbox/UnclaimedRequest.h"

namespace Quorvel {

class InboxHelper;

// Gifts that wait at the server. It asks once a minute, pays what the player may have now, and confirms that
// to the server. A code stays excluded until that has heard of it, so an end of the program neither loses a
// gift nor pays it twice. Nothing is claimed until it is clear which game he keeps. What was claimed before
// belongs to this device's game, and goes with it when he takes another one.
class Inbox {
 public:
  static constexpr double SecondsBetweenFetches = 60;
  enum class RequestType { Donation, WeeklyStat };  // gifts of several people are shown together

  explicit Inbox(InboxHelper& helper) : helper_(helper) {}
  void Fetch();         // on the map behind the popups that wait already; again after 5 seconds if that fails
  void FetchWhenDue();  // every frame, once the first one was made
  // `excluded` are the codes that were known when the server was asked. It may name them all the same, and
  // what it is only now told of would be paid again.
  void Receive(const Json& answer, const std::vector<std::string>& excluded = {});
  // When another device's game has come: it may have taken already what waits here. The server tells anew
  // what is still open.
  void AskAnew();

  const OrderedMap<std::string, UnclaimedRequestPointer>& UnclaimedRequests() const { return requests_; }
  bool HasTournamentEnd() const;  // the prize of one waits

  // --- for the gifts
  void Enqueue(CommandDelegate popup);
  void AddContribution(RequestType type, std::string name, const Bundle& paid);

 private:
  struct Contribution {
    std::string Name;
    OrderedMap<GoodTypes, int> Goods;
  };
  using Contributions = std::vector<Contribution>;

  void Ask();
  void ClaimRequests();
  bool TryClaimRequest(const UnclaimedRequestPointer& request);
  void RedeemUnverifiedGiftCodes();
  void ShowContributions(RequestType type, const Contributions& contributions);

  InboxHelper& helper_;
  OrderedMap<std::string, UnclaimedRequestPointer> requests_;  // by their codes, as they came
  OrderedMap<RequestType, Contributions> contributions_;       // of the answer that is being handled
  std::optional<double> nextFetchTime_;
  // After a failure; each one doubles it, until it asks once a minute as usual.
  double secondsUntilRetry_ = SecondsBetweenFetches;
  int game_ = 0;  // grows when another one comes
};

}  // namespace Quorvel
