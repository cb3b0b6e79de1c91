#include "ui/map/MicroEventContainer.h"

#include "meta/microevents/MicroEventAddressable.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/microevents/PopupMicroEvent.h"

namespace Quorvel {

COMPONENT(MicroEventContainer, SkinnedContainer, FIELDS(fillbarBar_, claimAnimator_))

MicroEventContainer::ShowEvent MicroEventContainer::ShowEventPopup() {
  return [](const Item& item, Placements placement, std::function<void()> afterAction) {
    const PopupLink link = item.first->popupLink;
    if (item.first->showPopup) {
      MicroEventsManager::Instance().ShowMicroEvent(item, placement, std::move(afterAction));
    } else if (!PopupMicroEvent::GoToLink(link, afterAction) && afterAction) {
      afterAction();
    }
  };
}

std::vector<MicroEventContainer::Item> MicroEventContainer::ActiveItems() const {
  const MicroEventsManager& quests = MicroEventsManager::Instance();
  std::vector<Item> items = quests.GetActive();
  std::erase_if(items,
                [&](const Item& item) { return !item.first->showIcon || !quests.CanBeSeen(*item.first); });
  return items;
}

std::shared_ptr<const BaseAddressable> MicroEventContainer::GetAddressable(const MicroEvent& me) const {
  return MicroEventAddressable::Get(me);
}
std::string MicroEventContainer::IconAddress(const BaseAddressable& addressable) const {
  return dynamic_cast<const MicroEventAddressable&>(addressable).EventMenuIconSpriteAddress();
}

void MicroEventContainer::EndItems() { MicroEventsManager::Instance().EndItems(); }

void MicroEventContainer::FinalShowSetup(const Item& item) {
  const auto& [me, setting] = item;
  float fill = 0;  // also without a goal: another quest had this place before
  if (me->goal) {
    const int target = setting->Target.Value(), progress = setting->ProgressToTarget.Value();
    const int shown = me->IsFor(MicroEvent::Goal::PayDollar) ? progress / 100 * 100 : progress;
    if (target >= 1) fill = static_cast<float>(shown) / static_cast<float>(target);
  }
  fillbarBar_->SetFillAmount(fill);
  claimAnimator_->SetBool(IsFullTrigger, !me->goal || setting->ReachedTarget());
}

}  // namespace Quorvel
