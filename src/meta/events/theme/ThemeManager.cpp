#include "meta/events/theme/ThemeManager.h"

#include "base/Files.h"
#include "base/Log.h"
#include "commands/Commands.h"
#include "framework/DataFramework.h"
#include "meta/events/EventManager.h"
#include "meta/events/theme/ThemeSetting.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/device/ScreenObserver.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(ThemeManager, Component)

namespace {

constexpr int typeCount = static_cast<int>(ThemeDecorationType::CardBack) + 1;

ThemeSetting& Season() { return *Lookups::Progress().Theme; }

// The part of the texture that the sprite shows.
Picture PictureOf(const Sprite& sprite) {
  const Texture& texture = *sprite.Source;
  const auto inPixels = [](float share, int size) { return static_cast<int>(std::lround(share * size)); };
  const int left = inPixels(sprite.Uv.x, texture.Width()), top = inPixels(sprite.Uv.w, texture.Height());
  Picture picture(inPixels(sprite.Uv.z, texture.Width()) - left,
                  inPixels(sprite.Uv.y, texture.Height()) - top);
  texture.Read([&](const std::uint8_t* pixels) {
    for (int y = 0; y < picture.Height; ++y) {
      for (int x = 0; x < picture.Width; ++x) {
        const std::uint8_t* from = pixels + 4 * (std::size_t(top + y) * texture.Width() + left + x);
        std::uint8_t* to = picture.At(x, y);
        const int alpha = to[3] = from[3];
        for (int i = 0; i < 3 && alpha > 0; ++i)
          to[i] = static_cast<std::uint8_t>(std::min(255, (from[i] * 255 + alpha / 2) / alpha));
      }
    }
  });
  return picture;
}

// The map wakes before the catalogues are read. A season may leave places out.
Routine LoadWhenKnown(std::string address, std::function<void(SpriteRef)> show) {
  AddressableManager& assets = Lookups::Assets();
  while (!assets.IsInitialized()) co_yield nullptr;
  if (assets.HasKey(address)) assets.LoadAddressableAsset<SpriteRef>(address, std::move(show));
}

}  // namespace

std::shared_ptr<const Theme> ThemeManager::Current() { return GetActiveEvent<Theme>(Season()); }

void ThemeManager::OnEnabled() {
  Lookups::Assets().AddAddressesRegister(this);
  themeChanged_ = Season().ThemeChanged.Subscribe(
      [this](bool hasBegun) { hasBegun ? SavePictures() : Forget(ThemeAddressable::SavedPictures()); });
  catalogUpdated_ = Lookups::Assets().CatalogUpdated.Subscribe([this] {
    DropWithdrawn();
    SavePictures();
  });
  configurationLoaded_ = Lookups::Config().ConfigLoader().ServerConfigurationsLoaded.Subscribe([] {
    if (const auto theme = Current()) Season().KeepForTitle(*theme);  // it may end on another day now
  });
}

void ThemeManager::OnDisabled() {
  themeChanged_.End();
  catalogUpdated_.End();
  configurationLoaded_.End();
  if (DataFramework::IsNotNull()) Lookups::Assets().RemoveAddressesRegister(this);
}

void ThemeManager::OnStart() {
  StartRoutine(TryActivate(Placements::None));
  StartRoutine(KeepForTitle());
}
void ThemeManager::OnFocus(bool hasFocus) {
  if (hasFocus) StartRoutine(TryActivate(Placements::Foreground));
}

Routine ThemeManager::TryActivate(Placements placement) {
  co_yield Commands::WaitWhile([] { return !Lookups::UserData().IsInitialized(); });
  co_yield DataFramework::Instance()->EventManager().TryActivateEvent(Season(), placement);
}

// What the title needs is missing when the program was killed as the season began, and old when an update has
// brought a better picture.
Routine ThemeManager::KeepForTitle() {
  co_yield Commands::WaitWhile(
      [] { return !Lookups::UserData().IsInitialized() || !Lookups::Assets().IsInitialized(); });
  const auto theme = Current();
  if (!theme) co_return;
  Season().KeepForTitle(*theme);
  SavePictures();
}

// Newer content may lack places that the season had: nothing loads these anew, so nothing would replace them.
void ThemeManager::DropWithdrawn() {
  const auto theme = Current();
  if (!theme) return;
  const ThemeAddressable pictures(theme->addressableName);
  for (int i = 0; i < typeCount; ++i) {
    const auto type = static_cast<ThemeDecorationType>(i);
    if (Lookups::Assets().HasKey(pictures.GetSpriteAddress(type))) continue;
    ClearDecoType.Raise(type);
    const auto saved = IsPersistent(type) ? pictures.SavedPicture(type) : std::nullopt;
    std::error_code ignored;
    if (saved && std::filesystem::exists(*saved, ignored)) Forget(*saved);
  }
}

void ThemeManager::Forget(const std::filesystem::path& saved) {
  if (saving_.valid()) saving_.wait();  // else a picture that is being saved would come back
  std::error_code ignored;              // the end of the season tries again
  std::filesystem::remove_all(saved, ignored);
}

void ThemeManager::SavePictures() {
  const auto theme = Current();
  if (!theme) return;
  for (const auto type : {ThemeDecorationType::TitleScreenBackground, ThemeDecorationType::TitleScreenLogo}) {
    if (const auto path = ThemeAddressable(theme->addressableName).SavedPicture(type))
      LoadDecorationAsync(type, WhileAlive(*this, [=, this](SpriteRef sprite) { Save(sprite, *path); }));
  }
}

// Comparing takes longer than a frame, and packing much longer. One comes after the other: they may be for
// the same file.
void ThemeManager::Save(SpriteRef picture, std::filesystem::path path) {
  saving_ = std::async(std::launch::async, [=, before = std::move(saving_)] {
    if (before.valid()) before.wait();
    const Picture now = PictureOf(*picture);
    const auto saved = Picture::Read(path);
    if (saved && saved->Width == now.Width && saved->Pixels == now.Pixels) return;
    if (const auto written = Files::Write(path, now.EncodePng()); !written)
      Log::Warning("{}", written.error());
  });
}

void ThemeManager::LoadDecorationAsync(ThemeDecorationType type,
                                       std::function<void(SpriteRef)> callback) const {
  const auto theme = Current();
  if (!theme) return;
  const auto show = [name = theme->addressableName, callback = std::move(callback)](SpriteRef sprite) {
    const auto current = Current();  // the season may have ended meanwhile
    if (sprite && current && current->addressableName == name) callback(std::move(sprite));
  };
  const std::string address = ThemeAddressable(theme->addressableName).GetSpriteAddress(type);
  Lookups::Assets().StartRoutine(LoadWhenKnown(address, show));
}

SpriteRef ThemeManager::LoadDecoration(const std::string& addressableName, ThemeDecorationType type) {
  const auto path = ThemeAddressable(addressableName).SavedPicture(type);
  const auto picture = path ? Picture::Read(*path) : std::unexpected(std::string());
  if (!picture) return nullptr;
  auto sprite = std::make_shared<Sprite>();
  sprite->Name = path->filename().string();
  sprite->Source = Texture::From(sprite->Name, *picture);
  sprite->Size = {picture->Width, picture->Height};
  return sprite;
}

std::set<std::string> ThemeManager::GetDynamicAddressesToStay() {
  std::set<std::string> addresses;
  const auto theme = Current();
  if (!theme) return addresses;
  const std::string& screen = DataFramework::Instance()->ScreenObserver().CurrentSceneName();
  for (int i = 0; i < typeCount; ++i) {
    const auto type = static_cast<ThemeDecorationType>(i);
    if (GetDecorationScene(type) == screen) {
      addresses.insert(ThemeAddressable(theme->addressableName).GetSpriteAddress(type));
    } else {
      ClearDecoType.Raise(type);
    }
  }
  return addresses;
}

}  // namespace Quorvel
