#include "ui/map/PiggyBankContainer.h"

#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "commands/ValueTweens.h"
#include "core/extension/DateTimeExtension.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "engine/ui/UiRect.h"
#include "framework/DataFramework.h"
#include "meta/inbox/InboxHelper.h"
#include "player/device/ScreenObserver.h"
#include "presentation/popups/PopupManager.h"
#include "ui/map/ShopMenuButton.h"

namespace Quorvel {

COMPONENT(PiggyVisualProgress, BaseVisualProgress, FIELDS(goldText_, coins_, coinHit_, piggyAnimator_))
COMPONENT(PiggyBankContainer, FreezableContainer,
          FIELDS(containerButton_, (shopMenuButton_, MayBeUnbound), visualProgress_, speechBubble_,
                 speechText_, speechPanel_))

void PiggyVisualProgress::SetGoldText(int amount) {
  const auto piggy = IOnMap<PiggyBankOnMap>::Ask();
  goldText_->SetText(Extension::AsGoldCoinString(amount));
  goldText_->SetStyle(amount > 0 && piggy && amount == piggy->FullGold ? "gold" : "counter");
}

void PiggyVisualProgress::Refresh(int amount) {
  if (const auto piggy = IOnMap<PiggyBankOnMap>::Ask()) SetGoldText(Before(piggy->Gold, amount));
}

void PiggyVisualProgress::UpdateWith(int amount) { StartRoutine(Collect(amount)); }

Routine PiggyVisualProgress::Collect(int amount) {
  const auto piggy = IOnMap<PiggyBankOnMap>::Ask();
  if (!piggy) co_return;
  piggyAnimator_->SetBool("Collect", true);
  coinHit_->Play();
  PlayAudio(SoundEffectType::TopBarGoldCounter, {.LoopDuration = static_cast<float>(CountingTime)});
  co_yield Commands::Count(Before(piggy->Gold, amount), piggy->Gold, CountingTime,
                           [this](int gold) { SetGoldText(gold); });
  coins_->Object().SetActive(false);
  piggyAnimator_->SetBool("Collect", false);
}

void PiggyBankContainer::OnWake() {
  ListenTo(*containerButton_);
  if (DataFramework::IsNull()) return;
  ScreenObserver& screens = DataFramework::Instance()->ScreenObserver();
  readyForMessages_ = screens.IsMenuScreen() || screens.IsGameScreen();
  sceneChanged_ =
      screens.ActiveSceneChanged.Subscribe([this](const std::string& before, const std::string& now) {
        if (before != "Title" || now != "Menu") return;
        readyForMessages_ = true;
        if (ShouldBeActive()) UpdateContent();
      });
}

Routine PiggyBankContainer::Run(std::shared_ptr<const LevelEndgame> result, TapGate&) {
  const bool isShownAlready = result->State == LevelEndgame::EndgameState::Won && ShouldBeActive();
  if (!isShownAlready) co_yield Commands::Do([this] { UpdateContent(); });
}

void PiggyBankContainer::UpdateContent() {
  if (DataFramework::IsQuitting() || isUpdating_) return;
  isUpdating_ = true;
  const bool isShown = ShouldBeActive();
  if (shopMenuButton_) shopMenuButton_->ToggleShort(isShown);
  if (Object().ActiveSelf() != isShown) Object().SetActive(isShown);
  FeatureContainer::UpdateContent();
  isUpdating_ = false;
}

void PiggyBankContainer::Fill(const PiggyBankOnMap& piggy) {
  visualProgress_->SetGoldText(piggy.Gold);
  // Behind a level nobody would hear it.
  if (!readyForMessages_ || showingMessages_ > 0 || !Object().IsActive()) return;
  // Nor below all that greets him.
  mustWait_ = !DataFramework::Instance()->InboxHelper().CanShowPopups();
  if (mustWait_) return;
  const TimeSpan left = piggy.End - UtcNow();
  const bool isFull = piggy.Gold == piggy.FullGold, isLastDay = left < std::chrono::days(1);
  if (isFull && !hasSaidFull_) ShowMessage(Translate(FullLocTag), 3);
  if (isLastDay && !hasSaidOnlyLeft_) {
    const std::string time = Extension::AsRemainingTimeString(left, {.IncludeSeconds = true});
    ShowMessage(Extension::FormatWith(Translate(OnlyLeftLocTag), time), 5);
  }
  hasSaidFull_ = isFull;
  hasSaidOnlyLeft_ = isLastDay;
}

void PiggyBankContainer::OnFrame() {
  FeatureContainer::OnFrame();
  if (mustWait_ && DataFramework::Instance()->InboxHelper().CanShowPopups()) {
    mustWait_ = false;
    UpdateContent();
  }
  const bool isCovered = PopupManager::Instance().GetCurrentPopup();
  if (queue_ && !isCovered && queue_->Update(GetEngine().DeltaTime())) queue_.reset();
}

void PiggyBankContainer::OnDisabled() {
  if (DataFramework::IsQuitting()) return;
  UpdateContent();
  if (const auto queue = std::move(queue_)) queue->RunToEnd();
}

void PiggyBankContainer::ShowMessage(const std::string& text, double time) {
  constexpr double pause = 1;
  ++showingMessages_;
  if (!queue_) queue_ = std::make_unique<CommandQueue>();
  SceneObject& bubble = *speechBubble_;
  queue_->Enqueue(Commands::Do([=, this] {
                    WriteSpeech(text);
                    speechBubble_->SetLocalScale(glm::vec3(0));
                    speechBubble_->SetActive(true);
                  }),
                  Commands::ScaleTo(bubble, 1, 0.4, Ease::OutBounce()), Commands::WaitForSeconds(time),
                  Commands::ScaleTo(bubble, 0, 0.2, Ease::OutSin()), Commands::WaitForSeconds(pause),
                  Commands::Do([this] {
                    speechBubble_->SetActive(false);
                    --showingMessages_;
                  }));
}

void PiggyBankContainer::WriteSpeech(const std::string& text) {
  constexpr float widest = 260, margins = 54, rounding = 0.05f;
  speechText_->SetText(text);
  const float width = speechText_->PreferredSize(widest).x + rounding;  // of its longest line
  UiRect::Of(speechText_->Object())->SetSize(0, width);
  speechPanel_->SetSize(0, width + margins);
}

}  // namespace Quorvel
