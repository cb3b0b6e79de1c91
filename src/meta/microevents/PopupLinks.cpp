// Where the links of quests and messages lead.
#include "core/services/Localization.h"
#include "framework/DataFramework.h"
#include "meta/clubs/popups/PopupClubs.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumPictures.h"
#include "meta/microevents/PopupMicroEvent.h"
#include "meta/triggers/TriggerManager.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "ui/map/BattlePassContainer.h"
#include "ui/map/ClubChestContainer.h"
#include "ui/map/CollectablesMenuButton.h"
#include "ui/map/GoldenGardenContainer.h"
#include "ui/map/MapsPage.h"
#include "ui/map/OfferContainer.h"
#include "ui/map/PiggyBankContainer.h"
#include "ui/map/TournamentContainer.h"
#include "ui/map/WinStreakContainer.h"

namespace Quorvel {
namespace {

// The button on the map that opens it.
struct LinkedButton {
  PopupLink Link;
  const ClassInfo& (*Container)();
};
constexpr LinkedButton buttons[] = {
    {PopupLink::PiggyBank, &PiggyBankContainer::StaticClass},
    {PopupLink::WeeklyTournament, &TournamentContainer::StaticClass},
    {PopupLink::BattlePass, &BattlePassContainer::StaticClass},
    {PopupLink::Offer, &OfferContainer::StaticClass},
    {PopupLink::WinStreak, &WinStreakContainer::StaticClass},
    {PopupLink::Collectables, &CollectablesMenuButton::StaticClass},
    {PopupLink::ClubChest, &ClubChestContainer::StaticClass},
    {PopupLink::Garden, &GoldenGardenContainer::StaticClass},
};

}  // namespace

bool PopupMicroEvent::GoToLink(PopupLink link, std::function<void()> afterAction) {
  if (link == PopupLink::Shop) {
    DataFramework::Instance()->TriggerManager().ShowShopPopup(PopupShopReason::MenuButton,
                                                              std::move(afterAction), {});
    return true;
  }
  if (link == PopupLink::Club) {
    PopupClubs::TryShow(afterAction, afterAction);  // who can't enter reads why, and comes back, too
    return true;
  }
  if (link == PopupLink::Test) {
    const auto message = std::make_shared<MessageData>();
    message->headerText = "Deeplink";
    message->messageText = "Test";
    message->AfterAction = std::move(afterAction);
    PopupManager::Instance().ShowPopupSafe<PopupMessage>(message);
    return true;
  }
  // Its button is there without an album or its pictures, too, and would only say so.
  if (link == PopupLink::Collectables &&
      !(Album::CanShowCollectablesEvent() && AlbumPictures::HasCachedAddressables()))
    return false;
  const auto* button = std::ranges::find(buttons, link, &LinkedButton::Link);
  const MapsPage* maps = MapsPage::Instance();
  if (!maps || button == std::end(buttons)) return false;
  FreezableContainer* container = maps->GetContainer(button->Container());
  if (!container || !container->ShouldBeActive()) return false;
  container->OnClick(std::move(afterAction));
  return true;
}

}  // namespace Quorvel
