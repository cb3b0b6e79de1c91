#pragma once

#include "core/types/Bundle.h"
#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// One line for each kind of goods and packs in a bundle, below `parent`, in place of those that are there.
// Answers how many.
std::size_t ShowRewardItems(const Bundle& bundle, const TemplateRef& item, SceneObject& parent);

// Invites to the golden pass at a level's end.
class BattlePassPromotionItem : public Component {
  COMPONENT_BODY(BattlePassPromotionItem)
 public:
  // Shows itself while the player may buy the golden pass, else it hides.
  void Refresh();
  void OnActivateButtonClicked();

 private:
  Handle<UiImage> panelBG_, chestBox_, title_;
  Handle<Label> titleText_, description_;
  Handle<SceneObject> plusIcon_, rewardItemsParent_;
  TemplateRef rewardItemTemplate_;
};

}  // namespace Quorvel
