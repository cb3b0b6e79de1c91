#pragma once

#include "presentation/assets/BaseAddressable.h"

namespace Quorvel {

// The pictures of one skin of an event. What is on the device and what is loaded counts for all objects with
// the same address, for the whole run.
//
//   struct BattlePassAddressable : SkinnedEventAddressable {
//     explicit BattlePassAddressable(const std::string& skin)
//         : SkinnedEventAddressable(skin, "BattlePass", false) {}
//     std::vector<std::string> AssetAddresses() const override;
class SkinnedEventAddressable : public BaseAddressable {
 public:
  SkinnedEventAddressable(const std::string& eventSkin, const std::string& basePath, bool isStreamingAsset)
      : BaseAddressable(basePath + "/" + eventSkin, isStreamingAsset), eventSkin_(eventSkin) {}
  const std::string& EventSkin() const { return eventSkin_; }

  // Whether everything is on the device. Until that is known it says no and asks, and may fetch what is
  // missing, or load it once it is there.
  bool CacheBundle(bool cacheOtherwise, bool autoPrewarmWhenCached) const;
  bool IsHereOrFetch() const { return CacheBundle(true, false); }
  bool IsKnownAsCached() const;      // without asking
  static void ForgetWhatIsCached();  // for tests: as in a new run
  virtual void Prewarm() const;
  virtual void Release() const;
  void OnAssetsReleased() override;

 private:
  std::string eventSkin_;
};

}  // namespace Quorvel
