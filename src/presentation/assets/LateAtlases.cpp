// The part of the asset service that serves atlases which come late.
#include "base/Text.h"
#include "core/Assert.h"
#include "presentation/assets/AddressableManager.h"

namespace Quorvel {

void AddressableManager::RequestAtlas(const std::string& tag, const AtlasCallback& callback) {
  RequestAtlasInternal(tag, callback, callbacksForLateSprites_);
  const std::string key = LowerCase(tag);
  if (tag.starts_with(PopupAtlasPrefix)) {
    callbacksForLateSprites_[key].push_back(callback);
    callback(nullptr);
  } else if (tag == "CollectablesEventAtlas") {
    const auto held = std::ranges::find_if(
        assetsHandles_, [&](const auto& entry) { return LowerCase(entry.first).contains(key); });
    if (held != assetsHandles_.end() && held->second.IsDone()) callback(held->second.Result<AtlasRef>());
  }
}

std::vector<std::string> AddressableManager::GetPopupAtlasesKeys(PoolableEventGroupTags group) const {
  const std::string prefix = LowerCase(fmt::format("{}{}", PopupAtlasPrefix, NameOf(group)));
  std::vector<std::string> keys;
  for (const auto& [tag, callbacks] : callbacksForLateSprites_) {
    if (tag.starts_with(prefix)) keys.push_back(tag);
  }
  return keys;
}

void AddressableManager::LoadLateAtlases(const std::vector<std::string>& names,
                                         std::function<void()> callback) {
  if (names.empty()) {
    callback();
    return;
  }
  const auto missing = std::make_shared<std::size_t>(names.size());
  const auto onOne = [missing, callback = std::move(callback)] {
    if (--*missing == 0) callback();
  };
  for (const std::string& name : names) {
    LoadLateAtlas(name, [onOne](const AtlasRef&) { onOne(); });
  }
}

void AddressableManager::LoadLateAtlas(const std::string& name, AtlasCallback loaded) {
  LoadAddressableAsset<AtlasRef>(
      name,
      [this, name, loaded](const AtlasRef& atlas) {
        const auto kept = callbacksForLateSprites_.find(name);
        const std::vector<AtlasCallback> callbacks =
            kept == callbacksForLateSprites_.end() ? std::vector<AtlasCallback>() : kept->second;
        for (const AtlasCallback& deliver : callbacks) deliver(atlas);
        loaded(atlas);
      },
      [loaded] { loaded(nullptr); });
}

void AddressableManager::LoadPUAtlas(PoolableEventGroupTags group, const ClassInfo& popupType,
                                     std::function<void()> callback) {
  const std::vector<std::string> tags = GetPopupAtlasesKeys(group);
  if (!tags.empty()) ++lateAtlasesUsage_[group];
  std::vector<std::string> additional = GetAdditionalAtlases(popupType.Name);
  for (const std::string& name : additional) AtlasGroupAction(name, false);
  LoadLateAtlases(tags, [this, additional = std::move(additional), callback = std::move(callback)] {
    LoadLateAtlases(additional, callback);
  });
}

void AddressableManager::ReleasePUAtlas(PoolableEventGroupTags group, const ClassInfo& popupType) {
  if (group == PoolableEventGroupTags::ObjectPool) return;
  // A group whose atlases came with the program was never counted in.
  const auto usage = lateAtlasesUsage_.find(group);
  if (usage != lateAtlasesUsage_.end() && usage->second > 0 && --usage->second == 0) {
    ReleaseAssets(GetPopupAtlasesKeys(group));
  }
  std::vector<std::string> unused;
  for (const std::string& name : GetAdditionalAtlases(popupType.Name)) {
    if (AtlasGroupAction(name, true)) unused.push_back(name);
  }
  if (!unused.empty()) ReleaseAssets(unused);
}

bool AddressableManager::AtlasGroupAction(const std::string& name, bool release) {
  int& users = usedAdditionalAtlasGroups_[name];
  users += release ? -1 : 1;
  return users == (release ? 0 : 1);
}

}  // namespace Quorvel
