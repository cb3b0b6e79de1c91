#pragma once

#include "meta/players/ClubBadge.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/RowList.h"

namespace Quorvel {

struct ClubBadgeSelectionData : PopupBaseData {
  int badgeId = 0;
  std::function<void(int badgeId)> OnChosen;
};

// All badges that a club can wear.
class PopupClubBadgeSelection : public PopupOf<ClubBadgeSelectionData> {
  COMPONENT_BODY(PopupClubBadgeSelection)
 public:
  void SelectBadge(int badgeId);
  void OnChangeButtonClicked();

 protected:
  void Fill(const ClubBadgeSelectionData& data) override;

 private:
  Handle<ClubBadge> clubBadge_;
  Handle<RowList> badges_;
  int selectedBadgeId_ = 0;
};

class BadgeSelectionItem : public Component {
  COMPONENT_BODY(BadgeSelectionItem)
 public:
  void Init(const SpriteRef& picture, std::function<void()> onSelected);
  void OnSelectButtonClicked() { onSelected_(); }

 private:
  Handle<UiImage> badgeImage_;
  std::function<void()> onSelected_;
};

}  // namespace Quorvel
