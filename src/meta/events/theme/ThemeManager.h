#pragma once

#include <filesystem>
#include <future>

#include "engine/render/Sprite.h"
#include "engine/scene/Component.h"
#include "meta/events/theme/Theme.h"

namespace Quorvel {

// Begins and ends the season, keeps the title's pictures on the device, and says which pictures must stay
// loaded.
class ThemeManager : public Component, public IAddressesRegister {
  COMPONENT_BODY(ThemeManager)
 public:
  // Its decorations on another screen give their pictures back.
  Event<ThemeDecorationType> ClearDecoType;

  static std::shared_ptr<const Theme> Current();  // none while none runs
  // The running theme's picture, if it has one. Without one nothing is called.
  void LoadDecorationAsync(ThemeDecorationType type, std::function<void(SpriteRef)> callback) const;
  // The copy on the device, or none. Needs no service.
  static SpriteRef LoadDecoration(const std::string& addressableName, ThemeDecorationType type);

  std::set<std::string> GetDynamicAddressesToStay() override;

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void OnStart() override;
  void OnFocus(bool hasFocus) override;

 private:
  static Routine TryActivate(Placements placement);
  Routine KeepForTitle();
  void DropWithdrawn();
  void Forget(const std::filesystem::path& saved);  // the title's pictures, or one of them
  void SavePictures();
  void Save(SpriteRef picture, std::filesystem::path path);

  std::future<void> saving_;  // the last picture, and all before it
  Subscription themeChanged_, catalogUpdated_, configurationLoaded_;
};

}  // namespace Quorvel
