#include "ui/map/AlbumTab.h"

#include "ui/map/MenuPages.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

COMPONENT(AlbumTab, FreezableContainer, FIELDS(button_, badge_))

void AlbumTab::Fill(const AlbumOnMap& album) { badge_->SetAmount(album.NewCards); }

void AlbumTab::OnClick(std::function<void()> afterAction) {
  if (auto* pages = Object().GetAbove<MenuPages>()) pages->ShowPage();
  if (afterAction) afterAction();
}

Routine AlbumTab::Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) {
  return FreezableContainer::Run(std::move(result), taps);
}

}  // namespace Quorvel
