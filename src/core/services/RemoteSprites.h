#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/services/Service.h"

namespace Quorvel {

struct Sprite;

// Pictures that are named by address and may have to be downloaded first.
class IRemoteSprites {
 public:
  virtual ~IRemoteSprites() = default;
  // The action is called on a later frame, or never when the picture can't be had. Whoever asked may be gone
  // by then.
  virtual void LoadSprite(const std::string& address,
                          std::function<void(std::shared_ptr<const Sprite>)> action, int retries = 0,
                          double timeout = 30) = 0;
};

}  // namespace Quorvel
