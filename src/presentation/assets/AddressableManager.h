#pragma once

#include "commands/pool/PoolableEngineBehaviour.h"
#include "engine/assets/AddressSystem.h"
#include "framework/IStartable.h"
#include "presentation/assets/FallbackAddressable.h"
#include "presentation/popups/PopupAtlases.h"

namespace Quorvel {

class StreamingAssetMaterialsHolder;

// Loads, keeps and releases content by address. An address is loaded once, however often it is asked for, and
// stays until it is released. Everything waits until the service is initialized. Main thread only.
//
//   Addressable().LoadAddressableAsset<SpriteRef>(address, [image](SpriteRef sprite) { ... });
//
// T is SpriteRef, AtlasRef, TextureRef, SoundRef, TemplateRef, std::shared_ptr<DataAsset>, or
// Handle<SceneObject> for a new object made from the template at the address.
class AddressableManager : public Component, public IStartable, public IPopupAtlases {
  COMPONENT_BODY(AddressableManager)
 public:
  static constexpr int DefaultTimeout = 30;  // seconds
  static constexpr std::string_view PopupAtlasPrefix = "PU_";
  using AtlasCallback = SpriteLibrary::AtlasCallback;
  using AtlasCallbacks = std::map<std::string, std::vector<AtlasCallback>>;
  using Answer = std::function<void(bool)>;

  Routine Start() override;
  Routine LateStart() override;
  bool IsInitialized() const { return isInitialized_; }
  bool IsCheckingForUpdates() const { return isCheckingForUpdates_; }
  void SetIsCheckingForUpdates(bool isChecking) { isCheckingForUpdates_ = isChecking; }

  // --- keys: none before the catalogues are read ---
  std::vector<std::string> AllSupportedKeys() const;
  bool HasKey(const std::string& key) const;
  bool HasAtlasLabelForKey(std::string_view address) const;  // for "atlas[picture]"

  // --- loading ---
  // Already here: called before this returns. Exactly one of the callbacks is called; a result of another
  // type counts as a failure. `retryCount` are further tries, -1 tries for ever.
  template <class T>
  void LoadAddressableAsset(const std::string& address, std::function<void(T)> callback,
                            std::function<void()> errorCallback = {}, int retryCount = 0,
                            int timeout = DefaultTimeout,
                            std::function<void(AssetOperation)> handleAvailableCallback = {}) {
    constexpr bool isInstance = std::is_same_v<T, Handle<SceneObject>>;
    Load({address, typeid(T), isInstance, retryCount, timeout}, std::move(errorCallback),
         std::move(handleAvailableCallback), [callback = std::move(callback)](const AssetOperation& done) {
           const T result = done.Result<T>();
           if (!result) return false;
           if (callback) callback(result);
           return true;
         });
  }
  // Loads ahead of use. The answer tells whether all could be loaded.
  template <class T>
  void PreWarmAssets(const std::vector<std::string>& addresses, Answer callback = {},
                     int timeout = DefaultTimeout) {
    PreWarm(addresses, typeid(T), timeout, std::move(callback));
  }
  void PreWarmAssets(const AddressableRefs& references, Answer callback = {});  // those that are known
  // End in the frame in which all is loaded or has failed.
  template <class T>
  Routine PreWarmAssetsAndWait(std::vector<std::string> addresses) {
    return Wait([this, addresses = std::move(addresses)](Answer done) {
      PreWarmAssets<T>(addresses, std::move(done), DefaultTimeout);
    });
  }
  Routine PreWarmAssetsAndWait(AddressableRefs references);
  bool IsPreWarmed(const std::string& address) const;
  // The asset of a fallback class: the downloaded copy, else the built-in one.
  template <class F>
  std::shared_ptr<const typename F::AssetType> GetFallbackAsset() const {
    return std::dynamic_pointer_cast<const typename F::AssetType>(FallbackAsset(typeid(F)));
  }

  // --- releasing: what still loads stays ---
  void ReleaseInstance(SceneObject& instance);
  void ReleaseAssets(const std::vector<std::string>& addresses);
  void ReleaseAssets(const AddressableRefs& references);
  void ReleaseAtlasAssets(const std::vector<std::string>& prefixes);
  void AddAddressesRegister(IAddressesRegister* addresses);
  void RemoveAddressesRegister(IAddressesRegister* addresses);
  std::set<std::string> GetAllAddressesToStay();
  void OnLowMemory();

  // --- whole bundles ---
  // No value when nothing is known about them or the question failed.
  void AreAllBundlesCached(const AddressableRefs& references,
                           std::function<void(std::optional<bool>)> callback, int timeout = DefaultTimeout);
  // Downloads them. None when no catalogue knows them. Give the operation back with ReleaseCompleted, unless
  // it releases itself.
  std::optional<AssetOperation> CacheBundles(const AddressableRefs& references, int timeout,
                                             bool autoRelease);
  std::optional<AssetOperation> GetPreDownloadContentHandle();
  std::optional<AssetOperation> GetDownloadDependenciesHandle();
  AssetOperation GetGetDownloadSizeHandle(const std::string& key, int timeout = DefaultTimeout);
  AssetOperation GetGetDownloadSizeHandle(const BaseAddressable& reference);
  void ReleaseCompleted(const AssetOperation& operation);
  // Without references everything but what has to stay.
  void ClearCache(const std::optional<AddressableRefs>& references, std::function<void()> callback = {});
  Routine CheckForCatalogUpdates(std::function<void(OperationStatus)> callback);
  Event<> CatalogUpdated;
  Event<> FallbackUpdated;  // a newer copy has taken the place of a built-in one

  // --- atlases that come late ---
  void RequestAtlas(const std::string& tag, const AtlasCallback& callback);
  std::vector<std::string> GetPopupAtlasesKeys(PoolableEventGroupTags group) const;
  void LoadPUAtlas(PoolableEventGroupTags group, const ClassInfo& popupType,
                   std::function<void()> callback) override;
  void ReleasePUAtlas(PoolableEventGroupTags group, const ClassInfo& popupType) override;
  // Counts a user in or out. True for the first one in and the last one out.
  bool AtlasGroupAction(const std::string& name, bool release);
  virtual void PrepareFTUEs(AtlasCallback callback) = 0;
  virtual void CompleteFTUEs() = 0;

 protected:
  virtual bool InitializationRequirementsFulfilled() = 0;
  virtual bool PreDownloadRequirementsFulfilled() = 0;
  virtual bool IsLowMemoryReleasableKey(const std::string& address) = 0;
  virtual std::set<std::string> GetAddressesToStay() = 0;
  virtual AddressableRefs GetAddressablesToDownload() = 0;
  virtual AddressableRefs GetAddressablesToPreload() = 0;
  virtual std::vector<std::string> GetAdditionalAtlases(std::string_view popupType) = 0;
  virtual void RequestAtlasInternal(const std::string& tag, const AtlasCallback& callback,
                                    AtlasCallbacks& callbacksForLateSprites) = 0;

  void OnWake() override;
  void OnFrame() override;
  void OnFocus(bool hasFocus) override;
  void OnDestroyed() override;
  virtual Routine Initialize();

  // None on failure.
  void LoadLateAtlas(const std::string& name, AtlasCallback loaded);
  void LoadLateAtlases(const std::vector<std::string>& names, std::function<void()> callback);

 private:
  struct Request {
    std::string Address;
    std::type_index Type;
    bool IsInstance = false;
    int RetryCount = 0;
    int Timeout = DefaultTimeout;
  };
  struct PrewarmEntry {
    AssetOperation Handle;
    std::type_index Type;
  };
  struct Deadline {
    double At = 0;
    int Timeout = 0;
    double Progress = 0;
  };
  void Load(Request request, std::function<void()> errorCallback,
            std::function<void(AssetOperation)> handleAvailableCallback,
            std::function<bool(const AssetOperation&)> deliver);
  Routine LoadRoutine(Request request, std::function<void()> errorCallback,
                      std::function<void(AssetOperation)> handleAvailableCallback,
                      std::function<bool(const AssetOperation&)> deliver);
  void PreWarm(const std::vector<std::string>& addresses, std::type_index type, int timeout, Answer callback);
  Routine PreWarmRoutine(std::vector<std::string> addresses, std::type_index type, int timeout,
                         Answer callback);
  Routine Wait(std::function<void(Answer)> start);
  AssetOperation LoadAssetAsyncInternal(const Request& request, bool isPrewarming);
  void OnLoaded(const AssetOperation& done, const std::string& key, bool isInstance, bool isPrewarming);
  void ReleasePrewarmEntry(const std::string& key);
  template <class Wanted>
  void ReleaseDone(Wanted&& isWanted);
  // Also when it was released before its end: it is invalid then.
  void WhenDone(const AssetOperation& operation, std::function<void(const AssetOperation&)> action);
  void CheckTimeout(const AssetOperation& operation, int timeout);
  void SweepTimeouts();
  void TrackBundles(const AssetOperation& operation, int timeout);
  std::vector<std::string> GetBundleAddresses(const AddressableRefs& references) const;  // known ones
  void InitFallbackAddressables();
  void FetchFallbackAddressableUpdates();
  std::shared_ptr<DataAsset> BuiltIn(const FallbackAddressable& fallback) const;
  std::shared_ptr<const DataAsset> FallbackAsset(std::type_index type) const;
  void LogException(const AssetOperation& operation, const AssetError& error);
  AddressSystem& Remote() const { return GetEngine().System<AddressSystem>(); }

  std::shared_ptr<const StreamingAssetMaterialsHolder> streamingAssetMaterialsHolder_;
  // Tables by address, in lower case.
  std::map<std::string, AssetOperation> assetsHandles_;
  std::map<std::string, PrewarmEntry> prewarmHandles_;
  std::set<AssetOperation> handles_;  // of bundles
  int seenReleases_ = 0;
  std::map<AssetOperation, Deadline> handleTimeouts_;
  std::vector<std::pair<AssetOperation, std::function<void(const AssetOperation&)>>> awaited_;
  std::set<IAddressesRegister*> addressesRegisters_;
  std::map<std::type_index, std::unique_ptr<FallbackAddressable>> fallbackAddressables_;
  AtlasCallbacks callbacksForLateSprites_;
  std::map<std::string, int> usedAdditionalAtlasGroups_;
  std::map<PoolableEventGroupTags, int> lateAtlasesUsage_;
  std::vector<Subscription> subscriptions_;
  bool isInitialized_ = false;
  bool isCheckingForUpdates_ = false;
  Service<IPopupAtlases> atlasService_{*this};
};

}  // namespace Quorvel
