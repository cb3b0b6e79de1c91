#pragma once

#include "commands/pool/PoolableEngineBehaviour.h"
#include "core/services/Service.h"

namespace Quorvel {

// Fetches the pictures that a group of popups needs, while one of them is open. Without this service there is
// nothing to fetch.
class IPopupAtlases {
 public:
  virtual ~IPopupAtlases() = default;
  // Calls back once, perhaps before it returns, and also when the pictures cannot be had.
  virtual void LoadPUAtlas(PoolableEventGroupTags group, const ClassInfo& popupType,
                           std::function<void()> callback) = 0;
  virtual void ReleasePUAtlas(PoolableEventGroupTags group, const ClassInfo& popupType) = 0;
};

}  // namespace Quorvel
