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
COMPONENT(PopupSnakeLadderOffer, PopupLadderOffer, FIELDS(arrows_))

namespace {

constexpr double scrollSeconds = 0.6;

ScrollArea& AreaOf(RowList& list) { return *list.Object().AllBelow<ScrollArea>().front(); }

SoundEffectType ScrollSound(std::size_t tiers) {
  return tiers < 4    ? SoundEffectType::LadderOfferScrollTiersLow
         : tiers <= 7 ? SoundEffectType::LadderOfferScrollTiersMedium
                      : SoundEffectType::LadderOfferScrollTiersHigh;
}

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
  PlayAudio(ScrollSound(List().Count()));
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

// The rows still show how it was before the purchase.
Routine PopupLadderOffer::OpenNextStep() {
  const auto bought = NextStep();
  if (!bought) co_return;
  auto& step = *List()[*bought].Get<OfferGroup>();
  const StockedBundleSetting* stocked = Data().offerSetting->Find(step.BundleId());
  if (!stocked || stocked->Stock.Value() > 0) co_return;
  co_yield step.Complete();
  if (*bought + 1 == List().Count()) co_return;
  PlayAudio(SoundEffectType::LadderOfferLockOpen);
  co_yield List()[*bought + 1].Get<OfferGroup>()->Unlock();
}

Routine PopupLadderOffer::AfterPurchase() {
  const bool isOver = !Data().offerSetting->IsActive(*Data().offer);
  if (!isOver) {
    co_yield OpenNextStep();
    UiRect& content = *AreaOf(List()).Content();
    const float before = content.AnchoredPosition().y;
    RebuildView();
    co_yield ScrollTo(before, content.AnchoredPosition().y, scrollSeconds);
    if (const auto next = NextStep()) co_yield Commands::PlayScaleHighlight(List()[*next]);
    co_return;
  }
  co_yield ShowCompletion();
}

// The wallet holds it already.
Routine PopupLadderOffer::ShowCompletion() {
  const auto reward = OfferSales::CompletionBundle(*Data().offer);
  if (!reward) co_return;
  auto complete = std::make_shared<PopupBundleData>();
  complete->bundle = *reward;
  complete->backgroundReward = GetEngine().System<SpriteLibrary>().Get("skins/ladder/complete");
  complete->rewardText = Translate("ladderOffer_complete");
  co_yield ShowAndWait<PopupBundle>(complete);
}

// --- the winding path

std::vector<std::string> PopupSnakeLadderOffer::ShownBundles() const {
  std::vector<std::string> ids = PopupBaseOffer::ShownBundles();
  std::erase_if(ids,
                [this](const std::string& id) { return Data().offerSetting->Find(id)->Stock.Value() < 1; });
  if (ids.size() > Places().size()) ids.resize(Places().size());
  return ids;
}

void PopupSnakeLadderOffer::RebuildView() {
  PopupBaseOffer::RebuildView();
  for (std::size_t i = 0; i < List().Count(); ++i) List()[i].SetLocalScale(glm::vec3(1));
  for (std::size_t i = 0; i < arrows_.size(); ++i) arrows_[i]->SetActive(i + 1 < List().Count());
}

// The one behind the last place was hidden: it grows.
CommandDelegate PopupSnakeLadderOffer::MoveTo(std::size_t place) const {
  SceneObject& step = List()[place];
  if (place + 1 == Places().size()) {
    step.SetLocalScale(glm::vec3(0));
    return Commands::Delayed(MoveDelay * static_cast<double>(place), Commands::ScaleTo(step, 1, 0.4));
  }
  const glm::vec2 from = Places()[place + 1], to = Places()[place];
  const Handle<UiRect> rect = UiRect::Of(step);
  rect->SetAnchoredPosition(from);
  const auto move = [rect, from, to](double t) {
    if (rect) rect->SetAnchoredPosition(glm::mix(from, to, static_cast<float>(t)));
  };
  return Commands::Delayed(MoveDelay * static_cast<double>(place),
                           Commands::Duration(move, 0.3, Ease::InOutSin()));
}

Routine PopupSnakeLadderOffer::AfterPurchase() {
  if (!Data().offerSetting->IsActive(*Data().offer)) {
    co_yield ShowCompletion();
    co_return;
  }
  const StockedBundleSetting* first = Data().offerSetting->Find(List()[0].Get<OfferGroup>()->BundleId());
  const bool isSoldOut = first && first->Stock.Value() < 1;
  if (isSoldOut) co_yield Commands::ScaleTo(List()[0], 0, 0.4);
  RebuildView();
  if (!isSoldOut) co_return;
  PlayAudio(SoundEffectType::LadderOfferLockOpen);
  CommandList moves;
  for (std::size_t i = 0; i < List().Count(); ++i) moves.push_back(MoveTo(i));
  co_yield Commands::Parallel(std::move(moves));
}

}  // namespace Quorvel
