#include "meta/rewards/GiftEffectBasic.h"

#include "commands/CommandBehaviour.h"
#include "core/Assert.h"

namespace Quorvel {

COMPONENT(GiftEffectBasic, Component, FIELDS(giftTemplate_, goodAssetProvider_, animProvider_))

GiftEffect* GiftEffectBasic::CreateGiftEffect(const GoodKind& good, int amount, SceneObject* parent,
                                              bool active) {
  Assert::IsTrue(amount > 0, "a gift holds something");
  SceneObject& object = giftTemplate_->Instantiate(parent, !active);
  auto* gift = object.Get<GiftEffect>();
  if (!gift) return nullptr;
  const auto [picture, reflection] = goodAssetProvider_->GetSeparatedGoodSprites(good);
  gift->SetSprites(picture, reflection);
  gift->SetOffsets(goodAssetProvider_->GetGoodOffset(good), goodAssetProvider_->GetReflectionOffset(good));
  gift->SetCastShadow(goodAssetProvider_->GetCastShadowSprite(good));
  gift->SetAmountAndType(good, amount);
  giftItems_.emplace_back(gift);
  return gift;
}

GiftEffect* GiftEffectBasic::GetGiftItem(const GoodKind& gift) const {
  const auto found = std::ranges::find_if(
      giftItems_, [&](const Handle<GiftEffect>& item) { return item && item->GetGoodType() == gift; });
  return found == giftItems_.end() ? nullptr : found->Get();
}

bool GiftEffectBasic::HaveLanded() const {
  return std::ranges::all_of(giftItems_, [](const auto& item) { return !item || item->HasFinished(); });
}
bool GiftEffectBasic::HasFinished() const { return finishedAnimFlow_ && HaveLanded(); }

// --- coming

CommandDelegate GiftEffectBasic::PlayShow(const View::GiftEffectAnimValues& timings, const GoodList& gifts,
                                          const PositionProvider& places, const GiftShowOptions& options) {
  GoodList shown;
  std::ranges::copy_if(gifts, std::back_inserter(shown), [](const auto& gift) { return gift.second > 0; });
  std::ranges::stable_sort(shown, {}, [&](const auto& gift) {
    const auto custom = options.customSort.find(gift.first);
    if (custom != options.customSort.end()) return custom->second;
    return gift.first == GoodKind(GoodTypes::Gold) ? 0 : std::numeric_limits<int>::max();
  });
  const PositionProvider::Positions layout = places.PositionsFor(static_cast<int>(shown.size()));

  const Handle<GiftEffectBasic> self(this);
  CommandList steps;
  for (int i = 0; std::cmp_less(i, shown.size()); ++i) {
    const auto& [kind, amount] = shown[static_cast<std::size_t>(i)];
    const auto land = [self, i, timings, kind = kind, amount = amount,
                       place = layout.Item(i) + options.offset, scale = layout.Scale()]() -> CommandDelegate {
      GiftEffect* gift = self ? self->CreateGiftEffect(kind, amount, &self->Object()) : nullptr;
      return gift ? gift->PlayShow(timings, place, scale, i) : Commands::None();
    };
    CommandDelegate jump = options.beginGiftJump ? options.beginGiftJump() : CommandDelegate();
    steps.push_back(Commands::Sequence(Commands::WaitForSecondsSafe(timings.DelayBetweenGiftsShow() * i),
                                       jump ? std::move(jump) : Commands::None(), Commands::Defer(land)));
  }
  constexpr int longestLanding = 600;  // frames
  return Commands::Sequence(
      Commands::Do(WhileAlive(*this, [this] { finishedAnimFlow_ = false; })),
      Commands::Parallel(std::move(steps)),
      Commands::WaitWhile([self] { return self && !self->HaveLanded(); }, longestLanding));
}

// --- leaving

CommandDelegate GiftEffectBasic::PlayCollect(GiftEffect& gift, OnGiftImpact onImpactAction,
                                             Handle<SceneObject> customTarget, bool areGoodsHeld) {
  gift.DisableIndicator();
  return gift.PlayCollect(*animProvider_, std::move(onImpactAction), customTarget, areGoodsHeld);
}

CommandDelegate GiftEffectBasic::PlayCollect(const View::GiftEffectAnimValues& timings,
                                             GiftCollectOptions options) {
  const Handle<GiftEffectBasic> self(this);
  CommandList steps;
  bool isAfterGold = false;
  for (int i = 0; std::cmp_less(i, giftItems_.size()); ++i) {
    const Handle<GiftEffect> gift = giftItems_[static_cast<std::size_t>(i)];
    if (!gift) continue;
    const double delay = timings.DelayBetweenGiftsCollect() * i;
    const Handle<SceneObject> home = gift->Object().Parent();
    steps.push_back(Commands::Sequence(
        Commands::WaitForSecondsSafe(delay > 0 && isAfterGold ? delay + timings.CollectAfterGoldDelay()
                                                              : delay),
        Commands::Defer([=]() -> CommandDelegate {
          if (!self || !gift) return Commands::None();
          if (options.transitionTo) gift->Object().SetParent(options.transitionTo.Get());
          const Handle<SceneObject> target =
              options.customTarget ? options.customTarget(gift->GetGoodType()) : nullptr;
          return self->PlayCollect(*gift, options.onImpactAction, target, options.areGoodsHeld);
        }),
        Commands::Do([=] {
          if (options.transitionTo && gift) gift->Object().SetParent(home.Get());
        })));
    isAfterGold = isAfterGold || gift->IsGold();
  }
  return Commands::Sequence(Commands::Parallel(std::move(steps)),
                            Commands::Do(WhileAlive(*this, [this] { finishedAnimFlow_ = true; })));
}

CommandDelegate GiftEffectBasic::Play(const View::GiftEffectAnimValues& timings, const GoodList& gifts,
                                      const PositionProvider& places, CommandFactory beginGiftJump,
                                      Handle<SceneObject> rewardTransitionTo) {
  return Commands::Sequence(PlayShow(timings, gifts, places, {.beginGiftJump = std::move(beginGiftJump)}),
                            Commands::WaitForSecondsSafe(timings.DelayForCollecting()),
                            Commands::Defer([=, self = Handle<GiftEffectBasic>(this)] {
                              return self ? self->PlayCollect(timings, {.transitionTo = rewardTransitionTo})
                                          : Commands::None();
                            }));
}

}  // namespace Quorvel
