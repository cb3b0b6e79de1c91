#include "meta/microevents/MicroEventAddressable.h"

#include "meta/microevents/MicroEventsManager.h"

namespace Quorvel {

MicroEventAddressable::MicroEventAddressable(const std::string& eventSkin)
    : BaseAddressable(fmt::format("{}/{}", BasePath, eventSkin), false) {}

std::shared_ptr<MicroEventAddressable> MicroEventAddressable::Get(const MicroEvent& me) {
  return Get(me.Skin(MicroEventsManager::Instance().GetSetting(me)));
}
std::shared_ptr<MicroEventAddressable> MicroEventAddressable::Get(const std::string& skin) {
  return skin.empty() ? nullptr : std::make_shared<MicroEventAddressable>(skin);
}

std::vector<std::string> MicroEventAddressable::AssetAddresses() const {
  return {EventMenuIconSpriteAddress(), EventPopupSpriteAddress(), EventGoalCompleteSpriteAddress()};
}

}  // namespace Quorvel
