#pragma once

#include "engine/ui/LayoutGroup.h"
#include "meta/offers/PopupBaseOffer.h"

namespace Quorvel {

class LadderOfferGroup;

// Steps that are bought one after another: what was bought glows, the next one is open, and those behind it
// wait. After a purchase the goods fly first, then the lock opens and the path moves on; a tap hurries it.
class PopupLadderOffer : public PopupBaseOffer {
  COMPONENT_BODY(PopupLadderOffer)
 public:
  static constexpr std::size_t ScrollTiersMed = 4, ScrollTiersHigh = 7;
  void SetData(const PopupData& popupData) override;
  void Restore() override;
  void Hurry();

 protected:
  void OnFrame() override;
  void OnWake() override;
  void ShowSkin(const OfferAddressable& skin) override;
  void RebuildView() override;
  CommandDelegate TurnTo(OfferGroup& group) override;
  Routine AfterPurchase() override;
  bool ClosesAfter(const Bundle& bought) const override;

 private:
  // The path runs down from its end, so that a player sees what is worth climbing for. Not each time,
  // and no further when he scrolls or buys.
  Routine RemindOfTheEnd();
  bool IsReminderDue() const;
  Routine Climb();
  Routine ShowCompletion();  // what the end of the whole ladder brings, in this popup's place
  CommandDelegate ScrollToGroup(double seconds, const LadderOfferGroup* offerGroup);
  LadderOfferGroup* Tier(std::size_t index) const;
  LadderOfferGroup* CurrentTier() const;  // the last one that is open
  void ShowStyle();
  void SetPace(float pace);

  Handle<ScrollArea> scrollView_;
  Handle<LayoutGroup> scrollViewContentLayout_;
  Handle<UiImage> backgroundImage_, nonStretchedBackground_, scrollViewMaskImage_, foregroundImage_,
      keyFullImage_, headerImage_, headerMask_;
  Handle<SceneObject> oldBannerGO_, hurryArea_;
  RoutineHandle reminder_;
};

}  // namespace Quorvel
