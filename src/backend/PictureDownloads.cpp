#include "backend/PictureDownloads.h"

#include "base/IsReady.h"
#include "base/Web.h"
#include "engine/render/Sprite.h"

namespace Quorvel {
namespace {

constexpr std::size_t mostBytes = 4 << 20;
constexpr int mostSeconds = 30;

}  // namespace

std::shared_ptr<const PictureDownload> PictureDownloads::Start(const std::string& url) {
  auto download = std::make_shared<PictureDownload>();
  web_.Send({.Address = url, .TimeoutSeconds = mostSeconds, .LongestBody = mostBytes}, [this, download, url](
                                                                                           WebAnswer answer) {
    if (answer.Status == 200) {
      unpacking_.push_back({download, url, std::async(std::launch::async, [bytes = std::move(answer.Body)] {
                              return Picture::Decode(bytes);
                            })});
      return;
    }
    download->Error = answer.Status ? fmt::format("HTTP status {}", answer.Status) : answer.Error;
    download->IsDone = true;
  });
  return download;
}

void PictureDownloads::Frame() {
  std::erase_if(unpacking_, [](Unpacking& one) {
    if (!IsReady(one.Result)) return false;
    const auto picture = one.Result.get();
    if (picture) {
      one.Download->Picture = MakeSprite(one.Url, *picture);
    } else {
      one.Download->Error = picture.error();
    }
    one.Download->IsDone = true;
    return true;
  });
}

}  // namespace Quorvel
