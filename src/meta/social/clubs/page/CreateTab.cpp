/*
 * Has updateClubBehaviour_ bring its content up to date whenever the tab is shown.
 */
#include "meta/social/clubs/page/CreateTab.h"

#include "meta/social/clubs/popups/PopupEditClub.h"

namespace Quorvel {

COMPONENT(CreateTab, Tab, FIELDS(updateClubBehaviour_))

void CreateTab::Show() { updateClubBehaviour_->UpdateContent(); }

}  // namespace Quorvel
