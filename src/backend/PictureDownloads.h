#pragma once

#include <future>
#include <list>

#include "core/services/PictureDownloads.h"
#include "engine/render/Picture.h"

namespace Quorvel {

class IWeb;

// Pictures from addresses that come with answers of outside services: limited in size, and unpacked beside
// the main thread.
class PictureDownloads final : public IPictureDownloads {
 public:
  explicit PictureDownloads(IWeb& web) : web_(web) {}
  std::shared_ptr<const PictureDownload> Start(const std::string& url) override;
  void Frame();

 private:
  struct Unpacking {
    std::shared_ptr<PictureDownload> Download;
    std::string Url;
    std::future<std::expected<Picture, std::string>> Result;
  };
  IWeb& web_;
  std::list<Unpacking> unpacking_;
  Service<IPictureDownloads> service_{*this};
};

}  // namespace Quorvel
