#include "meta/chests/PopupStarChest.h"

#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "player/Lookups.h"

namespace Quorvel {

COMPONENT(PopupStarChest, PopupBase, FIELDS(messageTextField_))

void PopupStarChest::Fill(const StarChestData& data) {
  messageTextField_->SetText(Lookups::Configuration()->IsInCrownRun()
                                 ? Translate(CrownRunLocTag)
                                 : TranslatePlural(CollectMoreStarsLocTag, data.missingStars));
}

}  // namespace Quorvel
