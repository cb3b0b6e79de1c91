#pragma once

#include "engine/scene/Component.h"
#include "meta/referral/ReferralConfig.h"
#include "meta/referral/ReferralLinks.h"

namespace Quorvel {

class GameConfigurationWrapper;

// Invitations for the whole run: the newest rules and data, the links that the player shares, and those that
// he opens.
class ReferralHelper : public Component {
  COMPONENT_BODY(ReferralHelper)
 public:
  static constexpr int SharingVersion = 1;        // of the links that are kept; another one discards them
  static constexpr double LongestShortening = 5;  // seconds; then the long link serves

  // With which the program was opened; the game reads it once it has started.
  inline static std::string OpenedLink;

  // As the last answer has it, of the configuration or of a call. Until the next one.
  const ReferralConfig& Config() const;
  void SetData(const ReferralData& data);
  Event<> DataChanged;
  // The player has just said who invited him, and the servers agreed.
  void HandleReferred(const ReferralData& data, const std::string& code, const std::string& shareType);

  // Makes the link if there is none yet, and hands it to the channel.
  void ShareReferralLink(ShareType shareType);
  static bool CanShare(ShareType shareType);  // whether this device can open that channel

  // Tells the servers how far an invited player has come, when that has changed.
  void UpdateReferralState();
  void OnDynamicLinkReceived(const std::string& link);  // from any thread

 protected:
  void OnStart() override;
  void OnFrame() override;

 private:
  using LinkParts = std::map<std::string, std::string>;

  void InitShareLinks();
  void CreateReferralLink(ShareType shareType, std::function<void(const std::string&)> onEnd);
  static void ShareLink(ShareType shareType, const std::string& link);
  static bool IsPlayerKnown();  // his data and an answer of the servers are here
  static void OpenPlace(const LinkParts& link);
  void Claim(const LinkParts& link);
  void BecomeReferee(const std::string& code, const std::string& shareType);
  static void GrantLinkReward(const std::string& key);

  mutable ReferralConfig config_;
  mutable std::weak_ptr<GameConfigurationWrapper> configOf_;
  std::vector<LinkParts> receivedLinks_;   // until the player is known
  std::vector<LinkParts> unclaimedLinks_;  // until it is clear which game he keeps
  bool hasLinks_ = false;
};

}  // namespace Quorvel
