#pragma once

#include "meta/events/EventSetting.h"

namespace Quorvel {

class Theme;

// The season that dresses the game. Its name and end are also kept where the title finds them, before any
// service.
class ThemeSetting : public EventSetting {
 public:
  static constexpr std::string_view ThemePrefKey = "Theme", EndPrefKey = "ThemeEnd";

  ThemeSetting(Setting<>* owner, Sync sync, std::string_view name)
      : EventSetting(EventTypes::Theme, owner, sync, name) {}

  Event<bool> ThemeChanged;  // whether one has begun, or it has ended

  void Assign(const ConfigurableItem& event) override;
  void Activate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  void Deactivate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  // At once, so that the next title knows it even if the program is killed.
  void KeepForTitle(const Theme& theme) const;
  // The theme's name; none when its time is over, or nobody has kept its end.
  static std::optional<std::string> OnTitle();
};

}  // namespace Quorvel
