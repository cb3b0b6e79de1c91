#include "meta/collectables/PopupRecycleCollectables.h"

#include "commands/RectTweens.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/collectables/ThemeTab.h"
#include "meta/rewards/ShortRewardTransition.h"
#include "presentation/goods/GoodAssetProvider.h"
#include "ui/topbar/TopBar.h"

namespace Quorvel {

COMPONENT(PopupRecycleCollectables, PopupBase,
          FIELDS(recycleByStarsCounter_, pictures_, recycleTotalStarsCounter_, recycleCounter_,
                 recycleFillBar_, recycleRewardRoot_, recycleReward_, recycleButton_, goodAssetProvider_),
          METHODS(OnRecycle))

void PopupRecycleCollectables::Fill(const RecycleData& data) {
  Restore();
  onRecycle_ = data.OnRecycle;
  startedRecycle_ = false;
  recycleButton_->SetInteractable(true);
  SetRecycleCounters();
}

void PopupRecycleCollectables::OnFrame() {
  if (!show_.Update(GetEngine().DeltaTime(), "PopupRecycleCollectables")) PopupBase::OnCloseButtonClicked();
}

void PopupRecycleCollectables::SetRecycleCounters() {
  const auto spares = Album::GetDuplicateCardsCountByRarity();
  for (std::size_t i = 0; i < recycleByStarsCounter_.size(); ++i) {
    const int* count = spares.Find(static_cast<CollectablesModel::Rarity>(i));
    ShowSpares(i, count ? *count : 0, false);
  }
  shownTotal_ = static_cast<float>(Album::StarsOf(spares));
  recycleTotalStarsCounter_->SetText(fmt::format("{}", static_cast<int>(shownTotal_)));
  const Collectables* album = Album::Configured();
  ShowMeter(static_cast<float>(Album::Saved().CurrentStarsAmount.Value()),
            album ? album->recycleTargetStars : 0);
}

void PopupRecycleCollectables::ShowSpares(std::size_t rarity, int count, bool isForced) {
  recycleByStarsCounter_[rarity]->SetAmount(count, isForced);
  pictures_[rarity]->SetAlpha(count > 0 ? 1 : 0.3f);
}

void PopupRecycleCollectables::ShowMeter(float stars, int target) {
  ThemeCounter::SetCounter(*recycleCounter_, stars, target, recycleFillBar_.Get());
}

void PopupRecycleCollectables::OnRecycle() {
  if (!MayClose() || std::exchange(startedRecycle_, true)) return;
  recycleButton_->SetInteractable(false);
  if (onRecycle_) onRecycle_();
  PlayAudio(SoundEffectType::CollectablesRecycleButtonClick);
  show_.Play([this, recycling = AlbumPayouts::Recycle()] { return Play(recycling); });
}

// What the meter takes leaves the sum of the spare ones.
CommandDelegate PopupRecycleCollectables::FillMeter(float from, float to, AlbumPayouts::Recycling recycling,
                                                    double duration, CommandEase ease) {
  const auto shown = std::make_shared<float>(from);
  return Commands::Duration(
      [=, this](double t) {
        const float stars = from + (to - from) * static_cast<float>(t);
        shownTotal_ -= stars - std::exchange(*shown, stars);
        recycleTotalStarsCounter_->SetText(fmt::format("{}", std::lround(std::max(shownTotal_, 0.0f))));
        ShowMeter(stars, recycling.Target);
      },
      duration, std::move(ease));
}

CommandDelegate PopupRecycleCollectables::CountDownSpares(
    const OrderedMap<CollectablesModel::Rarity, int>& spares) {
  CommandList counts;
  for (const auto& [rarity, count] : spares) {
    const auto show = [this, place = static_cast<std::size_t>(rarity)](int left) {
      ShowSpares(place, left, true);
    };
    counts.push_back(Commands::Count(count, 0, 0.2, show));
  }
  return Commands::Parallel(std::move(counts));
}

Routine PopupRecycleCollectables::Play(AlbumPayouts::Recycling recycling) {
  Busy playing = HoldOpen();
  co_yield CountDownSpares(recycling.Spares);
  auto current = static_cast<float>(recycling.Before);
  const auto target = static_cast<float>(recycling.Target);
  Busy shownBar = recycling.FreePlays > 0 ? TopBar::ShowPlayerBar(Object()) : Busy();
  for (int i = 0; i < recycling.FreePlays; ++i) {
    PlayAudio(SoundEffectType::CollectablesRecycleLoop, {.LoopDuration = 1});
    co_yield FillMeter(current, target, recycling, 1, Ease::InCubic());
    co_yield FlyFreePlay();
    current = 0;
    ShowMeter(0, recycling.Target);
  }
  shownBar.End();
  const auto left = static_cast<float>(recycling.After);
  if (const float duration = target > 0 ? left / target : 0; duration > 0 && left != current) {
    PlayAudio(SoundEffectType::CollectablesRecycleLoop, {.LoopDuration = duration});
    co_yield FillMeter(current, left, recycling, duration, Ease::InOutCubic());
  }
  SetRecycleCounters();
  co_yield Commands::WaitForSeconds(1);
  playing.End();
  PopupBase::OnCloseButtonClicked();
}

Routine PopupRecycleCollectables::FlyFreePlay() {
  auto& reward = *recycleReward_->Instantiate(&recycleRewardRoot_->Object()).Get<ShortRewardTransition>();
  const Handle<SceneObject> flying(reward.Object());
  reward.SetRewardSprite(goodAssetProvider_->GetGoodSprite(GoodTypes::FreePlay));
  if (TopBar* bar = TopBar::Instance()) {
    co_yield bar->MoveRewardAndDestroy(reward.TransitionAnimator(), {});
  } else {
    co_yield Commands::WaitForSeconds(0.4);
  }
  if (flying) flying->Destroy();
}

}  // namespace Quorvel
