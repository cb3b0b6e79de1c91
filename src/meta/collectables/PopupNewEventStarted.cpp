#include "meta/collectables/PopupNewEventStarted.h"

#include "core/extension/Extensions.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumPayouts.h"
#include "meta/collectables/AlbumRewards.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/collectables/PopUpCollectablesOpen.h"
#include "presentation/flow/ShowAndWait.h"

namespace Quorvel {

COMPONENT(PopupNewEventStarted, PopupBase, FIELDS(panel_, grantStickerPackButton_, rewardText_),
          METHODS(OnOpenPackButtonClick))

void PopupNewEventStarted::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  // Another device's game may have come with the pictures: without an album, or with one that has begun.
  if (!Album::CanShowCollectablesEvent() || Album::Saved().HasSeenNewEventPopup.Value())
    return OnCloseButtonClicked();
  const auto pack = AlbumPayouts::ClaimFirstPack();
  packs_ = pack ? pack->definedCollectablesPacks : std::vector<DefinedCollectablesPack>();
  rewardText_->SetText(Extension::AsGoldCoinString(AlbumRewards::GoldOfWholeAlbum(Album::Saved())));
  grantStickerPackButton_->SetInteractable(true);
  panel_->SetActive(true);
}

void PopupNewEventStarted::OnOpenPackButtonClick() {
  if (!MayClose()) return;
  grantStickerPackButton_->SetInteractable(false);
  StartRoutine(OpenPack());
}

Routine PopupNewEventStarted::OpenPack() {
  const Busy closes(WhileAlive(*this, [this] { PopupBase::OnCloseButtonClicked(); }));
  panel_->SetActive(false);  // it has been said, and only the pack counts now
  const auto data = std::make_shared<CollectablesReceivedData>();
  data->packs = packs_;
  if (!packs_.empty()) co_yield ShowAndWait<PopUpCollectablesOpen>(data);
}

}  // namespace Quorvel
