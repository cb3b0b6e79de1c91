#include "app/level/LevelScreen.h"

#include "base/Files.h"
#include "commands/CommandBehaviour.h"
#include "core/types/Sounds.h"
#include "engine/animation/Animator.h"
#include "engine/Engine.h"
#include "engine/template/Template.h"
#include "engine/ui/Canvas.h"
#include "model/Cast.h"
#include "view/AssetProvider.h"
#include "view/children/GoldCardView.h"
#include "view/EffectsRoot.h"
#include "view/RecordGuard.h"

namespace Quorvel {

using View::CardView;

namespace {

// Groups that play one after the other when a board is dealt; what isn't named comes last.
int StartOrder(ResultKind kind) {
  constexpr std::array order{ResultKind::InitCombo,     ResultKind::InitBoard,  ResultKind::InitStock,
                             ResultKind::InitShowCards, ResultKind::AssignCard, ResultKind::DrawCard};
  return static_cast<int>(std::ranges::find(order, kind) - order.begin());
}

}  // namespace

void LevelScreen::OnWake() {
  board_->Init(undo_, stock_, waste_, combo_, chest_, shardBar_);
  stock_->Init(board_, waste_, undo_);
  combo_->Init(stock_);
  for (View::ViewCore* view :
       std::initializer_list<View::ViewCore*>{board_.Get(), stock_.Get(), waste_.Get()}) {
    view->InitInput(this);
  }
}

void LevelScreen::OnStart() {
  const auto file = Files::Read(GetEngine().Options().Packed / "levels" / "levels.txt");
  auto levels = file ? ValidationLevelsFile::Open(*file) : std::unexpected(file.error());
  if (!levels) {
    Log::Error("There are no levels: {}", levels.error());
    return;
  }
  levels_ = std::move(*levels);
  const auto config = Files::ReadJson(GetEngine().Options().Assets / "config" / "levelTuning.json");
  const auto tuning = config ? LevelTuningFile::Read(*config) : std::unexpected(config.error());
  if (tuning) {
    tuning_ = *tuning;
    tuning_.UseBoardCombos();
  } else {
    Log::Error("Levels are played without their tuning: {}", tuning.error());
  }
  board_->GetAssetProvider()->InitializeEverythingOnce();
  if (!level_) OpenLevel(0);
}

void LevelScreen::OpenLevel(int index) {
  if (!levels_) return;
  const auto definition = levels_->GetLevel(index);
  if (!definition) {
    Log::Error("Level {} cannot be played: {}", index + 1, definition.error());
    return;
  }
  if (std::exchange(levelIndex_, index) != index) spent_ = 0;
  Open(*definition);
}

void LevelScreen::Open(std::shared_ptr<const GameDefinition> level) {
  definition_ = std::move(level);
  isUndoing_ = isHurried_ = false;
  hurry_->SetActive(true);
  CloseEnd();
  queue_ = std::make_unique<CommandQueue>();
  results_->Clear();
  for (View::ViewCore* view : std::initializer_list<View::ViewCore*>{
           undo_.Get(), board_.Get(), stock_.Get(), waste_.Get(), combo_.Get(), chest_.Get()}) {
    view->StopRoutines();
    view->Reset();
  }
  View::ClearEffects(GetEngine());
  table_->LayFor(*definition_->Board);
  title_->SetText(fmt::format("Level {}", levelIndex_ + 1));

  level_ = std::make_unique<Game>(LevelParameters());
  PlayResults(true);
}

// Who needs several attempts is dealt better cards.
GameParameters LevelScreen::LevelParameters() {
  const double entry = tuning_.cost.levelEntry.value_or(1);
  spent_ += entry;
  stockSize_ = Random(static_cast<std::uint64_t>(levelIndex_));  // the same in every attempt
  GameParameters parameters;
  parameters.gameDefinition = definition_.get();
  parameters.stockCardCountRandom = &stockSize_;
  parameters.viewQueue = results_;
  parameters.levelTuning = tuning_.For(levelIndex_);
  parameters.comboReward = tuning_.comboReward;
  parameters.levelReward = tuning_.levelReward;
  const double targetSpend = definition_->TargetData.value_or(1) * entry;
  const double highest = parameters.levelTuning.HighestTarget(definition_->Board->Cards.size());
  parameters.artParameter = ArtParameter::ForLevel([this] { return spent_; }, targetSpend,
                                                   ArtSystem::GetTargetValue(spent_ / targetSpend, highest));
  return parameters;
}

// --- the player

void LevelScreen::OnCardClicked(int cardId) {
  if (!level_ || isUndoing_ || popup_ || undo_->IsLockedForCriticalLongProcess()) return;
  level_->HandleCard(cardId);
  PlayResults();
}

void LevelScreen::OnUndoButtonClicked() {
  if (!level_ || level_->State() != GameState::Ongoing || !level_->CanShowUndo()) return;
  CloseEnd();
  isUndoing_ = true;
}

// False while there is more to finish in the next frame.
bool LevelScreen::FinishAnimations() {
  View::RunToEndHandler().Raise();
  queue_->RunToEnd();
  View::RunToEndHandler().Raise();
  return IsAllShown();
}

void LevelScreen::OnDrawNewCardsButtonClicked() {
  if (!level_ || isUndoing_ || !level_->Stock().IsEmpty()) return;
  CloseEnd();
  PlayAudio(SoundEffectType::BuyNewCards);
  if (!tuning_.cost.cardDraw.empty()) spent_ += tuning_.cost.cardDraw.front();
  level_->DrawNewCards(false, false);
  PlayResults();
}

void LevelScreen::OnRestartButtonClicked() {
  if (popup_ || !level_) return;
  if (level_->State() != GameState::Ongoing || !level_->CanShowUndo()) return OnAgainButtonClicked();
  PlayAudio(SoundEffectType::PopupOpen);
  ShowEnd("level/Restart");
}

void LevelScreen::OnCloseButtonClicked() {
  CloseEnd();
  PlayResults();  // asks again when nothing can be played
}

void LevelScreen::OnAgainButtonClicked() {
  PlayAudio(SoundEffectType::UIButton);
  OpenLevel(levelIndex_);
}
void LevelScreen::OnNextButtonClicked() {
  PlayAudio(SoundEffectType::UIButton);
  OpenLevel(levels_ && levelIndex_ + 1 < levels_->Count() ? levelIndex_ + 1 : 0);
}

// --- what happened

bool LevelScreen::IsAllShown() const {
  if (!queue_ || queue_->HasWork() || undo_->IsLockedForCriticalLongProcess()) return false;
  const auto rests = [](const View::CardContainerCore& place) {
    // One that is covered on the waste sleeps with the end of its flight still before it.
    return std::ranges::none_of(place.GetAllCards(), [](const CardView* card) {
      return card->Object().IsActive() && card->IsUpdating();
    });
  };
  return rests(*board_) && rests(*stock_) && rests(*waste_);
}

void LevelScreen::OnFrame() {
  if (!queue_) return;
  if (!isUndoing_ && !isHurried_) {
    queue_->Update(GetEngine().DeltaTime());
  } else if (FinishAnimations() && std::exchange(isUndoing_, false)) {
    PlayAudio(FireSoundEffectType::Undo);
    level_->Undo();
    PlayResults();
  }
  if (hurry_->ActiveSelf() && IsAllShown()) {
    hurry_->SetActive(false);
    isHurried_ = false;
  }
}

void LevelScreen::PlayResults(bool isStart) {
  std::map<int, CommandList> groups;
  bool isDealing = isStart;
  for (const ResultPointer& result : results_->DequeueAll()) {
    isDealing |= Is<Result::InitBoard>(result);  // the next board, after what cleared the one before
    groups[isDealing ? 1 + StartOrder(result->Kind) : 0].push_back(Show(result));
  }
  for (auto& [order, commands] : groups) queue_->Enqueue(Commands::Parallel(std::move(commands)));
  queue_->Enqueue(AskWhenStuck());
}

CommandDelegate LevelScreen::Show(ResultPointer result) {
  return Commands::Coroutine(
      [this, result = std::move(result)] { return View::GuardRecord(Route(result), result->Kind); });
}

Routine LevelScreen::Route(ResultPointer result) {
  if (const auto record = Cast<Result::BoardResult>(result)) return board_->Show(record);
  if (const auto record = Cast<Result::StockResult>(result)) return stock_->Show(record);
  if (const auto record = Cast<Result::WasteResult>(result)) return waste_->Show(record);
  if (const auto record = Cast<Result::UndoResult>(result)) return undo_->Show(record);
  if (const auto record = Cast<Result::ComboResult>(result)) return combo_->Show(record);
  if (const auto record = Cast<Result::ChestResult>(result)) return chest_->Show(record);
  if (const auto record = Cast<Result::ShardBarResult>(result)) return shardBar_->Show(record);
  if (const auto record = Cast<Result::Gold>(result)) {
    return undo_->BlockForLongSingleQueuedProcess(ShowGold(record));
  }
  if (Is<Result::MagicDie>(result) || Is<Result::StockModifier>(result)) {
    return stock_->ShowSpecial(Cast<Result::Special>(result));
  }
  if (const auto record = Cast<Result::Special>(result)) return board_->ShowSpecial(record);
  if (const auto record = Cast<Result::ReverseGold>(result)) return ShowReverseGold(record);
  if (Is<Result::ReverseMagicDie>(result) || Is<Result::ReverseStockModifier>(result)) {
    return stock_->ShowReverseSpecial(Cast<Result::ReverseSpecial>(result));
  }
  if (const auto record = Cast<Result::ReverseSpecial>(result)) return board_->ShowReverseSpecial(record);
  if (const auto record = Cast<Result::DeclinedCardDraw>(result)) return ShowDeclinedCardDraw(record);
  if (const auto record = Cast<LevelEndgame>(result)) return ShowEndgame(record);
  return Commands::EmptyCoroutine();
}

Routine LevelScreen::ShowGold(std::shared_ptr<const Result::Gold> result) {
  View::CardContainerCore& place = View::PlaceOf(result->Location, *board_, *waste_);
  const Handle<CardView> card = place.GetCard(result->SpecialCard->Id);
  const Handle<View::GoldCardView> gold = card ? card->GetChildView<View::GoldCardView>() : nullptr;
  if (!gold) co_return;
  if (card->IsBoosterCard()) co_yield card->FadeBoosterDarkAway();
  card->BringUpFront();
  gold->ShowCard();
  co_yield Commands::WaitForSeconds(37.0 / 60);
  card->ShowGoldTransition(chest_, card->Object().Position(), card->Object().Rotation(), true, true);
  if (result->AddGold) result->AddGold->isShown = true;
  co_yield card->AlphaTo(0, 8.f / 60, false);
  co_yield Commands::WaitForSeconds(0.1);
  gold->DetachParticleSystem();
  place.DiscardCard(result->SpecialCard->Id);
}

Routine LevelScreen::ShowReverseGold(std::shared_ptr<const Result::ReverseGold> result) {
  co_yield View::ShowReverseSpecial(result, board_, waste_);
}

Routine LevelScreen::ShowDeclinedCardDraw(std::shared_ptr<const Result::DeclinedCardDraw> result) {
  PlayAudio(SoundEffectType::NotPlayable);
  if (CardView* card = stock_->GetCard(result->CardId)) {
    co_yield Commands::Await(card->ShowMissMatch(board_->GetAssetProvider()->UnplayableCardBlueprint()));
  }
}

// --- the end

// The stock is out and no card fits: asks what to do, when all has been shown.
CommandDelegate LevelScreen::AskWhenStuck() {
  if (level_->State() != GameState::Ongoing || !level_->Stock().IsEmpty() ||
      level_->Board().HasPlayableMatch()) {
    return Commands::None();
  }
  return Commands::Sequence(undo_->WaitForProcessing(), Commands::WaitForSeconds(0.8), Commands::Do([this] {
                              if (popup_ || isUndoing_) return;
                              PlayAudio(SoundEffectType::PopupOpen);
                              ShowEnd("level/OutOfMoves");
                            }));
}

Routine LevelScreen::ShowEndgame(std::shared_ptr<const LevelEndgame> result) {
  if (result->State != LevelEndgame::EndgameState::Won) co_return;
  hurry_->SetActive(true);
  co_yield undo_->WaitForProcessing();
  co_yield Commands::WaitWhile([this] { return stock_->HasAnyCard(); }, 600);
  co_yield Commands::WaitForSeconds(1);
  PlayAudio(SoundEffectType::Stars);
  ShowEnd("level/Won");
  if (popup_) popup_->Get<LevelPopup>()->SetEarned(level_->Chest().Gold());
}

void LevelScreen::ShowEnd(const char* popup) {
  popup_ = Instantiate(popup, hud_.Get());
  if (popup_) popup_->Get<Animator>()->Play("MoveIn");
}

void LevelPopup::SetEarned(int gold) {
  if (earned_) earned_->SetText(fmt::format("<sprite=\"GoldCoin\" index=0> {}", gold));
}

void LevelScreen::CloseEnd() {
  if (!popup_) return;
  popup_->Get<CanvasGroup>()->SetInteractable(false);
  popup_->Get<Animator>()->Play("MoveOut");
  popup_ = nullptr;
}

COMPONENT(LevelScreen, Component,
          FIELDS(table_, board_, stock_, waste_, undo_, combo_, chest_, shardBar_, title_, hud_, hurry_),
          METHODS(OpenLevel, OnUndoButtonClicked, OnRestartButtonClicked, OnHurried))
COMPONENT(LevelPopup, PopupBase, FIELDS((earned_, MayBeUnbound)),
          METHODS(OnCardsButtonClicked, OnUndoButtonClicked, OnAgainButtonClicked, OnNextButtonClicked))

}  // namespace Quorvel
