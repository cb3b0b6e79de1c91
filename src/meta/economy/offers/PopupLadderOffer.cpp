#include "meta/economy/offers/PopupLadderOffer.h"

#include "base/Clock.h"
#include "commands/TransformTweens.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "engine/render/SpriteLibrary.h"
#include "engine/ui/LayoutSystem.h"
#include "engine/ui/ScrollArea.h"
#include "meta/economy/offers/OfferGroup.h"
#include "meta/economy/offers/OfferSales.h"
#include "meta/economy/rewards/PopupBundle.h"
#include "presentation/flow/ShowAndWait.h"

namespace Quorvel {

COMPONENT(PopupLadderOffer, PopupBaseOffer)
COMPONENT(PopupSnakeLadderOffer, PopupLadderOffer)

namespace {

constexpr double scrollSeconds = 0.6;

ScrollArea& AreaOf(RowList& list) { return *list.Object().AllBelow<ScrollArea>().front(); }

}  // namespace

void PopupLadderOffer::SetData(const PopupData& popupData) {
  PopupBaseOffer::SetData(popupData);
  if (DataAs<OfferData>() && Data().offer) RemindOfTheEnd();
}

void PopupLadderOffer::RemindOfTheEnd() {
  Setting<std::int64_t>& last = Data().offerSetting->LastScrollReminder;
  const auto& cooldown = Data().offer->scrollReminderCooldown;
  const std::int64_t now = Clock::UtcNow();
  if (List().Count() == 0 || (last.Value() >= 0 && (!cooldown || now < last.Value() + *cooldown))) return;
  last.SetValue(now);
  constexpr double seconds = 1.2;
  const float place = AreaOf(List()).Content()->AnchoredPosition().y;
  StartRoutine(ScrollTo(PlaceOf(List().Count() - 1), place, seconds));
}

Routine PopupLadderOffer::ScrollTo(float from, float to, double seconds) {
  const auto scroll = [area = Handle<UiRect>(AreaOf(List()).Content()), from, to](double t) {
    if (area) area->SetAnchoredPosition({0, std::lerp(from, to, static_cast<float>(t))});
  };
  co_yield Commands::Duration(scroll, seconds, Ease::InOutSin());
}

std::optional<std::size_t> PopupLadderOffer::NextStep() const {
  for (std::size_t i = 0; i < List().Count(); ++i) {
    if (List()[i].Get<OfferGroup>()->Now() == OfferGroup::State::Open) return i;
  }
  return std::nullopt;
}

// One bought step stays in sight above the open one.
float PopupLadderOffer::PlaceOf(std::size_t row) const {
  const ScrollArea& area = AreaOf(List());
  const float least = 0, most = std::max(0.0f, area.Content()->Size().y - area.Viewport()->Size().y);
  const float top = -UiRect::Of(List()[row])->AnchoredPosition().y;
  return std::clamp(top - UiRect::Of(List()[row])->Size().y, least, most);
}

void PopupLadderOffer::RebuildView() {
  PopupBaseOffer::RebuildView();
  GetEngine().System<LayoutSystem>().Settle();
  if (const auto next = NextStep()) AreaOf(List()).Content()->SetAnchoredPosition({0, PlaceOf(*next)});
}

Routine PopupLadderOffer::AfterPurchase() {
  UiRect& content = *AreaOf(List()).Content();
  const float before = content.AnchoredPosition().y;
  const bool isOver = !Data().offerSetting->IsActive(*Data().offer);
  if (!isOver) {
    RebuildView();
    PlayAudio(SoundEffectType::PiggyPoke);
    co_yield ScrollTo(before, content.AnchoredPosition().y, scrollSeconds);
    if (const auto next = NextStep()) co_yield Commands::PlayScaleHighlight(List()[*next]);
    co_return;
  }
  // The wallet holds it already.
  const auto reward = OfferSales::CompletionBundle(*Data().offer);
  if (!reward) co_return;
  auto complete = std::make_shared<PopupBundleData>();
  complete->bundle = *reward;
  complete->backgroundReward = GetEngine().System<SpriteLibrary>().Get("skins/ladder/complete");
  complete->rewardText = Translate("ladderOffer_complete");
  co_yield ShowAndWait<PopupBundle>(complete);
}

std::vector<std::string> PopupSnakeLadderOffer::ShownBundles() const {
  std::vector<std::string> ids = PopupBaseOffer::ShownBundles();
  const auto isSold = [this](const std::string& id) {
    return Data().offerSetting->Find(id)->Stock.Value() < 1;
  };
  const auto open = std::ranges::find_if_not(ids, isSold) - ids.begin();
  const auto last = std::max<std::ptrdiff_t>(0, std::ssize(ids) - static_cast<std::ptrdiff_t>(VisibleSteps));
  const auto first = std::min(open, last);
  ids.erase(ids.begin(), ids.begin() + first);
  if (ids.size() > VisibleSteps) ids.resize(VisibleSteps);
  return ids;
}

}  // namespace Quorvel
