#include "commands/CommandBehaviour.h"
#include "commands/time/TimeSkipManager.h"
#include "commands/TransformTweens.h"
#include "core/extension/Extensions.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "engine/ui/UiRect.h"
#include "framework/config/GameConfigBehaviour.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "level/Flights.h"
#include "level/GameController.h"
#include "level/Lookups.h"
#include "level/PopupEndgameNew.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "presentation/popups/PopupManager.h"
#include "standins/Ads.h"
#include "standins/MissionsSetting.h"
#include "standins/TriggerManager.h"

// The player's choice at the end of a level, and how everything that was won leaves the popup.
namespace Quorvel {

void PopupEndgameNew::OnFrame() {
  if (collectRewardQueue_) collectRewardQueue_->Update(GetEngine().DeltaTime());
}

void PopupEndgameNew::OnCloseButtonClicked() {
  if (isLocked_ || !MayClose()) return;
  if (lostButtonsGO_->IsActive()) return OnContinueButtonClicked();
  if (collectButtonsGO_->IsActive()) OnCollectButtonClicked();
}

// --- a lost level

void PopupEndgameNew::OnContinueButtonClicked() {
  if (isLocked_ || IsWon() || !MayClose()) return;
  DoLockButtons(true);
  levelEndgameAction_ = {};  // the level isn't over
  PopupBase::OnCloseButtonClicked();
  if (gameController_) gameController_->ResumeAfterLost();
}

void PopupEndgameNew::OnExitButtonClicked() {
  if (!result_ || IsWon() || claimedChest_.contains(ChestGoldType::LevelLost)) return;
  const auto rewards = Level::UserData().IsWinStreakActiveForRewards();
  if (lostButtonsGO_->ActiveSelf() && rewards && !rewards->empty() && gameController_) {
    return gameController_->AskForWinStreak([this] { OnContinueButtonClicked(); }, [this] { GiveUp(); });
  }
  GiveUp();
}

void PopupEndgameNew::GiveUp() {
  Level::UserData().UpdateWinStreak(false);
  MissionsSetting::UpdateOnLevelLost();
  MicroEventSetting::UpdateOnLevelLost();
  if (gameController_) gameController_->SetEndgame(*result_);
  DoLockButtons(true);

  const Item* gold = FindItem(SpriteAsset::GoldCoin);
  const int lostGold = gold ? gold->value : 0;
  const int amount = Level::Configuration()->GetCurrentReward().level.lost.value_or(0) * result_->Booster;
  for (auto& [type, left] : *result_->ChestGold) left = 0;
  (*result_->ChestGold)[ChestGoldType::LevelLost] = amount;
  GrantChest(false);
  Commands::RunOn(ShowConsolation(lostGold, amount), *this);
}

// What is lost runs down to nothing, and the gold to what consoles. Where nothing does, the popup goes by
// itself.
CommandDelegate PopupEndgameNew::ShowConsolation(int lostGold, int amount) {
  if (amount > 0 && !FindItem(SpriteAsset::GoldCoin)) {
    auto* row = endGameRewardItem_->Instantiate(itemsPanel_.Get()).Get<EndGameRewardItem>();
    row->Object().SetAsFirstSibling();
    row->Set(lostGold, SpriteAsset::GoldCoin);
    items_.insert(items_.begin(), {SpriteAsset::GoldCoin, row, lostGold});
  }
  CommandList rows;
  for (Item& item : items_) {
    const bool stays = amount > 0 && item.asset == SpriteAsset::GoldCoin;
    item.value = stays ? amount : 0;
    rows.push_back(Commands::Sequence(
        item.row->CountTo(item.value, 0.5),
        stays ? Commands::None() : Commands::ScaleTo(item.row->Object(), 0, 0.2, Ease::InSin()),
        stays ? Commands::None() : Commands::Destroy(item.row->Object())));
  }
  std::erase_if(items_, [](const Item& item) { return item.value == 0; });
  return Commands::Sequence(Commands::WaitForSeconds(1.0 / 6),
                            Commands::ScaleTo(lostHeaderGO_, 0, 0.2, Ease::OutSin()), Commands::Do([this] {
                              ShowHeader(false, false, true);
                              ShowButtons(false, false);
                              lostHeaderGO_->SetLocalScale(glm::vec3(1));
                            }),
                            Commands::Parallel(Commands::SwitchState(consolationHeaderGO_, false),
                                               Commands::Parallel(std::move(rows))),
                            Commands::Do([this, amount] {
                              ShowButtons(amount > 0, false);
                              DoLockButtons(false);
                              if (amount == 0) OnCollectButtonClicked();
                            }));
}

// --- collecting

void PopupEndgameNew::OnCollectButtonClicked() {
  if (isLocked_ || collectRewardQueue_) return;
  DoLockButtons(true);
  GrantChest(true);
  GameController::ClearCurrentAnalyticsLevelData();
  collectRewardQueue_ = std::make_unique<CommandQueue>();
  collectRewardQueue_->Enqueue(Commands::Coroutine([this] { return Collect(); }));
}

Routine PopupEndgameNew::Collect() {
  ShowButtons(false, false);
  hurry_->SetActive(true);
  PopupAnimator()->SetTrigger(IsWon() ? "Open Chest" : "Open Lost");
  co_yield Commands::WaitForSeconds(0.35);
  CommandList flights;
  for (auto item = items_.rbegin(); item != items_.rend(); ++item) {  // gold comes last
    if (item->value > 0) {
      flights.push_back(Commands::Sequence(
          Commands::WaitForSecondsSafe(0.3 * static_cast<double>(flights.size())), FlyToCounter(*item)));
    }
  }
  co_yield Commands::Parallel(std::move(flights));
  co_yield Commands::WaitForSeconds(0.25);
  EndPopUp();
}

// A counter comes up above the popup and takes what the row gives.
CommandDelegate PopupEndgameNew::FlyToCounter(const Item& item) {
  const Handle<EndGameRewardItem> row = item.row;
  const int count = std::clamp(item.value / 8, 1, 8), value = item.value;
  const bool isGold = item.asset == SpriteAsset::GoldCoin;
  const int total = isGold                                 ? Level::Wallet().CountOf(GoodTypes::Gold)
                    : item.asset == SpriteAsset::StarScore ? Level::Progress().Stars.Value()
                                                           : value;
  return Commands::Defer([=, this, asset = item.asset]() -> CommandDelegate {
    if (!row) return Commands::None();
    SceneObject& object = rewardCounter_->Instantiate(topTargetsPanel_.Get());
    auto* counter = object.Get<EndGameRewardItem>();
    counter->Set(total - value, asset);
    object.SetLocalScale(glm::vec3(0));
    CommandList coins;
    for (int i = 0; i < count; ++i) {
      coins.push_back(Commands::Delayed(
          0.12 + 0.05 * i, Level::Fly(GetEngine(), {.picture = Level::PictureOf(asset),
                                                    .from = row->RewardText()->LastCharacterCorners()[0],
                                                    .target = object,
                                                    .seconds = 0.45})));
    }
    return Commands::Parallel(
        Commands::ScaleTo(object, 1, 0.25, Ease::OutBack()), row->CountTo(0, 0.5),
        Commands::Parallel(std::move(coins)), Commands::PlayAudio(SoundEffectType::TopBarGoldMoving),
        Commands::Delayed(0.6, Commands::Parallel(counter->CountTo(total, 0.45),
                                                  Commands::PlayAudio(SoundEffectType::TopBarRewardHit),
                                                  Commands::PulsateScale(ToScaleRef(object), 0.15f, 0.3))));
  });
}

void PopupEndgameNew::OnHurried() {
  if (!collectRewardQueue_ || !hurry_->ActiveSelf()) return;
  collectRewardQueue_.reset();
  EndPopUp();
}

void PopupEndgameNew::EndPopUp() {
  if (!hurry_->ActiveSelf()) return;
  hurry_->SetActive(false);
  ShowInterstitial([this, result = result_, action = std::exchange(levelEndgameAction_, {})] {
    if (action) action(result);
    if (auto* skip = Service<TimeSkipManager>::Get()) skip->DisableButton();
    PopupBase::OnCloseButtonClicked();
  });
}

// Most levels end without one. The action comes once, whatever the ad does.
void PopupEndgameNew::ShowInterstitial(std::function<void()> afterAction) {
  const auto rules = Level::Config().GetConfigValue(&ConfigurationDelta::ads).value_or(InterstitialRules{});
  const bool isAllowed = (!rules.onlyOnLevelWon || IsWon()) &&
                         (rules.countPerSession == 0 || interstitalAdCount_ < rules.countPerSession) &&
                         PayerPrediction::IsInterstialDelayOver() &&
                         PayerPrediction::IsInterstitialCooldownOver();
  if (!isAllowed) return afterAction();
  InterstitialAd::ShowAd(fmt::format("After{}", NameOf(result_->State)),
                         [this, isDone = std::make_shared<bool>(false), afterAction](InterstitialResult end) {
                           if (std::exchange(*isDone, true)) return;
                           if (end != InterstitialResult::Closed) return afterAction();
                           ++interstitalAdCount_;
                           PayerPrediction::RestartInterstitialCooldown();
                           DataFramework::Instance()->TriggerManager().ShowAfterAd(afterAction);
                         });
}

}  // namespace Quorvel
