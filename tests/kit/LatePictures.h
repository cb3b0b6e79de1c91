#pragma once

#include "presentation/popups/PopupAtlases.h"

namespace Quorvel {

// Those of a popup, as on a slow device: they are there when the test calls Come.
struct LatePictures : IPopupAtlases {
  void LoadPUAtlas(PoolableEventGroupTags, const ClassInfo&, std::function<void()> answer) override {
    Come = std::move(answer);
  }
  void ReleasePUAtlas(PoolableEventGroupTags, const ClassInfo&) override {}
  std::function<void()> Come;
  Service<IPopupAtlases> Here{*this};
};

}  // namespace Quorvel
