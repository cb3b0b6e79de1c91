#pragma once

#include "meta/events/EventSetting.h"

namespace Quorvel {

class Theme;

// The season that dresses the game. Its name is also kept where the title finds it, before any service.
class ThemeSetting : public EventSetting {
 public:
  static constexpr std::string_view ThemePrefKey = "Theme";

  ThemeSetting(Setting<>* owner, Sync sync, std::string_view name)
      : EventSetting(EventTypes::Theme, owner, sync, name) {}

  Event<bool> ThemeChanged;  // whether one has begun, or it has ended

  void Assign(const ConfigurableItem& event) override;
  void Activate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  void Deactivate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  // At once, so that the next title knows it even if the program is killed.
  static void KeepForTitle(const Theme& theme);
};

}  // namespace Quorvel
