#include "meta/wheel/PopupDailySpin.h"

#include "commands/extension/SceneObjectExtension.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "meta/boardgame/PopupBoardGameInfo.h"
#include "meta/wheel/LuckyWheelAddressable.h"
#include "meta/wheel/LuckyWheels.h"
#include "meta/wheel/LuckyWheelSetting.h"
#include "meta/wheel/SpinWheelLampsControl.h"
#include "meta/wheel/SpinWheelPointer.h"
#include "meta/wheel/SpinWheelRewardCollection.h"
#include "meta/wheel/SpinWheelWedgeBG.h"
#include "player/Bundles.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/popups/InThisShow.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUE_LuckyWheel.h"

namespace Quorvel {

ENUM(PopupDailySpin::SpinStages, None, ReadyToSpin, Spinning, Stopped, Reward)
COMPONENT(PopupDailySpin, PopupBase,
          FIELDS(rewardHolder_, wheelTransform_, mascotHolder_, stoppers_, lampController_, pointer_,
                 spinWheelWedgeFake_, spinWheelRewardCollection_, spinButtonActive_, spinHelpButton_,
                 bottomText_, celebration_, header_, background_, wheelBack_, frame_, frameCentre_,
                 pointerImage_, explosionGlow_, wheelBackGlow_, wheelGlow_, rewardsTemplate_, firstSlotPos_,
                 useGiftBox_, stopSpinCurve_, stopPointerCurve_),
          METHODS(OnCloseButtonClicked, StartSpin, StopSpin, OnClickHelpButton, PlayJackpot))

namespace {

LuckyWheelSetting* FindWheel(const PopupData& popupData) {
  const auto* data = dynamic_cast<const PopupLuckyWheelData*>(popupData.get());
  return data ? Lookups::Progress().LuckyWheels->Find(data->wheelId) : nullptr;
}

std::optional<Bundle> BundleOf(const LuckyWheel::Reward& reward) {
  const auto bundle = Lookups::Configuration()->GetBundleById(reward.bundleId);
  return bundle ? std::optional(UpdatedGoldCopy(*bundle, 0)) : std::nullopt;
}

}  // namespace

// Only a wheel that runs, and whose every wedge can be paid.
bool PopupDailySpin::CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) {
  skipResponse = PopupSkipResponse::None;
  const LuckyWheelSetting* wheel = FindWheel(popupData);
  const auto config = wheel ? wheel->CurrentConfig() : nullptr;
  return config && config->HasValidBundles(0);
}

void PopupDailySpin::PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) {
  const LuckyWheelSetting* wheel = FindWheel(popupData);
  const auto config = wheel ? wheel->CurrentConfig() : nullptr;
  const auto skin = config ? LuckyWheelAddressable::Get(*config) : nullptr;
  if (!skin) return PopupBase::PrewarmAssets(popupData, std::move(onComplete));
  Lookups::Assets().PreWarmAssets(AddressableRefs{skin},
                                  [onComplete = std::move(onComplete)](bool) { onComplete(); });
}

void PopupDailySpin::ReleaseAssets() {
  if (mascot_) mascot_->Object().Destroy();
  if (luckyAddr_) Lookups::Assets().ReleaseAtlasAssets({luckyAddr_->WheelPath(), luckyAddr_->MascotPath()});
}

// --- filling

void PopupDailySpin::Fill(const PopupLuckyWheelData& data) {
  spinStage_ = SpinStages::None;
  isSpinning_ = false;
  wheelSpeed_ = 0;
  luckyWheelSettings_ = Lookups::Progress().LuckyWheels->Find(data.wheelId);
  luckyWheelConfig_ = luckyWheelSettings_ ? luckyWheelSettings_->CurrentConfig() : nullptr;
  if (!luckyWheelConfig_) return PopupBase::OnCloseButtonClicked();  // it has gone while the pictures came
  luckyAddr_ = LuckyWheelAddressable::Get(*luckyWheelConfig_);
  LoadSkin();
  draw_ =
      SpinDraw::Of(luckyWheelConfig_->rewards, luckyWheelSettings_->GetSeed(luckyWheelConfig_->numericId));
  luckyWheelSettings_->RecordRewards(draw_.Record, WinReward().bundleId,
                                     static_cast<float>(draw_.RandomValue));
  prize_ = BundleOf(WinReward()).value_or(Bundle());
  CreateSpinWedges();
  SetBottomtext();
  SetWheelAngle(0);
  lastWedgeIndex_ = 0;
  spinWheelWedgeFake_->Object().SetActive(false);
  spinWheelRewardCollection_->Object().SetActive(false);
  celebration_->WriteDefaultValues();
  ShowControls(true);
}

const LuckyWheel::Reward& PopupDailySpin::WinReward() const {
  return luckyWheelConfig_->rewards[static_cast<std::size_t>(draw_.WinIndex)];
}

void PopupDailySpin::ShowControls(bool areShown) {
  spinButtonActive_->Object().SetActive(areShown);
  spinHelpButton_->Object().SetActive(areShown && luckyAddr_ && !luckyWheelConfig_->infoPages.empty());
}

void PopupDailySpin::LoadSkin() {
  if (!luckyAddr_) return;
  using enum LuckyWheelAddressable::Picture;
  const std::pair<LuckyWheelAddressable::Picture, Handle<UiImage>> images[] = {
      {Background, background_},       {Header, header_},          {Frame, frame_},
      {Center, frameCentre_},          {WheelBack, wheelBack_},    {Pointer, pointerImage_},
      {ExplosionGlow, explosionGlow_}, {BackGlow, wheelBackGlow_}, {WheelGlow, wheelGlow_}};
  for (const auto& [picture, image] : images)
    Lookups::Assets().LoadOnImage(luckyAddr_->KeyOf(picture), image);
  for (const auto& peg : stoppers_) Lookups::Assets().LoadOnImage(luckyAddr_->KeyOf(Stoppers), peg);
  lampController_->LoadSkin(luckyAddr_->KeyOf(LampOn), luckyAddr_->KeyOf(LampOff));
  LoadMascot();
}

void PopupDailySpin::LoadMascot() {
  if (mascot_) mascot_->Object().Destroy();
  if (!Lookups::Assets().HasKey(luckyAddr_->MascotPath())) return;
  const auto show = InThisShow(*this, [this](const TemplateRef& figure) {
    mascot_ = figure->Instantiate(mascotHolder_.Get()).Get<Animator>();
  });
  Lookups::Assets().LoadAddressableAsset<TemplateRef>(luckyAddr_->MascotPath(), show);
}

void PopupDailySpin::MoveMascot(const std::string& trigger) {
  if (!mascot_) return;
  mascot_->Object().SetActive(true);
  mascot_->SetTrigger(trigger);
}

// The skin paints as many grounds as it likes; they take turns.
void PopupDailySpin::CreateSpinWedges() {
  Extension::DestroyAll(wedges_);
  int groundCount = 0;
  while (luckyAddr_ && Lookups::Assets().HasAtlasLabelForKey(luckyAddr_->Wedge(groundCount + 1)))
    ++groundCount;
  for (std::size_t i = 0; i < luckyWheelConfig_->rewards.size(); ++i) CreateSpinWedge(i, groundCount);
  for (std::size_t i = 0; i < stoppers_.size(); ++i) {
    SceneObject& peg = stoppers_[i]->Object();
    const float turn = glm::radians(WedgeAngle() * (static_cast<float>(i) + 0.5f));
    const float radius = UiRect::Of(*peg.Parent())->Size().x / 2;
    UiRect::Of(peg)->SetAnchoredPosition(radius * glm::vec2(std::sin(turn), std::cos(turn)));
    peg.SetActive(i < wedges_.size());
  }
}

void PopupDailySpin::CreateSpinWedge(std::size_t index, int groundCount) {
  const LuckyWheel::Reward& reward = luckyWheelConfig_->rewards[index];
  auto& wedge = *rewardsTemplate_->Instantiate(rewardHolder_.Get()).Get<SpinWheelWedgeBG>();
  wedges_.emplace_back(wedge);
  wedge.SetWedge(reward.wedgeType, BundleOf(reward).value_or(Bundle()), luckyAddr_.get());
  const int count = static_cast<int>(luckyWheelConfig_->rewards.size());
  constexpr float painted = 45;  // degrees
  constexpr float widest = 2.5f;
  const float half = glm::radians(WedgeAngle() / 2), paintedHalf = glm::radians(painted / 2);
  wedge.SetWidth(count > 3 ? std::tan(half) / std::tan(paintedHalf) : widest);

  const float turn = -static_cast<float>(360 / count) * static_cast<float>(index);
  wedge.Object().SetLocalEulerAngles({0, 0, turn});
  const glm::quat rotation = glm::angleAxis(glm::radians(turn), glm::vec3(0, 0, 1));
  UiRect::Of(wedge.Object())->SetAnchoredPosition(glm::vec2(rotation * glm::vec3(firstSlotPos_, 0)));

  if (!luckyAddr_) return;
  const bool isWhite = reward.wedgeType == LuckyWheel::WedgeType::White;
  const int ground = groundCount == 0 ? 1 : (static_cast<int>(index) + groundCount - 1) % groundCount + 1;
  const std::string key =
      isWhite ? luckyAddr_->KeyOf(LuckyWheelAddressable::Picture::WedgeJackpot) : luckyAddr_->Wedge(ground);
  Lookups::Assets().LoadAddressableAsset<SpriteRef>(key, [view = wedges_.back()](const SpriteRef& sprite) {
    if (view) view->SetWedge(sprite);
  });
}

void PopupDailySpin::SetBottomtext() {
  bottomText_->Object().SetActive(luckyWheelConfig_->jackpotReminder);
  const auto jackpot = Lookups::Configuration()->GetBundleById(
      luckyWheelConfig_->rewards[static_cast<std::size_t>(draw_.JackpotIndex)].bundleId);
  if (jackpot)
    bottomText_->SetText(Extension::FormatWith(Translate("pu_spin_jackpot"),
                                               Extension::AsGoldCoinString(GetGoldValue(*jackpot, 1))));
}

// --- what the player does

void PopupDailySpin::OnFadedIn() {
  if (!luckyWheelConfig_) return;
  pointer_->EnablePhysic();
  if (spinStage_ != SpinStages::None) return;  // a quick finger has started it already
  lampController_->ShowIdleAnimation();
  // While the lesson runs only its button starts the wheel.
  if (!FTUE_LuckyWheel::Teach(*spinButtonActive_)) spinStage_ = SpinStages::ReadyToSpin;
}

void PopupDailySpin::OnCloseButtonClicked() {
  if (spinStage_ == SpinStages::ReadyToSpin) return StartSpin();
  if (spinStage_ == SpinStages::Spinning) StopSpin();
}

void PopupDailySpin::OnClickHelpButton() {
  if (isSpinning_ || !luckyAddr_) return;
  const auto data = std::make_shared<PageInfoPopupData>();
  data->infoAddressable = luckyAddr_;
  data->pages = luckyWheelConfig_->infoPages;
  Manager()->ShowPopup<PopupBoardGameInfo>(data);
}

void PopupDailySpin::StartSpin() {
  const bool mayStart = spinStage_ == SpinStages::None || spinStage_ == SpinStages::ReadyToSpin;
  if (isSpinning_ || !mayStart || !luckyWheelConfig_) return;
  spinStage_ = SpinStages::Spinning;
  isSpinning_ = true;
  lampController_->ShowSpinAnimation();
  ShowControls(false);
  luckyWheelSettings_->OnSpinButton(true);
  StartRoutine(SpinUp());
}

void PopupDailySpin::StopSpin() {
  if (spinStage_ != SpinStages::Spinning) return;
  spinStage_ = SpinStages::Stopped;
  StartRoutine(ComeToRest());
  luckyWheelSettings_->OnSpinButton(false);
}

void PopupDailySpin::OnRewardCollected() {
  MoveMascot("Disappear");
  PopupBase::OnCloseButtonClicked();
}

}  // namespace Quorvel
