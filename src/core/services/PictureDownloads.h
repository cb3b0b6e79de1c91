#pragma once

#include <memory>
#include <string>

#include "core/services/Service.h"

namespace Quorvel {

struct Sprite;

struct PictureDownload {
  bool IsDone = false;
  std::string Error;                      // "" when all went well
  std::shared_ptr<const Sprite> Picture;  // the whole picture, its pivot in the middle
};

class IPictureDownloads {
 public:
  virtual ~IPictureDownloads() = default;
  // The answer is filled in on a later frame.
  virtual std::shared_ptr<const PictureDownload> Start(const std::string& url) = 0;
};

}  // namespace Quorvel
