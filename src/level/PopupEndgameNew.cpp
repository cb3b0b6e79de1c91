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
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "presentation/audio/AudioController.h"
#include "presentation/flow/PayOnce.h"
#include "presentation/popups/PopupManager.h"
#include "standins/BoardGame.h"
#include "standins/MissionsSetting.h"
#include "standins/PiggyBank.h"

// How the popup opens, and what it credits. What its buttons do: PopupEndgameButtons.cpp.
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

}  // namespace

void PopupEndgameNew::OnWake() {
  PopupBase::OnWake();
  PopupAnimator()->SetKeepsStateWhileDisabled(true);
}

void PopupEndgameNew::Restore() {
  collectRewardQueue_.reset();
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
  hurry_->SetActive(false);
  confetti_->SetActive(false);
}

void PopupEndgameNew::SetData(const PopupData& popupData) {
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
}

// The sums run up where the player looks; then the buttons come.
void PopupEndgameNew::OnFadedIn() {
  PopupBase::OnFadedIn();
  if (!result_) return;
  confetti_->SetActive(IsWon());
  CommandList counts, bonuses;
  for (const Item& item : items_) {
    counts.push_back(item.row->CountTo(item.value, std::clamp(item.value / 60.0, 0.25, 0.8)));
    bonuses.push_back(item.row->ApplyBonus());
  }
  if (IsWon() && !items_.empty()) PlayAudio(SoundEffectType::TopBarGoldCounter);
  Commands::RunOn(Commands::Sequence(Commands::Parallel(std::move(counts)),
                                     Commands::Sequence(std::move(bonuses)), Commands::Do([this] {
                                       PopupAnimator()->SetTrigger("Show Buttons");
                                       DoLockButtons(false);
                                     })),
                  *this);
}

void PopupEndgameNew::DoLockButtons(bool isLocked) {
  isLocked_ = isLocked;
  PopupCanvasGroup()->SetInteractable(!isLocked);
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

void PopupEndgameNew::AddItem(int value, SpriteAsset asset) {
  if (value <= 0) return;
  auto* row = endGameRewardItem_->Instantiate(itemsPanel_.Get()).Get<EndGameRewardItem>();
  row->Set(IsWon() ? 0 : value, asset);
  items_.push_back({asset, row, value});
}

PopupEndgameNew::Item* PopupEndgameNew::FindItem(SpriteAsset asset) {
  const auto found = std::ranges::find(items_, asset, &Item::asset);
  return found == items_.end() ? nullptr : &*found;
}

void PopupEndgameNew::CreateItems() {
  const bool isWon = IsWon();
  const auto configuration = Level::Configuration();
  AddItem(isWon ? Sum(result_->ChestGold) - meBonusGold_ : Sum(result_->LostChestGold),
          SpriteAsset::GoldCoin);
  if (Item* gold = FindItem(SpriteAsset::GoldCoin); gold && meBonusGold_ > 0) {
    gold->row->AddBonus(meBonusGold_, meBonusGoldPercentage_);
  }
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

void PopupEndgameNew::AddMicroEventBonus() {
  using enum MicroEvent::Effect;
  constexpr std::array effects{BonusLevelWinGold, BonusWinGoldStarsPlus3, BonusWinGoldStarsPlus4,
                               BonusWinGoldStarsPlus5};
  const ActiveMicroEvents events = Level::MicroEvents().GetActiveMicroEvents(effects);
  if (events.empty()) return;
  const auto& [effect, event] = *events.begin();
  const int neededStars = effect == BonusLevelWinGold
                              ? 0
                              : 3 + static_cast<int>(effect) - static_cast<int>(BonusWinGoldStarsPlus3);
  if (!MicroEventsManager::GetLevelFilter(event.first, currentLevel_) || result_->ChestStars < neededStars)
    return;
  meBonusGoldPercentage_ = event.first.EffectValue(event.second);
  meBonusGold_ =
      Extension::RoundToFinalAmount(static_cast<float>(meBonusGoldPercentage_ * Sum(result_->ChestGold)));
  (*result_->ChestGold)[ChestGoldType::MEBonus] += meBonusGold_;
}

void PopupEndgameNew::GrantDice() {
  if (!Level::UserData().IsBoardGameActive()) return;
  if (result_->Dice > 0) {
    const auto record = std::make_shared<AnalyticsItemReceivedData>();
    record->Action = Action::Bonus;
    record->SetReason("LevelChestWonDice");
    record->SetReasonGroup("LevelChest");
    Level::Wallet().UpdateVirtualGoods(record, Goods{{GoodTypes::Dice, result_->Dice}});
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
      const auto record = std::make_shared<AnalyticsItemReceivedData>();
      record->Action = type == ChestGoldType::Ad ? Action::AdsBonus : Action::Bonus;
      record->SetReason(fmt::format("LevelChest{}{}", NameOf(result_->State), NameOf(type)));
      record->SetReasonGroup("LevelChest");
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
                 collectButton_, exitButton_, continueButton_, endGameRewardItem_, rewardCounter_,
                 itemsPanel_, topTargetsPanel_, hurry_, confetti_),
          METHODS(OnCollectButtonClicked, OnExitButtonClicked, OnContinueButtonClicked, OnHurried))

}  // namespace Quorvel
