#include "meta/collectables/AlbumFrontPage.h"

#include "core/extension/Extensions.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumAddressables.h"
#include "meta/collectables/AlbumRewards.h"
#include "meta/collectables/CollectablesSetting.h"
#include "ui/widgets/TermText.h"

namespace Quorvel {

COMPONENT(AlbumFrontPage, Component,
          FIELDS(themesFrontPage_, totalCounter_, mainReward_, totalMeterFill_, mainCompletionBar_,
                 rewardedTotal_))

void AlbumFrontPage::OnWake() {
  for (int i = 0; std::cmp_less(i, themesFrontPage_.size()); ++i) {
    taps_.push_back(themesFrontPage_[static_cast<std::size_t>(i)]->Button().Clicked.Subscribe(
        [this, i] { ThemeChosen.Raise(i); }));
  }
}

void AlbumFrontPage::Refresh() {
  const CollectablesSetting& album = Album::Saved();
  const EventAddressable event(album.EventMotivesId.Value());
  int found = 0, all = 0;
  for (int i = 0; std::cmp_less(i, themesFrontPage_.size()); ++i) {
    ThemeCounter& theme = *themesFrontPage_[static_cast<std::size_t>(i)];
    const auto* set = album.Sets.Find(i);
    theme.Object().SetActive(set != nullptr);
    if (!set) continue;
    theme.SetLogo(CollectableThemeAddressable(event, i).LogoSpriteAddress());
    theme.SetCounter(set->CountOfUniqueCards(), set->Cards.Count());
    found += set->CountOfUniqueCards();
    all += set->Cards.Count();
  }
  ThemeCounter::SetCounter(*totalCounter_, static_cast<float>(found), all, totalMeterFill_.Get(), true);
  mainReward_->SetText(Extension::AsGoldCoinString(AlbumRewards::GoldOfWholeAlbum(album)));
  // A full one may have got a page since it was paid.
  rewardedTotal_->GetBelow<TermText>(true)->SetTerm(found < all ? "collect_wholeAlbum"
                                                                : "collect_complete_all");
  ShowReward(album.Claimed.Value());
}

void AlbumFrontPage::ShowReward(bool isRewarded) {
  mainCompletionBar_->SetActive(!isRewarded);
  rewardedTotal_->SetActive(isRewarded);
}

}  // namespace Quorvel
