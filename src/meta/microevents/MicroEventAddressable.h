#pragma once

#include "presentation/assets/BaseAddressable.h"

namespace Quorvel {

class MicroEvent;

// The pictures of a quest.
class MicroEventAddressable : public BaseAddressable {
 public:
  static constexpr std::string_view BasePath = "MicroEvents";

  explicit MicroEventAddressable(const std::string& eventSkin);
  // None for a quest without pictures.
  static std::shared_ptr<MicroEventAddressable> Get(const MicroEvent& me);
  static std::shared_ptr<MicroEventAddressable> Get(const std::string& skin);

  std::string EventPopupSpriteAddress() const { return AddAddress("EventPopup.png"); }
  std::string EventMenuIconSpriteAddress() const { return AddAddress("MenuIcon.png"); }
  std::string EventGoalCompleteSpriteAddress() const { return AddAddress("GoalComplete.png"); }
  std::vector<std::string> AssetAddresses() const override;
};

}  // namespace Quorvel
