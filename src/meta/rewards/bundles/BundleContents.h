#pragma once

#include "commands/Commands.h"
#include "core/types/Bundle.h"
#include "presentation/goods/GoodItem.h"

namespace Quorvel {

// What a bundle holds beside its gold, each good on a tile: for lists that explain.
class BundleContents : public Component {
  COMPONENT_BODY(BundleContents)
 public:
  // Whether there is anything to show. Where there is a sign for more, it stands for all but the first two
  // when they don't fit.
  bool Show(const Bundle& bundle);
  void ShowPackInfo();  // what its sticker packs hold, if there are any
  // What lies on the tile at that place flies into the top bar, after those before it. Show brings it back.
  CommandDelegate RewardAnimation(int index);

 private:
  TemplateRef goodItem_;
  Handle<Label> more_;
  std::shared_ptr<const PositionProvider> positions_;
  float scale_ = 1;
  Bundle bundle_;
  std::vector<Handle<GoodItem>> items_;
};

}  // namespace Quorvel
