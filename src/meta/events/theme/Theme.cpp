#include "meta/events/theme/Theme.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "base/Text.h"
#include "base/Types.h"
#include "core/Assert.h"
#include "core/services/PreferenceStore.h"
#include "core/services/Service.h"
#include "framework/settings/SettingPart.h"
#include "meta/events/theme/ThemeSetting.h"

namespace Quorvel {

RECORD_OF(Theme, QuorvelEvent, addressableName)
ENUM(ThemeDecorationType, TitleScreenBackground, TitleScreenLogo, BottomPanelBack, BottomPanelFront,
     BottomUnderlay, MenuContainerUnderlay, PlayButtonUnderlay, TopCornerLeft, TopCornerRight, TopWide,
     BunnyBackpackBack, BunnyBackpackFront, BunnyHat, BunnyScarf, CardBack)
SETTING_PART(ThemeSetting)

std::string_view GetDecorationScene(ThemeDecorationType type) {
  if (IsPersistent(type)) return "Title";
  return type == ThemeDecorationType::CardBack ? "Game" : "Menu";
}

ThemeAddressable::ThemeAddressable(std::string_view themeName)
    : BaseAddressable(fmt::format("{}/{}", BasePath, themeName), false) {
  Assert::IsFalse(IsBlank(themeName), "a theme has a name");
}

std::string ThemeAddressable::GetSpriteAddress(ThemeDecorationType type) const {
  return fmt::format("{}/Theme{}.png", Address(), NameOf(type));
}

std::filesystem::path ThemeAddressable::SavedPictures() {
  return Files::PersistentFolder() / LowerCase(BasePath);
}

std::optional<std::filesystem::path> ThemeAddressable::SavedPicture(ThemeDecorationType type) const {
  const std::filesystem::path relative = std::filesystem::path(GetSpriteAddress(type)).lexically_normal();
  if (relative.is_absolute() || *relative.begin() != LowerCase(BasePath)) return std::nullopt;
  return Files::PersistentFolder() / relative;
}

void ThemeSetting::Assign(const ConfigurableItem& event) {
  EventSetting::Assign(event);
  const auto* theme = dynamic_cast<const Theme*>(&event);
  Assert::IsNotNull(theme, "a theme");
  if (theme) KeepForTitle(*theme);
}

void ThemeSetting::KeepForTitle(const Theme& theme) const {
  auto* store = Service<IPreferenceStore>::Get();
  if (!store) return;
  store->SetString(ThemePrefKey, theme.addressableName);
  store->SetString(EndPrefKey, fmt::format("{}", GetEndTimestamp(theme, true)));
  store->Save();
}

std::optional<std::string> ThemeSetting::OnTitle() {
  const auto* store = Service<IPreferenceStore>::Get();
  if (!store) return std::nullopt;
  const auto end = ToNumber<std::int64_t>(store->GetString(EndPrefKey).value_or(""));
  return end && *end > Clock::UtcNow() ? store->GetString(ThemePrefKey) : std::nullopt;
}

void ThemeSetting::Activate(const ConfigurableItem& event, Placements placement, const std::string& reason) {
  EventSetting::Activate(event, placement, reason);
  ThemeChanged.Raise(true);
}

void ThemeSetting::Deactivate(const ConfigurableItem& event, Placements placement,
                              const std::string& reason) {
  EventSetting::Deactivate(event, placement, reason);
  if (auto* store = Service<IPreferenceStore>::Get()) {
    for (const std::string_view key : {ThemePrefKey, EndPrefKey}) store->DeleteKey(key);
  }
  ThemeChanged.Raise(false);
}

}  // namespace Quorvel
