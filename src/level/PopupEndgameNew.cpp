#include "level/PopupEndgameNew.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/GameRecords.h"
#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"
#include "core/extension/Extensions.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "level/GameController.h"
#include "level/Lookups.h"
#include "player/Bundles.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "presentation/audio/AudioController.h"
#include "presentation/flow/PayOnce.h"
#include "presentation/popups/PopupManager.h"
#include "standins/Ads.h"
#include "standins/BoardGame.h"
#include "standins/MissionsSetting.h"
#include "standins/PiggyBank.h"
#include "ui/widgets/YieldButton.h"

// How the popup opens, and what it credits. What its buttons do: PopupEndgameButtons.cpp; how rewards leave it:
// PopupEndgameFlights.cpp.
namespace Quorvel {
namespace {

using kl::analytics::event::Action;
using enum LevelEndgame::EndgameState;

int Sum(const std::shared_ptr<TypedGoldMap>& gold) {
  int sum = 0;
  if (gold) {
    for (const auto& [type, amount] : *gold) sum += amount;
  }
  return sum;
}

std::shared_ptr<AnalyticsItemReceivedData> ChestRecord(Action action, const std::string& reason) {
  const auto record = std::make_shared<AnalyticsItemReceivedData>();
  record->Action = action;
  record->SetReason(reason);
  record->SetReasonGroup("LevelChest");
  return record;
}

}  // namespace

void PopupEndgameNew::OnWake() {
  PopupBase::OnWake();
  PopupAnimator()->SetKeepsStateWhileDisabled(true);
  const auto watch = [this] {
    DoLockButtons(true);
    const Handle<PopupEndgameNew> self(this);
    return RewardedAd::ShowAdAndWait(
        std::string(NameOf(rewardedPlacement_)),
        [self, amount = GetAdGold()] {
          if (self) self->OnAdRewarded(amount);
        },
        [self] {
          if (!self) return;
          self->DoLockButtons(false);
          self->OfferAd(true);
        });
  };
  adButton_->SetYieldListener(watch, false);
}

void PopupEndgameNew::Restore() {
  showQueue_ = std::make_unique<CommandQueue>();
  for (const Item& item : std::exchange(items_, {})) {
    if (item.row) item.row->Object().Destroy();
  }
  while (topTargetsPanel_->ChildCount() > 0) topTargetsPanel_->Child(0).Destroy();
  PopupAnimator()->ResetTriggers();
  result_.reset();
  levelEndgameAction_ = {};
  claimedChest_.clear();
  meBonusGold_ = 0;
  meBonusGoldPercentage_ = 0;
  meBonusBundle_.reset();
  isCollecting_ = watchedRewardedAd_ = isHurried_ = false;
  hurry_->SetActive(false);
  confetti_->SetActive(false);
}

void PopupEndgameNew::SetData(const PopupData& popupData) {
  Restore();
  PopupBase::SetData(popupData);
  const auto* data = DataAs<EndgameData>();
  Assert::IsNotNull(data, "the data of a level's end");
  if (!data) return;
  gameController_ = data->gameController;
  result_ = data->endgameResult;
  levelEndgameAction_ = data->levelEndgameAction;
  currentLevel_ = data->currentLevel;
  DoLockButtons(true);
  if (!result_->ChestGold) result_->ChestGold = std::make_shared<TypedGoldMap>();

  const bool showsLostGoods = gameController_ && gameController_->ShowLostGoodsAtEndgame();
  if (IsWon()) AddMicroEventBonus();
  if (IsWon() || showsLostGoods) CreateItems();
  FillStatistics();
  ShowHeader(IsWon(), !IsWon() && showsLostGoods, false);
  ShowButtons(IsWon(), !IsWon() && showsLostGoods);
  rewardedPlacement_ = IsWon() ? RewardedPlacement::EndgameWon : RewardedPlacement::EndgameLost;
  OfferAd(false);
  PopupAnimator()->SetTrigger(IsWon() ? "Show Chest ComboStars" : "Show Lost ComboStars");
  if (IsWon()) {
    GrantDice();
    UpdateWonProgress();
  } else {
    AudioController::Instance().CrossFadeMusicTo(MusicType::Lose, true, 0);
    if (!showsLostGoods)
      Commands::RunOn(Commands::DelayedAction(0.5, [this] { OnExitButtonClicked(); }), *this);
  }
  Level::Progress().MustBeWithinLevel.SetValue(false);
  hurry_->SetActive(IsWon());
}

// The sums run up where the player looks; then the buttons come.
void PopupEndgameNew::OnFadedIn() {
  PopupBase::OnFadedIn();
  if (!result_) return;
  confetti_->SetActive(IsWon());
  CommandList counts, bonuses;
  for (const Item& item : items_) {
    const double seconds = std::clamp(item.value / 60.0, 0.25, 0.8);
    counts.push_back(Commands::Parallel(
        item.row->CountTo(item.value, seconds),
        IsWon() ? Commands::PlayAudio(SoundEffectType::TopBarGoldCounter,
                                      {.LoopDuration = static_cast<float>(seconds)})
                : Commands::None()));
    bonuses.push_back(item.row->ApplyBonus());
  }
  Play(Commands::Sequence(Commands::Parallel(std::move(counts)), Commands::Sequence(std::move(bonuses)),
                          Commands::Do([this] {
                            PopupAnimator()->SetTrigger("Show Buttons");
                            DoLockButtons(false);
                          })));
}

// --- shows, and the tap that ends them

void PopupEndgameNew::Play(CommandDelegate show) {
  showQueue_->Enqueue(std::move(show));
  hurry_->SetActive(true);
  if (isHurried_) showQueue_->RunToEnd();
}

void PopupEndgameNew::OnFrame() {
  if (!showQueue_ || !showQueue_->HasWork()) return;
  if (Guarded("PopupEndgameNew", [this] { showQueue_->Update(GetEngine().DeltaTime()); })) return;
  showQueue_ = std::make_unique<CommandQueue>();  // everything is credited: the player goes on without it
  isCollecting_ ? EndPopUp() : DoLockButtons(false);
}

void PopupEndgameNew::OnHurried() {
  if (isCollecting_) {
    showQueue_ = std::make_unique<CommandQueue>();
    return EndPopUp();
  }
  isHurried_ = true;  // also when nothing counts yet
  showQueue_->RunToEnd();
}

void PopupEndgameNew::DoLockButtons(bool isLocked) {
  isLocked_ = isLocked;
  PopupCanvasGroup()->SetInteractable(!isLocked);
  if (isLocked) return;
  isHurried_ = false;
  hurry_->SetActive(false);
}

void PopupEndgameNew::ShowHeader(bool isWon, bool isLost, bool isConsolation) {
  wonHeaderGO_->SetActive(isWon);
  lostHeaderGO_->SetActive(isLost);
  consolationHeaderGO_->SetActive(isConsolation);
}

void PopupEndgameNew::ShowButtons(bool canCollect, bool canLeave) {
  collectButtonsGO_->SetActive(canCollect);
  lostButtonsGO_->SetActive(canLeave);
}

// --- the rows

PopupEndgameNew::Item* PopupEndgameNew::AddItem(int value, SpriteAsset asset) {
  if (value <= 0) return nullptr;
  auto* row = endGameRewardItem_->Instantiate(itemsPanel_.Get()).Get<EndGameRewardItem>();
  row->Set(IsWon() ? 0 : value, asset);
  return &items_.emplace_back(asset, row, value);
}

PopupEndgameNew::Item* PopupEndgameNew::FindItem(SpriteAsset asset) {
  const auto found = std::ranges::find(items_, asset, &Item::asset);
  return found == items_.end() ? nullptr : &*found;
}

void PopupEndgameNew::CreateItems() {
  const bool isWon = IsWon();
  const auto configuration = Level::Configuration();
  const Item* gold = AddItem(isWon ? Sum(result_->ChestGold) - meBonusGold_ : Sum(result_->LostChestGold),
                             SpriteAsset::GoldCoin);
  if (gold)
    gold->row->AddBonus(meBonusGold_, meBonusGoldPercentage_, meBonusBundle_ ? &*meBonusBundle_ : nullptr);
  if (PiggyBank::IsActive()) {
    AddItem(isWon ? PiggyBank::Win(result_->Booster) : PiggyBank::CurrentReward(result_->Booster),
            SpriteAsset::PiggyCoin);
  }
  if (configuration->IsInTournament(true)) {
    const TournamentData* tournament = configuration->Tournament();
    const bool isFestival = tournament && tournament->tournamentInfo &&
                            tournament->tournamentInfo->type == TournamentTypes::UserWeeklyFlowerFestival;
    AddItem(isWon ? result_->TournamentScore : result_->LostTournamentScore,
            isFestival ? SpriteAsset::Flower : SpriteAsset::Microphone);
  }
  AddItem(isWon ? result_->ChestStars : result_->LostChestStars,
          result_->IsCrownRun ? SpriteAsset::Crown : SpriteAsset::StarScore);
  if (Level::UserData().IsBoardGameActive())
    AddItem(isWon ? result_->Dice : result_->LostDice, SpriteAsset::Dice);
  AddItem(isWon ? result_->BattlePassPoints : result_->LostBattlePassPoints, SpriteAsset::Globe);
}

// --- what a win brings

// The first effect that holds on this level and that its stars have earned adds a share to the gold. Without
// one an event may give a bundle.
void PopupEndgameNew::AddMicroEventBonus() {
  using enum MicroEvent::Effect;
  constexpr std::array effects{BonusLevelWinGold, BonusWinGoldStarsPlus3, BonusWinGoldStarsPlus4,
                               BonusWinGoldStarsPlus5};
  const ActiveMicroEvents shares = Level::MicroEvents().GetActiveMicroEvents(effects);
  if (!shares.empty()) {
    const auto& [effect, event] = *shares.begin();
    const int neededStars =
        effect == BonusLevelWinGold
            ? 0
            : 3 + static_cast<int>(effect) - static_cast<int>(BonusWinGoldStarsPlus3);
    if (MicroEventsManager::GetLevelFilter(event.first, currentLevel_) &&
        result_->ChestStars >= neededStars) {
      meBonusGoldPercentage_ = event.first.EffectValue(event.second);
    }
  }
  if (meBonusGoldPercentage_ > 0) {
    meBonusGold_ = Extension::RoundToFinalAmount(
        static_cast<float>(meBonusGoldPercentage_ * Sum(result_->ChestGold)));
    (*result_->ChestGold)[ChestGoldType::MEBonus] += meBonusGold_;
    return;
  }

  constexpr std::array bundles{BonusLevelWinBundle};
  const ActiveMicroEvents gifts = Level::MicroEvents().GetActiveMicroEvents(bundles);
  if (gifts.empty() || !MicroEventsManager::GetLevelFilter(gifts.begin()->second.first, currentLevel_))
    return;
  const auto& [event, setting] = gifts.begin()->second;
  const auto& ids = event.BonusBundle(setting);
  const auto bundle = ids.empty() || ids.begin()->first.empty()
                          ? nullptr
                          : Level::Configuration()->GetBundleById(ids.begin()->first);
  if (!bundle) return;
  meBonusBundle_ = UpdatedGoldCopy(*bundle, 0);
  Level::Wallet().UpdateVirtualGoods(ChestRecord(Action::Bonus, "LevelChestWonMeBonus"), *meBonusBundle_);
}

void PopupEndgameNew::GrantDice() {
  if (!Level::UserData().IsBoardGameActive()) return;
  if (result_->Dice > 0) {
    Level::Wallet().UpdateVirtualGoods(ChestRecord(Action::Bonus, "LevelChestWonDice"),
                                       Goods{{GoodTypes::Dice, result_->Dice}});
  }
  const int price = BoardGameFacts::CurrentShards().PerDice;
  BoardGameFacts::SetCollectedShards(result_->CurrentShards >= price ? result_->CurrentShards - price
                                                                     : result_->CurrentShards);
}

void PopupEndgameNew::UpdateWonProgress() {
  using enum MicroEvent::Goal;
  const auto add = [](Setting<int>& count) { count.SetValue(count.Value() + 1); };
  UserProgress& progress = Level::Progress();
  MissionsSetting::Update(MissionType::WinLevel, 1);
  MissionsSetting::Update(MissionType::WinLevelNoLoose, 1);
  MicroEventSetting::ProgressFor({WinLevels, WinLevelsWithoutLosing});
  add(progress.WonLevelsWithoutLosing);
  if (result_->IsHard) {
    MicroEventSetting::ProgressFor({WinHardLevels, WinHardLevelsWithoutLosing});
    add(progress.WonHardLevelsWithoutLosing);
  }
  Level::UserData().UpdateWinStreak(true);
  const int stars = result_->ChestStars;
  if (stars >= 3) MicroEventSetting::ProgressFor(Earn3Stars);
  if (stars >= 4) MicroEventSetting::ProgressFor(Earn4Stars);
  if (stars >= 5) MicroEventSetting::ProgressFor(Earn5Stars);
  MicroEventSetting::ProgressFor(EarnStars, stars);
  MissionsSetting::Update(MissionType::EarnStars, stars);
  MissionsSetting::Update(MissionType::EarnStarsNoLoose, stars);
  if (stars >= 3) MissionsSetting::Update(MissionType::WinLevelAllStars, 1);
  if (result_->MissionsCounter && result_->MissionsCounter->Plus5Cards == 0) {
    MissionsSetting::Update(MissionType::WinLevelNoDrawCard, 1);
  }
  GrantChest(false);
  if (WorldCompleted()) MicroEventSetting::ProgressFor(CompleteWorlds);
}

bool PopupEndgameNew::WorldCompleted() const {
  const auto configuration = Level::Configuration();
  const UserProgress& progress = Level::Progress();
  const int number = progress.CurrentLevelNumber();
  const ProgressMap::Path& path = configuration->GetPathByIndex(
      std::clamp(configuration->GetPathIndex(number), 0, configuration->GetLastReleasedPathsIndex()));
  if (Level::UserData().UseLevellessProgress() && path.starsToComplete > 0 &&
      progress.WorldProgressStars.Value() >= path.starsToComplete) {
    return true;
  }
  return progress.LevelIndex() == path.startLevelIndex;
}

void PopupEndgameNew::FillStatistics() {
  endLevelAnalytics_ = std::make_shared<AnalyticsMissionStatsLevelData>();
  AnalyticsMissionStatsLevelData& data = *endLevelAnalytics_;
  data.SetIsWon(IsWon());
  data.SetCardsleftOnStock(result_->RewardedCardsCount);
  data.SetEarnedStars(result_->ChestStars);
  data.SetResetTime(MissionsSetting::ResetTime());
  if (!result_->MissionsCounter) return;
  const LevelEndgame::SingleGameMissionsCounter& counters = *result_->MissionsCounter;
  data.SetCardMatchedUnspecified(counters.CardMatchedUnspecified);
  data.SetCardMatchedClubs(counters.CardMatchedClubs);
  data.SetCardMatchedSpades(counters.CardMatchedSpades);
  data.SetCardMatchedHearts(counters.CardMatchedHearts);
  data.SetCardMatchedDiamond(counters.CardMatchedDiamond);
  data.SetCardMatchedTotal(counters.CardMatchedUnspecified + counters.CardMatchedClubs +
                           counters.CardMatchedSpades + counters.CardMatchedHearts +
                           counters.CardMatchedDiamond);
  data.SetComboCard(counters.ComboCard);
  data.SetComboGold(counters.ComboGold);
  data.SetComboWildcard(counters.ComboWildcard);
  data.SetComboStar(counters.ComboStar);
  data.SetComboTotal(counters.ComboCard + counters.ComboGold + counters.ComboWildcard + counters.ComboStar);
  data.SetPlus5Cards(counters.Plus5Cards);
  data.SetUndo(counters.Undo);
  data.SetWildcards(counters.Wildcards);
}

// Each kind of gold once, whenever it was added to the chest.
void PopupEndgameNew::GrantChest(bool isFinal) {
  int earned = 0;
  for (const auto& [type, amount] : *result_->ChestGold) {
    const auto credit = [&] {
      const auto record = ChestRecord(type == ChestGoldType::Ad ? Action::AdsBonus : Action::Bonus,
                                      fmt::format("LevelChest{}{}", NameOf(result_->State), NameOf(type)));
      Level::Wallet().UpdateVirtualGoods(record, Goods{{GoodTypes::Gold, amount}});
      MissionsSetting::Update(MissionType::EarnGold, amount);
      MissionsSetting::Update(MissionType::EarnGoldNoLoose, amount);
      earned += amount;
    };
    static_cast<void>(
        PayOnce([&] { return !claimedChest_.contains(type); }, [&] { claimedChest_.insert(type); }, credit));
  }
  if (earned > 0) {
    endLevelAnalytics_->SetEarnedCoins(earned);
    MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnGold, earned);
  }
  if (isFinal) {
    DataFramework::Instance()->AnalyticsDataDispatcher().FireLevelMissionsStat(endLevelAnalytics_,
                                                                               AnalyticsFireMode::Instant);
  }
}

COMPONENT(PopupEndgameNew, PopupBase,
          FIELDS(wonHeaderGO_, lostHeaderGO_, consolationHeaderGO_, collectButtonsGO_, lostButtonsGO_,
                 collectButton_, exitButton_, continueButton_, adButton_, adButtonText_, endGameRewardItem_,
                 shortReward_, itemsPanel_, topTargetsPanel_, topPanelParticles_, hurry_, confetti_),
          METHODS(OnCollectButtonClicked, OnExitButtonClicked, OnContinueButtonClicked, OnHurried))

}  // namespace Quorvel
