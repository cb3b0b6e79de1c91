#include "ui/topbar/GoldBar.h"

#include "commands/CommandBehaviour.h"
#include "commands/ObjectRefs.h"
#include "commands/TransformTweens.h"
#include "core/extension/Extensions.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "ui/topbar/TopBar.h"

namespace Quorvel {

COMPONENT(GoldBar, Component, FIELDS(goldTextField_, addedGoldTextField_, addedGoldParticleSystem_),
          METHODS(ActivateAddedText, IncreaseStep))

void GoldBar::OnWake() { addedGoldTextField_->SetAlpha(0); }

void GoldBar::OnStart() {
  goldChanged_ = Lookups::Wallet()[GoodTypes::Gold].Changed.Subscribe([this](auto&) { HardSetCurrency(); });
  holdChanged_ = Lookups::Wallet().OnHoldGoodsChanged.Subscribe([this] { HardSetCurrency(); });
  HardSetCurrency();
}

void GoldBar::OnEnabled() {
  if (!TopBar::IsNotMoving()) return;
  ResetAddedText(0);
  HardSetCurrency();
}

void GoldBar::HardSetCurrency() {
  // Asked anew each time, as not all who release held gold tell it.
  const int currency =
      Lookups::Wallet().CountOf(GoodTypes::Gold) - Lookups::Wallet().GetGoodOnHold(GoodTypes::Gold);
  textCurrency_ = std::max(currency, 0);  // gold can be spent before it flies in
  goldTextField_->SetText(Extension::AsGoldCoinString(textCurrency_));
}

void GoldBar::ResetAddedText(int amount) {
  addedText_.Stop();
  addedAmount_ = amount;
  SceneObject& text = addedGoldTextField_->Object();
  text.SetLocalPosition(goldTextField_->Object().LocalPosition());
  text.SetLocalScale(glm::vec3(1));
  addedGoldTextField_->SetAlpha(0);
}

void GoldBar::ActivateAddedText(int amount) {
  ResetAddedText(amount);
  addedGoldTextField_->SetText(fmt::format("+ {}", amount));
  SceneObject& text = addedGoldTextField_->Object();
  const glm::vec3 rest = goldTextField_->Object().LocalPosition();
  const auto moveTo = [&](float y, double seconds, CommandEase ease) {
    return Commands::MoveTo(text, rest + glm::vec3(0, y, 0), seconds, std::move(ease), true);
  };
  const Ref<float> alpha = ToAlphaRef(ToColorRef(Handle<UiGraphic>(addedGoldTextField_)));
  addedText_ = Commands::RunOn(
      Commands::Sequence(
          Commands::WaitForSeconds(0.2), Commands::Do([this] { addedGoldTextField_->SetAlpha(1); }),
          Commands::Parallel(
              Commands::Do([this] { addedGoldParticleSystem_->Emit(35); }),
              Commands::Sequence(moveTo(5, 0.4, Ease::OutSin()), moveTo(-15, 0.4, Ease::InSin()),
                                 moveTo(-150, 1, Ease::Linear())),
              Commands::Sequence(Commands::ScaleTo(text, 1.4f, 0.4, Ease::InSin()),
                                 Commands::ScaleTo(text, 1.2f, 1, Ease::InSin())),
              Commands::Delayed(0.4, Commands::ChangeTo(alpha, 0, 1, Ease::InSin())),
              Commands::DelayedAction(0.1333333, [this] { addedAmount_ = 0; }))),
      *this);
}

void GoldBar::IncreaseStep(int stepSize) {
  textCurrency_ += stepSize;
  goldTextField_->SetText(fmt::format("{}", textCurrency_));
}

}  // namespace Quorvel
