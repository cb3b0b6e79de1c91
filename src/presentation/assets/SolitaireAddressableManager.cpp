#include "presentation/assets/SolitaireAddressableManager.h"

#include "core/Assert.h"

namespace Quorvel {

ENUM(DownloadDependencyState, Skipped, Required, Failed, Succeeded, PopupPresented, PopupDismissed)
COMPONENT(SolitaireAddressableManager, AddressableManager)

// --- what must be there ---

bool SolitaireAddressableManager::InitializationRequirementsFulfilled() { return true; }
bool SolitaireAddressableManager::PreDownloadRequirementsFulfilled() { return false; }

// Live events, tutorials and badges are asked for again at once: they stay.
bool SolitaireAddressableManager::IsLowMemoryReleasableKey(const std::string& address) {
  static constexpr std::array<std::string_view, 9> kept{"standardoffers", "boardgames",    "battlepass",
                                                        "ladderoffers",   "microevents",   "tournaments",
                                                        "luckywheels",    FTUEsAtlasLabel, BadgesAtlasLabel};
  return std::ranges::none_of(kept, [&](std::string_view prefix) { return address.starts_with(prefix); });
}

std::set<std::string> SolitaireAddressableManager::GetAddressesToStay() { return {}; }
AddressableRefs SolitaireAddressableManager::GetAddressablesToDownload() { return {}; }
AddressableRefs SolitaireAddressableManager::GetAddressablesToPreload() { return {}; }

void SolitaireAddressableManager::DownloadDependenciesAsync(
    std::function<void(DownloadDependencyState)> callback) {
  if (callback) callback(DownloadDependencyState::Skipped);
}

// --- pictures on images ---

void SolitaireAddressableManager::LoadOnImage(
    const std::string& address, Handle<UiImage> image,
    std::function<bool(const std::string&, const SpriteRef&)> canApply) {
  Assert::IsNotNull(image, "image");
  if (!image) return;
  if (!image->GetSprite()) image->SetEnabled(false);
  LoadAddressableAsset<SpriteRef>(address,
                                  [address, image, canApply = std::move(canApply)](const SpriteRef& sprite) {
                                    if (!image || (canApply && !canApply(address, sprite))) return;
                                    image->SetSprite(sprite);
                                    image->SetEnabled(true);
                                  });
}

void SolitaireAddressableManager::LoadOnImage(const std::string& address, Handle<UiImage> image,
                                              std::function<void(const SpriteRef&)> onApply) {
  LoadOnImage(address, image, [onApply = std::move(onApply)](const std::string&, const SpriteRef& sprite) {
    onApply(sprite);
    return true;
  });
}

void SolitaireAddressableManager::LoadAtlasImage(const std::string& address, Handle<UiImage> image) {
  if (image) image->SetEnabled(false);
  if (HasAtlasLabelForKey(address)) LoadOnImage(address, image);
}

void SolitaireAddressableManager::LoadOnTexturee(const std::string& address, Handle<UiRawImage> rawImage) {
  Assert::IsNotNull(rawImage, "rawImage");
  LoadAddressableAsset<SpriteRef>(address, [rawImage](const SpriteRef& sprite) {
    if (!rawImage) return;
    rawImage->SetTexture(sprite->Source);
    rawImage->SetEnabled(true);
  });
}

void SolitaireAddressableManager::LoadSprite(const std::string& address,
                                             std::function<void(std::shared_ptr<const Sprite>)> action,
                                             int retries, double timeout) {
  LoadAddressableAsset<SpriteRef>(address, std::move(action), {}, retries, static_cast<int>(timeout));
}

// --- atlases that come late ---

std::vector<std::string> SolitaireAddressableManager::GetAdditionalAtlases(std::string_view popupType) {
  static constexpr std::array<std::string_view, 4> withBadges{"PopupClubs", "PopupCrownRunRanking",
                                                              "PopupTournamentRanking", "PopupCrownRunEnd"};
  if (std::ranges::find(withBadges, popupType) == withBadges.end()) return {};
  return {std::string(BadgesAtlasLabel)};
}

void SolitaireAddressableManager::RequestAtlasInternal(const std::string& tag, const AtlasCallback& callback,
                                                       AtlasCallbacks& callbacksForLateSprites) {
  const std::string name = LowerCase(tag);
  if (name != BadgesAtlasLabel && name != FTUEsAtlasLabel) return;
  callbacksForLateSprites[name].push_back(callback);
  callback(nullptr);
}

void SolitaireAddressableManager::PrepareFTUEs(AtlasCallback callback) {
  const std::string name(FTUEsAtlasLabel);
  AtlasGroupAction(name, false);
  LoadLateAtlas(name, std::move(callback));
}

void SolitaireAddressableManager::CompleteFTUEs() {
  const std::string name(FTUEsAtlasLabel);
  if (AtlasGroupAction(name, true)) ReleaseAtlasAssets({name});
}

}  // namespace Quorvel
