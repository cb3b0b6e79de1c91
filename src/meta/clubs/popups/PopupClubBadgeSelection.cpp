#include "meta/clubs/popups/PopupClubBadgeSelection.h"

#include "player/AvatarsProvider.h"

namespace Quorvel {

COMPONENT(PopupClubBadgeSelection, PopupBase, FIELDS(clubBadge_, badges_), METHODS(OnChangeButtonClicked))
COMPONENT(BadgeSelectionItem, Component, FIELDS(badgeImage_), METHODS(OnSelectButtonClicked))

void PopupClubBadgeSelection::Fill(const ClubBadgeSelectionData& data) {
  SelectBadge(data.badgeId);
  const auto avatars = AvatarsProvider::Current();
  badges_->Show(avatars ? avatars->GetClubBadges() : std::vector<AvatarsProvider::Choice>(),
                [this](const AvatarsProvider::Choice& badge, SceneObject& item) {
                  item.Get<BadgeSelectionItem>()->Init(badge.Sprite,
                                                       [this, id = badge.Id] { SelectBadge(id); });
                });
}

void PopupClubBadgeSelection::SelectBadge(int badgeId) {
  selectedBadgeId_ = badgeId;
  clubBadge_->SetBadge(badgeId);
}

void PopupClubBadgeSelection::OnChangeButtonClicked() {
  if (!MayClose()) return;
  if (const auto* data = DataAs<ClubBadgeSelectionData>(); data && data->OnChosen)
    data->OnChosen(selectedBadgeId_);
  OnCloseButtonClicked();
}

void BadgeSelectionItem::Init(const SpriteRef& picture, std::function<void()> onSelected) {
  badgeImage_->SetSprite(picture);
  onSelected_ = std::move(onSelected);
}

}  // namespace Quorvel
