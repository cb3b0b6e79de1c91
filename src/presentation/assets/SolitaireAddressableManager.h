#pragma once

#include "core/services/RemoteSprites.h"
#include "engine/ui/UiImage.h"
#include "presentation/assets/AddressableManager.h"

namespace Quorvel {

class Label;

// What the check before a level reports.
enum class DownloadDependencyState {
  Skipped,    // the next level lies in the current world
  Required,   // it opens a new one: the check begins
  Failed,     // the content is missing and the player gave up
  Succeeded,  // the content is there
  PopupPresented,
  PopupDismissed
};

// The game's asset service: knows which worlds must stay, be fetched, or be fetched ahead.
class SolitaireAddressableManager : public AddressableManager, public IRemoteSprites {
  COMPONENT_BODY(SolitaireAddressableManager)
 public:
  static constexpr std::string_view OffersPrefix = "standardoffers", BoardGamesPrefix = "boardgames",
                                    BattlePassPrefix = "battlepass", LadderOffersPrefix = "ladderoffers",
                                    MicroEventsPrefix = "microevents", TournamentsPrefix = "tournaments",
                                    LuckyWheelsPrefix = "luckywheels", FTUEsAtlasLabel = "ftues__3",
                                    BadgesAtlasLabel = "clubbadges__3";

  // For the Play button: reports every state; the last one is Skipped, Failed or Succeeded.
  void DownloadDependenciesAsync(std::function<void(DownloadDependencyState)> callback);
  Routine DownloadDependencies(std::function<void(DownloadDependencyState)> report);

  // Shows a remote picture when it has arrived; an image without a picture is hidden until then. The gate may
  // refuse it, as the image may have to show something else by then.
  void LoadOnImage(const std::string& address, Handle<UiImage> image,
                   std::function<bool(const std::string& address, const SpriteRef& sprite)> canApply = {});
  void LoadOnImage(const std::string& address, Handle<UiImage> image,
                   std::function<void(const SpriteRef& sprite)> onApply);
  void LoadAtlasImage(const std::string& address, Handle<UiImage> image);  // hidden when nobody knows it
  void LoadOnTexturee(const std::string& address, Handle<UiRawImage> rawImage);

  // Paints letters, or their outline of that width in em, with a picture; without one they keep the colour of
  // their style. For the texts of offers.
  enum class FontTexture { Face, Outline };
  void LoadFontTexture(FontTexture place, const std::string& address, Handle<Label> text, float width = 0);

  void LoadSprite(const std::string& address, std::function<void(std::shared_ptr<const Sprite>)> action,
                  int retries, double timeout) override;

  void PrepareFTUEs(AtlasCallback callback) override;
  void CompleteFTUEs() override;

 protected:
  bool InitializationRequirementsFulfilled() override;
  bool PreDownloadRequirementsFulfilled() override;
  bool IsLowMemoryReleasableKey(const std::string& address) override;
  std::set<std::string> GetAddressesToStay() override;
  AddressableRefs GetAddressablesToDownload() override;
  AddressableRefs GetAddressablesToPreload() override;
  std::vector<std::string> GetAdditionalAtlases(std::string_view popupType) override;
  void RequestAtlasInternal(const std::string& tag, const AtlasCallback& callback,
                            AtlasCallbacks& callbacksForLateSprites) override;

  Routine Initialize() override;

 private:
  void AddWorld(AddressableRefs& worlds, std::string_view name) const;
  AddressableRefs WorldsToFetch(int offset, int crownRunBefore) const;

  Subscription configurationLoaded_;
  Service<IRemoteSprites> service_{*this};
};

}  // namespace Quorvel
