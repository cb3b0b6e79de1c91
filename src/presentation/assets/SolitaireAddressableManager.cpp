#include "presentation/assets/SolitaireAddressableManager.h"

#include "backend/DeploymentSettings.h"
#include "backend/Network.h"
#include "base/Contains.h"
#include "base/Text.h"
#include "core/Assert.h"
#include "core/services/Localization.h"
#include "engine/platform/Device.h"
#include "engine/text/Label.h"
#include "framework/DataFramework.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"
#include "player/PathAddressable.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/flow/WaitFor.h"
#include "presentation/popups/MessagePopups.h"
#include "ui/widgets/Resizers.h"

namespace Quorvel {

ENUM(DownloadDependencyState, Skipped, Required, Failed, Succeeded, PopupPresented, PopupDismissed)
COMPONENT(SolitaireAddressableManager, AddressableManager)

namespace {

// None where the game's other services don't run, as in tests of this one.
GameConfigBehaviour* FindConfig() {
  return DataFramework::IsNull() ? nullptr : &DataFramework::Instance()->GameConfig();
}

// What a server may change beside pictures.
const ServedTables& Tables() {
  static const ServedTables tables{
      {"Languages", {"LanguageSourceAsset", {"terms"}}},
      {"AvatarsProvider",
       {"AvatarsProvider",
        {"playerFBAvatar", "playerFrames", "leagueFrames", "ordererAvatars", "ordererBadges"},
        true}}};
  return tables;
}

}  // namespace

// --- what must be there ---

bool SolitaireAddressableManager::InitializationRequirementsFulfilled() {
  return DataFramework::IsNull() || Lookups::UserData().IsInitialized();
}
bool SolitaireAddressableManager::PreDownloadRequirementsFulfilled() {
  return DataFramework::IsNotNull() && Lookups::Progress().CurrentLevelNumber() > 5;
}

// Live events, tutorials and badges are asked for again at once: they stay.
bool SolitaireAddressableManager::IsLowMemoryReleasableKey(const std::string& address) {
  constexpr std::string_view kept[] = {
      OffersPrefix,        LadderOffersPrefix, "singleoffers",   "doubleoffers",    "trippleoffers",
      "snakeladderoffers", BoardGamesPrefix,   BattlePassPrefix, MicroEventsPrefix, TournamentsPrefix,
      LuckyWheelsPrefix,   "luckywheel/",      FTUEsAtlasLabel,  BadgesAtlasLabel};
  return std::ranges::none_of(kept, [&](std::string_view prefix) { return address.starts_with(prefix); });
}

// The world at a position, unless it ships with the game or has no pictures of its own.
void SolitaireAddressableManager::AddWorld(AddressableRefs& worlds, std::string_view name) const {
  if (!name.empty() && !PathAddressable::IsStreamingAssets(name)) {
    worlds.push_back(std::make_shared<PathAddressable>(name));
  }
}

// Worlds from one on, and the crown run when the given number of further ones reaches the end.
AddressableRefs SolitaireAddressableManager::WorldsToFetch(int offset, int crownRunBefore) const {
  AddressableRefs worlds;
  if (!FindConfig()) return worlds;
  const auto configuration = FindConfig()->GameConfiguration();
  const auto& paths = configuration->progressMap.paths;
  const int current = configuration->GetCurrentPathIndex(), count = static_cast<int>(paths.size());
  const int wanted = current + offset;
  if (wanted >= 0 && wanted < count)
    AddWorld(worlds, paths[static_cast<std::size_t>(wanted)].addressableName);
  if (current + 1 >= count - crownRunBefore) AddWorld(worlds, PathAddressable::CrownRunAddressable);
  return worlds;
}

AddressableRefs SolitaireAddressableManager::GetAddressablesToDownload() { return WorldsToFetch(0, 0); }
AddressableRefs SolitaireAddressableManager::GetAddressablesToPreload() { return WorldsToFetch(1, 1); }

std::set<std::string> SolitaireAddressableManager::GetAddressesToStay() {
  if (!FindConfig()) return {};
  const auto configuration = FindConfig()->GameConfiguration();
  const PathAddressable world(configuration->GetCurrentPathName());
  std::set<std::string> stay{world.GameBackgroundSpriteAddress(), world.MenuBackgroundSpriteAddress(),
                             world.MenuPathASpriteAddress(), world.MenuPathBSpriteAddress()};
  if (world.IsCrownRun()) stay.insert({world.WaySpriteAddress(), world.WayBackgroundSpriteAddress()});
  AddressableRefs worlds;
  const auto& paths = configuration->progressMap.paths;
  const int current = configuration->GetCurrentPathIndex(), count = static_cast<int>(paths.size());
  for (int i = current; i < count; ++i) AddWorld(worlds, paths[static_cast<std::size_t>(i)].addressableName);
  if (current + 1 >= count) AddWorld(worlds, PathAddressable::CrownRunAddressable);
  for (const AddressableRef& reference : worlds) stay.insert(reference->Address());
  return stay;
}

// --- updates ---

Routine SolitaireAddressableManager::Initialize() {
  const std::filesystem::path& cache = GetEngine().System<Device>().CacheFolder();
  const std::string address = cache.empty() ? "" : DeploymentSettings::Get().ContentAddress;
  if (!address.empty())
    GetEngine().System<AddressSystem>().Connect(Network::Current().Web(), address, cache / "content",
                                                Tables());
  co_yield AddressableManager::Initialize();
  if (!FindConfig()) co_return;
  const auto check = [this] {
    if (!Object().IsActive() || IsCheckingForUpdates()) return;
    SetIsCheckingForUpdates(true);
    StartRoutine(CheckForCatalogUpdates([this](OperationStatus) { SetIsCheckingForUpdates(false); }));
  };
  GameConfigLoader& loader = FindConfig()->ConfigLoader();
  configurationLoaded_ = loader.ServerConfigurationsLoaded.Subscribe(check);
  if (!address.empty() && loader.ServerConfigurationsReceived()) check();  // the first one may come earlier
}

// --- the step into a new world ---

void SolitaireAddressableManager::DownloadDependenciesAsync(
    std::function<void(DownloadDependencyState)> callback) {
  StartRoutine(DownloadDependencies([callback = std::move(callback)](DownloadDependencyState state) {
    if (callback) callback(state);
  }));
}

Routine SolitaireAddressableManager::DownloadDependencies(
    std::function<void(DownloadDependencyState)> report) {
  const auto configuration = FindConfig()->GameConfiguration();
  if (configuration->GetCurrentPathIndex() == configuration->GetNextLevelsPathIndex()) {
    report(DownloadDependencyState::Skipped);
    co_return;
  }
  report(DownloadDependencyState::Required);
  const int nextLevel = Lookups::Progress().CurrentLevelNumber() + 1;
  const std::string_view name = configuration->GetPathName(nextLevel);
  const auto world = name.empty() ? nullptr : std::make_shared<PathAddressable>(name);
  // A world that no catalogue knows is played without pictures of its own.
  if (!world || world->IsStreamingAssetsAddress() || !HasKey(world->Address())) {
    report(DownloadDependencyState::Succeeded);
    co_return;
  }
  const AssetOperation size = GetGetDownloadSizeHandle(*world);
  while (!size.IsDone()) co_yield nullptr;
  // A question without an answer doesn't mean that all is there.
  const bool isCached = size.Status() == OperationStatus::Succeeded && size.Result<std::int64_t>() <= 0;
  ReleaseCompleted(size);
  bool hasSucceeded = isCached;
  for (bool isRetry = false; !hasSucceeded; isRetry = true) {
    if (const auto download = CacheBundles({world}, DefaultTimeout, false)) {
      // On a slow line it goes on coming while he is asked, and afterwards.
      co_yield WaitFor([download] { return download->IsDone(); }, DefaultTimeout);
      hasSucceeded = download->Status() == OperationStatus::Succeeded;
      ReleaseCompleted(*download);
    }
    if (hasSucceeded) break;
    report(DownloadDependencyState::PopupPresented);
    const auto wantsMore = std::make_shared<bool>(false);
    auto question = std::make_shared<YesNoData>();
    question->headerText = Translate(isRetry ? "download_failed_header" : "download_required_header");
    question->messageText = Translate(isRetry ? "download_failed_message" : "download_required_message");
    question->yesButtonAction = [wantsMore] { *wantsMore = true; };
    co_yield ShowAndWait<PopupYesNo>(question);
    report(DownloadDependencyState::PopupDismissed);
    if (!*wantsMore) break;
  }
  report(hasSucceeded ? DownloadDependencyState::Succeeded : DownloadDependencyState::Failed);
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
  LoadAddressableAsset<TextureRef>(address, [rawImage](TextureRef texture) {
    if (!rawImage) return;
    rawImage->SetTexture(std::move(texture));
    rawImage->SetEnabled(true);
    if (auto* resizer = rawImage->Object().Get<RawImageResizer>()) resizer->Resize();
  });
}

void SolitaireAddressableManager::LoadFontTexture(FontTexture place, const std::string& address,
                                                  Handle<Label> text, float width) {
  Assert::IsNotNull(text, "text");
  if (!text) return;
  const auto paint = [place, text](const SpriteRef& picture, float outlineWidth) {
    TextStyle style = text->Style();
    if (place == FontTexture::Face) {
      style.FacePicture = picture;
    } else {
      style.Outline.Picture = picture;
      style.Outline.Width = outlineWidth;
    }
    text->SetOwnStyle(std::move(style));
  };
  TextStyle flat = text->Style();
  flat.Shadow = {};
  text->SetOwnStyle(std::move(flat));
  paint(nullptr, 0);
  if (!HasAtlasLabelForKey(address)) return;
  LoadAddressableAsset<SpriteRef>(address, [text, paint, width](const SpriteRef& sprite) {
    if (text) paint(sprite, width);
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
  const std::string badges(BadgesAtlasLabel);  // until a catalogue has more, all of them come with the game
  if (!Contains(withBadges, popupType) || !HasKey(badges)) return {};
  return {badges};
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
