#include "meta/economy/spin/PopupDailySpin.h"

#include "analytics/records/GameRecords.h"
#include "commands/TransformTweens.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "framework/config/GameConfiguration.h"
#include "meta/economy/spin/LuckyWheelSetting.h"
#include "player/Bundles.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUE_LuckyWheel.h"

namespace Quorvel {

ENUM(PopupDailySpin::SpinStages, None, ReadyToSpin, Spinning, Stopped, Reward)
COMPONENT(PopupDailySpin, PopupBase,
          FIELDS(wheel_, pointer_, lamps_, bottomText_, spinButton_, wedge_, wedgeRadius_),
          METHODS(OnSpinButtonClicked))

namespace {

LuckyWheelSetting* FindWheel(int wheelId) {
  return Lookups::Progress().LuckyWheels->Find(fmt::format("{}", wheelId));
}

std::optional<Bundle> BundleOf(const LuckyWheel::Reward& reward) {
  const auto bundle = Lookups::Configuration()->GetBundleById(reward.bundleId);
  return bundle ? std::optional(UpdatedGoldCopy(*bundle, 0)) : std::nullopt;
}

}  // namespace

bool PopupDailySpin::CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) {
  skipResponse = PopupSkipResponse::None;
  const auto* data = dynamic_cast<const PopupLuckyWheelData*>(popupData.get());
  const LuckyWheelSetting* wheel = data ? FindWheel(data->wheelId) : nullptr;
  const auto config = wheel ? wheel->CurrentConfig() : nullptr;
  return config && !config->rewards.empty() && std::ranges::all_of(config->rewards, [](const auto& reward) {
           return BundleOf(reward).has_value();
         });
}

void PopupDailySpin::Fill(const PopupLuckyWheelData& data) {
  stage_ = SpinStages::None;
  angle_ = speed_ = 0;
  lastWedge_ = 0;
  setting_ = FindWheel(data.wheelId);
  config_ = setting_ ? setting_->CurrentConfig() : nullptr;
  if (!config_) return;
  draw_ = SpinDraw::Of(config_->rewards, setting_->GetSeed(config_->numericId));
  setting_->RecordRewards(draw_.Record, config_->rewards[static_cast<std::size_t>(draw_.WinIndex)].bundleId,
                          static_cast<float>(draw_.RandomValue));
  CreateSpinWedges();
  spinButton_->Object().SetActive(true);
  bottomText_->Object().SetActive(config_->jackpotReminder);
  const auto jackpot = Lookups::Configuration()->GetBundleById(
      config_->rewards[static_cast<std::size_t>(draw_.JackpotIndex)].bundleId);
  if (jackpot)
    bottomText_->SetText(Extension::FormatWith(Translate("pu_spin_jackpot"),
                                               Extension::AsGoldCoinString(GetGoldValue(*jackpot, 1))));
}

void PopupDailySpin::CreateSpinWedges() {
  for (const auto& wedge : std::exchange(wedges_, {})) {
    if (wedge) wedge->Object().Destroy();
  }
  const float step = 360 / static_cast<float>(config_->rewards.size());
  for (std::size_t i = 0; i < config_->rewards.size(); ++i) {
    auto& item = *wedge_->Instantiate(wheel_.Get()).Get<GoodItem>();
    const float degrees = -step * static_cast<float>(i), radians = glm::radians(degrees + 90);
    UiRect::Of(item.Object())
        ->SetAnchoredPosition(wedgeRadius_ * glm::vec2(std::cos(radians), std::sin(radians)));
    item.Object().SetLocalEulerAngles({0, 0, degrees});
    const Bundle bundle = BundleOf(config_->rewards[i]).value_or(Bundle());
    for (const auto& [good, amount] : bundle.goods) {
      if (amount <= 0) continue;
      item.UpdateContent(good, amount);
      break;
    }
    wedges_.emplace_back(item);
  }
  wheel_->SetLocalEulerAngles(glm::vec3(0));
}

void PopupDailySpin::OnFadedIn() {
  if (!config_) return;
  stage_ = SpinStages::ReadyToSpin;
  lamps_->ShowIdleAnimation();
  FTUE_LuckyWheel::Teach(*spinButton_);
}

void PopupDailySpin::OnSpinButtonClicked() {
  if (stage_ == SpinStages::ReadyToSpin) return StartSpin();
  if (stage_ == SpinStages::Spinning) StopSpin();
}

// --- turning

void PopupDailySpin::Turn(float degrees) {
  angle_ = std::fmod(angle_ - degrees + 3600, 360.0f);
  wheel_->SetLocalEulerAngles({0, 0, angle_});
  const float step = 360 / static_cast<float>(wedges_.size());
  lamps_->Pass(static_cast<float>(draw_.JackpotIndex) * step - angle_);
  const int wedge = static_cast<int>((angle_ + step / 2) / step);
  if (std::exchange(lastWedge_, wedge) == wedge) return;
  PlayRandomAudio(SoundEffectType::SpinWheelHit);
  pointer_->SetLocalEulerAngles({0, 0, 18});
}

void PopupDailySpin::StartSpin() {
  stage_ = SpinStages::Spinning;
  lamps_->ShowSpinAnimation();
  setting_->OnSpinButton(true);
  StartRoutine(SpinUp());
}

Routine PopupDailySpin::SpinUp() {
  double time = 0;
  while (stage_ == SpinStages::Spinning) {
    const double frame = GetEngine().DeltaTime();
    time += frame;
    speed_ = TargetSpeed * static_cast<float>(std::min(1.0, time / SpeedUpDuration));
    Turn(speed_ * static_cast<float>(frame));
    pointer_->SetLocalEulerAngles(pointer_->LocalEulerAngles() * 0.8f);
    if (time > SpeedUpDuration + StopTime) StopSpin();
    co_yield nullptr;
  }
}

void PopupDailySpin::StopSpin() {
  stage_ = SpinStages::Stopped;
  setting_->OnSpinButton(false);
  setting_->ResetReward();  // for the next spin: this one is settled
  spinButton_->Object().SetActive(false);
  StartRoutine(ComeToRest());
}

// It loses its speed evenly, over as many whole turns as end on the wedge that was drawn.
Routine PopupDailySpin::ComeToRest() {
  const float start = angle_;
  const float left = std::fmod(start - draw_.TargetAngle + 720, 360.0f);
  const float wanted = std::max(speed_, TargetSpeed / 2) * static_cast<float>(SlowDownDuration) / 2;
  const float way = left + 360 * std::max(1.0f, std::round((wanted - left) / 360));
  float done = 0;
  const auto turn = [this, way, &done](double t) {
    const float now = way * static_cast<float>(1 - (1 - t) * (1 - t));
    Turn(now - std::exchange(done, now));
    pointer_->SetLocalEulerAngles(pointer_->LocalEulerAngles() * 0.8f);
  };
  co_yield Commands::Duration(turn, SlowDownDuration);
  angle_ = draw_.TargetAngle;
  wheel_->SetLocalEulerAngles({0, 0, angle_});
  co_yield Pay();
}

Routine PopupDailySpin::Pay() {
  stage_ = SpinStages::Reward;
  const LuckyWheel::Reward& reward = config_->rewards[static_cast<std::size_t>(draw_.WinIndex)];
  const bool isJackpot = reward.wedgeType == LuckyWheel::WedgeType::White;
  Bundle bundle = BundleOf(reward).value_or(Bundle());
  auto record = std::make_shared<AnalyticsItemReceivedData>();
  record->Action = kl::analytics::event::Action::Bonus;
  record->SetReason("LuckyWheelSpin");
  record->SetReasonGroup("LuckyWheel");
  Lookups::Wallet().UpdateVirtualGoods(record, bundle, {}, SpinDebit(config_->numericId, 1));
  isJackpot ? lamps_->ShowJackpotAnimation() : lamps_->ShowRewardAnimation();
  co_yield Commands::PlayScaleHighlight(wedges_[static_cast<std::size_t>(draw_.WinIndex)]->Object(), 0.6f);
  co_yield Manager()->ShowBundlePopupsAndWaitForClose(
      bundle, {.headerText = Translate(isJackpot ? config_->locaWinJackpot : config_->locaWinRegular)});
  PopupBase::OnCloseButtonClicked();
}

}  // namespace Quorvel
