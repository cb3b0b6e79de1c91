#pragma once

#include "meta/events/SkinnedEventAddressable.h"
#include "presentation/popups/PageInfoPopupData.h"

namespace Quorvel {

class LuckyWheel;

// The pictures of one skin of the lucky wheel: the wheel itself, its help, the figure beside it and the
// picture on the map.
class LuckyWheelAddressable : public SkinnedEventAddressable, public InfoAddressable {
 public:
  static constexpr const char* BasePath = "LuckyWheel";
  enum class Picture {
    WheelBack,
    Background,
    Frame,
    Center,
    BackGlow,
    Header,
    LampOn,
    LampOff,
    Pointer,
    Stoppers,
    WedgeJackpot,
    WedgeGlow,
    WheelGlow,
    PuGlow,
    Rays_Back,
    PuRays,
    ExplosionGlow
  };
  static constexpr int PictureCount = static_cast<int>(Picture::ExplosionGlow) + 1;

  explicit LuckyWheelAddressable(const std::string& skin);
  // None for a wheel without a skin.
  static std::shared_ptr<LuckyWheelAddressable> Get(const LuckyWheel& wheel);

  std::string MenuIcon() const { return AddAddress("MenuIcon"); }
  std::string WheelPath() const { return AddAddress("Wheel"); }
  std::string InfoPath() const { return AddAddress("Info"); }
  std::string MascotPath() const { return AddAddress("Mascot"); }
  std::string KeyOf(Picture picture) const;
  std::string Wedge(int index) const;  // from 1, as many as the skin has

  std::string InfoBackgroundAddress() const override;
  std::string InfoNextArrowAddress() const override;
  std::string GetInfoStep(int page, int step) const override;

  std::string Address() const override { return MenuIcon(); }
  std::vector<std::string> AssetAddresses() const override;
  std::vector<std::string> AdditionalAddresses() const override;
};

}  // namespace Quorvel
