#pragma once

#include <filesystem>

#include "meta/events/QuorvelEvent.h"
#include "presentation/assets/BaseAddressable.h"

namespace Quorvel {

// A season: pictures by address in many places of the game.
class Theme : public QuorvelEvent {
 public:
  std::string addressableName;
};

enum class ThemeDecorationType {
  TitleScreenBackground,
  TitleScreenLogo,
  BottomPanelBack,
  BottomPanelFront,
  BottomUnderlay,
  MenuContainerUnderlay,
  PlayButtonUnderlay,
  TopCornerLeft,
  TopCornerRight,
  TopWide,
  BunnyBackpackBack,
  BunnyBackpackFront,
  BunnyHat,
  BunnyScarf,
  CardBack
};
// The screen that shows it: "Title", "Menu" or "Game".
std::string_view GetDecorationScene(ThemeDecorationType type);
// Kept on the device, so that the next start shows it at once.
constexpr bool IsPersistent(ThemeDecorationType type) { return type <= ThemeDecorationType::TitleScreenLogo; }

// The pictures of a theme.
class ThemeAddressable : public BaseAddressable {
 public:
  static constexpr std::string_view BasePath = "Themes";
  explicit ThemeAddressable(std::string_view themeName);
  std::string GetSpriteAddress(ThemeDecorationType type) const;
  // Where that picture is kept. None for a name that leads out of the folder of themes: it comes from a
  // server.
  std::optional<std::filesystem::path> SavedPicture(ThemeDecorationType type) const;
  static std::filesystem::path SavedPictures();  // of all themes
};

}  // namespace Quorvel
