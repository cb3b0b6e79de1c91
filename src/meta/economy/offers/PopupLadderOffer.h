#pragma once

#include "meta/economy/offers/PopupBaseOffer.h"

namespace Quorvel {

// Steps that are bought one after another: what was bought glows, the next one is open, and those behind it
// wait. After a purchase the goods fly first, then the lock opens and the path moves on.
class PopupLadderOffer : public PopupBaseOffer {
  COMPONENT_BODY(PopupLadderOffer)
 public:
  void SetData(const PopupData& popupData) override;

 protected:
  void RebuildView() override;
  Routine AfterPurchase() override;
  Routine ShowCompletion();  // what the end of the whole ladder brings

 private:
  // The path runs down from its end, so that a player sees what is worth climbing for. Not each time.
  void RemindOfTheEnd();
  Routine OpenNextStep();
  Routine ScrollTo(float from, float to, double seconds);
  float PlaceOf(std::size_t row) const;  // where the list must stand to show it
  std::optional<std::size_t> NextStep() const;
};

// The same in a path that winds: no more steps than it has places. A bought one falls away, and the others
// move on.
class PopupSnakeLadderOffer : public PopupLadderOffer {
  COMPONENT_BODY(PopupSnakeLadderOffer)
 public:
  static constexpr double MoveDelay = 0.15;

 private:
  std::vector<std::string> ShownBundles() const override;
  void RebuildView() override;
  Routine AfterPurchase() override;
  CommandDelegate MoveTo(std::size_t place) const;  // from the one behind it

  std::vector<Handle<SceneObject>> arrows_;
};

}  // namespace Quorvel
