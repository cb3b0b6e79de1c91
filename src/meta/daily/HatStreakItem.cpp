#include "meta/daily/HatStreakItem.h"

#include "commands/TransformTweens.h"
#include "core/types/Bundle.h"
#include "core/types/Sounds.h"

namespace Quorvel {

COMPONENT(HatStreakItem, Component,
          FIELDS(dayText_, panel_, icon_, completedSign_, key_, activePanel_, completedPanel_,
                 goodAssetProvider_))

namespace {

// Whatever is worth more than gold shows in its place.
GoodTypes ShownGood(const Bundle* reward) {
  if (reward) {
    for (const auto& [good, amount] : reward->goods) {
      if (good != GoodTypes::Gold && good != GoodTypes::LoginStreakKey && amount > 0) return good;
    }
  }
  return GoodTypes::Gold;
}

}  // namespace

void HatStreakItem::SetContent(int day, const Bundle* reward, bool isCompleted, bool hasKey) {
  dayText_->SetText(fmt::format("{}", day));
  icon_->SetSprite(goodAssetProvider_->GetOfferSprite(ShownGood(reward)));
  key_->SetActive(hasKey && !isCompleted);
  key_->SetLocalScale(glm::vec3(1));
  completedSign_->SetActive(isCompleted);
  completedSign_->SetLocalScale(glm::vec3(1));
  ShowPanel(isCompleted);
}

void HatStreakItem::ShowPanel(bool isCompleted) {
  panel_->SetTint(isCompleted ? completedPanel_ : activePanel_);
  icon_->SetTint(Color().WithAlpha(isCompleted ? 0.3f : 1));  // behind its tick
}

Routine HatStreakItem::RunComplete(double delay) {
  co_yield Commands::WaitForSeconds(delay);
  completedSign_->SetActive(true);
  PlayAudio(SoundEffectType::DailyComeBackGreenTick);
  co_yield Commands::Parallel(Commands::SwitchState(*completedSign_), Commands::SwitchState(*key_, true),
                              Commands::DelayedAction(0.2, WhileAlive(*this, [this] { ShowPanel(true); })));
}

}  // namespace Quorvel
