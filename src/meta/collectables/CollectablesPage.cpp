/*
 * Shows the state of the album on a menu page and opens the book from it. UpdateCountersAndVisuals
 * redraws everything from what the map and the saved album say; it runs when the page is enabled
 * or scrolled in, and after the book closes. Changes of stickers in between only raise a flag,
 * which OnFrame turns into a single redraw.
 */
#include "meta/collectables/CollectablesPage.h"

#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumPayouts.h"
#include "meta/collectables/AlbumPictures.h"
#include "meta/collectables/AlbumRewards.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/collectables/PopupCollectables.h"
#include "presentation/flow/ShowAndWait.h"
#include "ui/map/IOnMap.h"
#include "ui/map/MapRecords.h"

namespace Quorvel {

COMPONENT(CollectablesPage, BasePage,
          FIELDS(bookButton_, activeContent_, closedContent_, bookBackground_, activeBookBackground_,
                 noBookBackground_, eventEndIndicator_, newCardsIndicator_,
                 (newCardsMenuIndicator_, MayBeUnbound), mainReward_),
          METHODS(OnBookClicked, ClickTheme))

void CollectablesPage::OnScreenScrolledIn() {
  BasePage::OnScreenScrolledIn();
  UpdateCountersAndVisuals();
}

void CollectablesPage::OnFrame() {
  // The exchange stands first so that the flag is lowered on every frame. The page is also redrawn
  // when the album's pictures become available or go away.
  if (std::exchange(hasChanged_, false) || hadPictures_ != AlbumPictures::HasCachedAddressables())
    UpdateCountersAndVisuals();
}

void CollectablesPage::UpdateCountersAndVisuals() {
  AlbumPictures::Check();
  hadPictures_ = AlbumPictures::HasCachedAddressables();
  const auto now = IOnMap<AlbumOnMap>::Ask();
  const bool isActive = now && now->End;
  activeContent_->SetActive(isActive);
  closedContent_->SetActive(!isActive);
  bookButton_->SetInteractable(isActive);
  bookBackground_->SetSprite(isActive ? activeBookBackground_ : noBookBackground_);
  // Set before the early return, so that the tab drops its old number when the album ends.
  if (newCardsMenuIndicator_) newCardsMenuIndicator_->SetAmount(isActive ? now->NewCards : 0);
  if (!isActive) return;
  // Each redraw replaces the subscription held before, so they don't pile up.
  changed_ = Album::Saved().Sets.Changed.Subscribe([this](const Setting<>&) { hasChanged_ = true; });
  eventEndIndicator_->SetEnd(now->End, Translate("collect_book_EndsIn"));
  newCardsIndicator_->SetAmount(now->NewCards);
  mainReward_->SetText(Extension::AsGoldCoinString(AlbumRewards::GoldOfWholeAlbum(Album::Saved())));
}

void CollectablesPage::UnlockFromFTUE() {
  Album::UnlockCollectablesFromFTUE();
  UpdateCountersAndVisuals();
}

void CollectablesPage::ClickTheme(int theme) { StartRoutine(CallBookPU(theme)); }

Routine CollectablesPage::CallBookPU(int theme) {
  // Held until the routine ends, through all its waits, which is how long HasOpenedPopup answers
  // yes.
  const Busy open = isBookOpen_.Hold();
  // A reward for the full book is claimed and shown before the book opens.
  if (const auto gold = AlbumPayouts::ClaimFullBook()) co_yield ShowFullBook(*gold);
  const auto data = std::make_shared<CollectablesPopupData>();
  data->setId = theme;
  co_yield ShowAndWait<PopupCollectables>(data);
  UpdateCountersAndVisuals();
}

}  // namespace Quorvel
