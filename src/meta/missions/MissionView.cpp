#include "meta/missions/MissionView.h"

#include "commands/RectTweens.h"
#include "core/extension/Extensions.h"
#include "core/types/Sounds.h"
#include "meta/missions/MissionRules.h"

namespace Quorvel {

COMPONENT(MissionView, Component,
          FIELDS(icon_, fillBar_, allIcons_, missionText_, counter_, changeWord_, changeCost_,
                 completedFrame_, simpleCard_, goldCard_, bonusReward_, meter_, changeButton_,
                 missionAnimator_))

void MissionView::Show(const MissionCard& card) {
  Object().SetActive(true);
  Object().SetLocalScale(glm::vec3(1));
  icon_->SetSprite(allIcons_[std::min(static_cast<std::size_t>(card.Type), allIcons_.size() - 1)]);
  missionText_->SetText(card.Target > 0 ? MissionRules::MessageFor(card.Type) : "");
  const bool isDone = card.Target > 0 && card.From >= card.Target;
  completedFrame_->SetActive(isDone);
  simpleCard_->SetActive(!card.IsGolden);
  goldCard_->SetActive(card.IsGolden);
  bonusReward_->SetActive(card.IsGolden && !isDone);
  meter_->SetActive(card.Target > 0);
  SetMeter(static_cast<float>(card.From), card.Target);
  changeButton_->Object().SetActive(!isDone);
  UpdateChangePrice();
}

void MissionView::SetMeter(float value, int target) {
  counter_->SetText(fmt::format("{} / {}", Extension::AsGoldString(static_cast<int>(value)),
                                Extension::AsGoldString(target)));
  fillBar_->SetFillAmount(target > 0 ? value / static_cast<float>(target) : 0);
}

void MissionView::UpdateChangePrice() {
  changeCost_->SetText(Extension::AsGoldCoinString(MissionBoard::ChangePrice()));
  changeButton_->SetInteractable(MissionBoard::CanChange());
  changeWord_->SetStyle(MissionBoard::CanChange() ? "button blue" : "button grey");
}

Routine MissionView::ShowReveal(MissionCard card, int index) {
  co_yield Commands::WaitForSecondsSafe(index * 22.0 / 60);
  PlayAudio(SoundEffectType::MissionDistribute, {.Index = index});
  Show(card);
  missionAnimator_->SetTrigger("Reveal");
  co_yield Commands::WaitForSeconds(0.2);
  PlayAudio(SoundEffectType::MissionFlipCard);
  co_yield Commands::WaitForSeconds(0.4);
}

Routine MissionView::ShowProgress(MissionCard card) {
  if (card.From == card.To) co_return;
  PlayAudio(SoundEffectType::MissionSingleProgressBar);
  const auto from = static_cast<float>(card.From), to = static_cast<float>(card.To);
  co_yield Commands::Duration(
      [=, this](double t) { SetMeter(from + (to - from) * static_cast<float>(t), card.Target); },
      card.IsCompletedNow ? 40.0 / 60 : 20.0 / 60, Ease::InSin());
}

Routine MissionView::ShowComplete(bool isGolden) {
  PlayAudio(SoundEffectType::MissionHighlight);
  changeButton_->Object().SetActive(false);
  completedFrame_->SetActive(true);
  missionAnimator_->SetTrigger("Complete");
  co_yield Commands::WaitForSeconds(isGolden ? 1.4 : 0.9);
}

CommandDelegate MissionView::Leave() {
  return Commands::ScaleTo(Object(), 0.0f, 40.0 / 60, Ease::InBack(0.2));
}

}  // namespace Quorvel
