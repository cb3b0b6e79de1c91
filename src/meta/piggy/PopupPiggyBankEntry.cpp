#include "meta/piggy/PopupPiggyBankEntry.h"

#include "commands/Commands.h"
#include "commands/TransformTweens.h"
#include "core/extension/Extensions.h"
#include "core/types/Sounds.h"
#include "meta/piggy/PiggyBankSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

COMPONENT(PopupPiggyBankEntry, PopupBase,
          FIELDS(piggyAnimator_, infoText_, goldCounter_, fillButton_, goldText_), METHODS(FeedPiggy))

namespace {

constexpr double untilButton = 1.6666666, untilCounter = 0.75, countingSeconds = 1.1666666,
                 untilClosing = 2.6666667;

}  // namespace

void PopupPiggyBankEntry::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  isClosing_ = true;  // until its button is there
  for (SceneObject* later : {infoText_.Get(), goldCounter_.Get(), &fillButton_->Object()})
    later->SetLocalScale(glm::vec3(0));
  piggyAnimator_->WriteDefaultValues();
  StartRoutine(Appear());
}

Routine PopupPiggyBankEntry::Appear() {
  co_yield Commands::WaitForSeconds(untilButton);
  co_yield Commands::SwitchState(fillButton_->Object());
  isClosing_ = false;
}

void PopupPiggyBankEntry::FeedPiggy() {
  if (!MayClose() || std::exchange(isClosing_, true)) return;
  StartRoutine(Fill(Lookups::Progress().PiggyBank->CurrentAmountOfGold.Value()));
}

Routine PopupPiggyBankEntry::Fill(int gold) {
  const Busy closes(WhileAlive(*this, [this] { PopupBase::OnCloseButtonClicked(); }));
  piggyAnimator_->SetTrigger(FillUpTrigger);
  PlayAudio(SoundEffectType::PiggyCoinsMedium);
  const auto show = [this](int amount) { goldText_->SetText(Extension::AsGoldCoinString(amount)); };
  show(0);
  co_yield Commands::Parallel(Commands::SwitchState(fillButton_->Object(), true),
                              Commands::SwitchState(*infoText_), Commands::WaitForSeconds(untilCounter));
  PlayAudio(SoundEffectType::TopBarGoldCounter, {.LoopDuration = static_cast<float>(countingSeconds)});
  co_yield Commands::Parallel(Commands::SwitchState(*goldCounter_),
                              Commands::Count(0, gold, countingSeconds, show, Ease::InOutSin()));
  co_yield Commands::WaitForSeconds(untilClosing);
}

}  // namespace Quorvel
