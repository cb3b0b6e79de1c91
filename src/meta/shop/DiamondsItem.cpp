#include "meta/shop/DiamondsItem.h"

#include "core/extension/Extensions.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"

namespace Quorvel {

COMPONENT(DiamondsItem, Component, FIELDS(diamondsText_))

void DiamondsItem::OnStart() {
  changes_ =
      Lookups::Wallet()[GoodTypes::Diamond].Changed.Subscribe([this](auto&) { UpdateDiamondAmount(); });
  UpdateDiamondAmount();
}

void DiamondsItem::UpdateDiamondAmount() {
  diamondsText_->SetText(Extension::AsDiamondString(Lookups::Wallet().CountOf(GoodTypes::Diamond)));
}

}  // namespace Quorvel
