/*
 * Passes each Show on to the one component it holds, which updates its content.
 */
#include "meta/clubs/page/CreateTab.h"

#include "meta/clubs/popups/PopupEditClub.h"

namespace Quorvel {

COMPONENT(CreateTab, Tab, FIELDS(updateClubBehaviour_))

void CreateTab::Show() { updateClubBehaviour_->UpdateContent(); }

}  // namespace Quorvel
