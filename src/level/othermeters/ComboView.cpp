/*
 * Plays combo records on a bar of steps, with the reward's picture and a fire. StartCombo,
 * SetColors and SetOnFire change the state and end in UpdateView, which draws it anew. Rewards,
 * resets and reversals go through one queue, so they show in the order they came; new colours run
 * beside it, timed by the spark's flight. Init has to come before rewards, whose presentation
 * needs the stock and the undo view.
 */
#include "level/othermeters/ComboView.h"

#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "level/ComboViewNew.h"
#include "level/StockView.h"
#include "level/UndoView.h"
#include "model/Cast.h"
#include "presentation/audio/AudioController.h"
#include "view/children/CoinEffect.h"
#include "view/EffectsRoot.h"
#include "view/RecordGuard.h"

namespace Quorvel {

RECORD(ComboView::ChangableSprite, normalSprite, onFireSprite)
RECORD(ComboView::RewardAsset, reward, sprites)
RECORD(ComboView::BarAsset, barLength, xPos, fireXPos, fireWidth)
COMPONENT(ComboView, ViewCore,
          FIELDS(steps_, emptySprite_, redSprite_, blackSprite_, wildSprite_, rewardAssets_, barAssets_,
                 comboBar_, currentReward_, fire_, rewardsAnimator_, assetProvider_))

namespace {

using RewardKind = Result::ComboRewardKind;

}  // namespace

void ComboView::Init(Handle<StockView> stock, Handle<UndoView> undo) {
  stock_ = stock;
  undo_ = undo;
}

void ComboView::SetConstraints(GameConstraints constraints) {
  BaseComboView::SetConstraints(constraints);
  Object().SetActive(!Has(constraints, GameConstraints::NoComboView));
}

void ComboView::Reset() {
  StopRoutines();
  // Drops what was still waiting, or an old reward would start a combo on the emptied bar.
  queue_.reset();
  SetOnFire(false);
  StartCombo(0, {});
}

void ComboView::SetOnFire(bool onFire) {
  onFire_ = onFire;
  AudioController::Instance().SetOnFire(onFire);
  fire_->ResetTriggers();
  // The trigger's name carries the bar's length, kept within 4 to 6: 3 steps give "OnFire 4", 5
  // give "OnFire 5", 8 give "OnFire 6". So a new length has to be set before the fire is lit.
  fire_->SetTrigger(onFire ? fmt::format("OnFire {}", std::clamp<std::size_t>(colors_.size(), 4, 6))
                           : "On Fire Stop");
  UpdateView();
}

std::optional<glm::vec3> ComboView::GetNextStepPosition(int index, int) const {
  if (Has(gameConstraints_, GameConstraints::NoComboView)) return {};
  // The first unlit step: with red, black and two unassigned that is index 2.
  const auto next = std::ranges::find(colors_, ComboColor::Unassigned) - colors_.begin();
  const auto step = static_cast<std::size_t>(index < 0 ? next : index);
  if (step >= steps_.size()) return {};
  return steps_[step]->Object().Position();
}

void ComboView::StartCombo(int length, const std::vector<RewardKind>& rewards) {
  // Marks sparks in flight as belonging to an earlier combo; ShowIncreaseCombo compares this
  // number when they land.
  ++combo_;
  reward_ = rewards.empty() ? RewardKind::Gold : rewards.front();
  colors_.assign(static_cast<std::size_t>(length), ComboColor::Unassigned);
  UpdateView();
}

void ComboView::SetColors(const std::vector<ComboColor>& colors) {
  ++combo_;
  const std::size_t length = colors_.size();
  colors_ = colors;
  // The bar keeps its length whatever comes in: on 5 steps, two colours leave three unassigned,
  // and an empty list puts out all five.
  colors_.resize(length, ComboColor::Unassigned);
  UpdateView();
}

void ComboView::UpdateView() {
  for (std::size_t i = 0; i < steps_.size(); ++i) {
    steps_[i]->Object().SetActive(i < colors_.size());
    if (i >= colors_.size()) continue;
    steps_[i]->SetSprite(colors_[i] == ComboColor::Unassigned ? emptySprite_
                         : colors_[i] == ComboColor::Red      ? redSprite_.GetSprite(onFire_)
                         : colors_[i] == ComboColor::Black    ? blackSprite_.GetSprite(onFire_)
                                                              : wildSprite_.GetSprite(onFire_));
  }
  const auto asset = std::ranges::find(rewardAssets_, reward_, &RewardAsset::reward);
  currentReward_->SetSprite(asset == rewardAssets_.end() ? nullptr : asset->sprites.GetSprite(onFire_));
  const auto bar = std::ranges::find(barAssets_, static_cast<int>(colors_.size()), &BarAsset::barLength);
  // A length without an entry leaves the bar and the fire where they last stood.
  if (bar == barAssets_.end()) return;
  comboBar_->SetAnchoredPosition({bar->xPos, comboBar_->AnchoredPosition().y});
  UiRect& fire = *UiRect::Of(fire_->Object());
  fire.SetAnchoredPosition({bar->fireXPos, fire.AnchoredPosition().y});
  fire.SetSizeDelta({bar->fireWidth, fire.SizeDelta().y});
}

void ComboView::OnFrame() {
  // A finished queue is let go; DoCommand makes another when it needs one.
  if (queue_ && queue_->Update(GetEngine().DeltaTime())) queue_.reset();
}

// --- records

Routine ComboView::Show(Record<Result::ComboResult> result) {
  if (Has(gameConstraints_, GameConstraints::NoComboView)) return Commands::EmptyCoroutine();
  return View::PlayRecord<0, &ComboView::ShowInitCombo, &ComboView::ShowIncreaseCombo,
                          &ComboView::ShowResetCombo, &ComboView::ShowRewardCombo,
                          &ComboView::ShowReverseIncreaseCombo, &ComboView::ShowReverseResetCombo,
                          &ComboView::ShowReverseRewardCombo>(*this, result);
}

Routine ComboView::ShowInitCombo(Record<Result::InitCombo> result) {
  SetOnFire(false);
  StartCombo(result->ComboLength, result->NextRewards);
  co_return;
}

Routine ComboView::ShowIncreaseCombo(Record<Result::IncreaseCombo> result) {
  // Runs beside the queue, where PresentReward may already be waiting for this very colour.
  Commands::RunOn(Commands::DelayedAction(SparkFlight,
                                          [=, this, combo = combo_] {
                                            // NextIndex counts from 1: 3 lights the step at index
                                            // 2. A 0 wraps round to a huge index, which the range
                                            // check turns away.
                                            const auto step = static_cast<std::size_t>(result->NextIndex - 1);
                                            if (combo != combo_ || step >= colors_.size()) return;
                                            colors_[step] = result->CardColor;
                                            UpdateView();
                                          }),
                  *this);
  co_return;
}

Routine ComboView::ShowResetCombo(Record<Result::ResetCombo>) {
  DoCommand(Commands::Do([this] {
    SetOnFire(false);
    SetColors({});
  }));
  co_return;
}

Routine ComboView::ShowReverseIncreaseCombo(Record<Result::ReverseIncreaseCombo> result) {
  // SetColors raises combo_ too, so a spark still in flight can't light a step that was taken
  // back.
  DoCommand(Commands::Do([=, this] { SetColors(result->CardColors); }));
  co_return;
}

Routine ComboView::ShowReverseResetCombo(Record<Result::ReverseResetCombo> result) {
  DoCommand(Commands::Do([=, this] {
    SetOnFire(result->ComboChainCount > 0);
    SetColors(result->CardColors);
  }));
  co_return;
}

Routine ComboView::ShowRewardCombo(Record<Result::RewardCombo> result) {
  ReportCombo(*result);
  // The presentation waits in the queue, so two rewards in quick succession show one after the
  // other.
  DoCommand(undo_->BlockForLongProcess(
      Commands::Coroutine([=, this] { return View::GuardRecord(PresentReward(result), result->Kind); })));
  co_return;
}

Routine ComboView::ShowReverseRewardCombo(Record<Result::ReverseRewardCombo> result) {
  // The cards go back first, and the combo that earned them returns after that. Either result may
  // be null.
  for (const auto& cards : {result->CardsResult, result->AdditionalCardsResult}) {
    if (cards) DoCommand(Commands::Await(stock_->ShowReverseAddComboCards(cards)));
  }
  DoCommand(Commands::Do([=, this] {
    StartCombo(result->ComboLength, result->NextRewards);
    SetOnFire(result->ComboChainCount > 0);
  }));
  co_return;
}

void ComboView::DoCommand(CommandDelegate command) {
  if (!queue_) queue_ = std::make_unique<CommandQueue>();
  queue_->Enqueue(std::move(command));
}

// --- the reward

void ComboView::ShowGold(const Result::RewardCombo& result) {
  PlayAudio(result.ComboChainCount > 0 ? SoundEffectType::ComboRewardDoubleExtraGold
                                       : SoundEffectType::ComboRewardExtraGold);
  rewardsAnimator_->SetTrigger(result.ComboChainCount < 2 ? "ComboRewardGold1" : "ComboRewardGold2");
  const auto gold = Cast<const Result::AddGold>(result.RewardResult);
  // A result that isn't gold, or a missing effect, leaves just the sound and the animation.
  if (!gold || !assetProvider_->CoinEffectUI()) return;
  SceneObject& coins = assetProvider_->CoinEffectUI()->Instantiate(&View::EffectsRoot(GetEngine()));
  coins.SetPosition(currentReward_->Object().Position());
  coins.Get<View::CoinEffect>()->InitAndPlay(this, gold->addedGold);
}

Routine ComboView::PresentReward(Record<Result::RewardCombo> result) {
  // The last colour may still be on its way; StartCombo would make it stale, and the full bar
  // would never be seen.
  co_yield Commands::WaitWhile(
      [this] { return !colors_.empty() && colors_.back() == ComboColor::Unassigned; }, 60);
  // Read before StartCombo, which may move the bar: the cards leave from where the reward was
  // earned.
  const glm::vec3 place = currentReward_->Object().Position();
  StartCombo(result->NextComboLength, result->NextRewards);
  SetOnFire(result->ComboChainCount > 0);
  if (result->Reward == RewardKind::Gold) {
    ShowGold(*result);
    co_return;
  }
  co_yield Commands::PulsateScale(ToScaleRef(currentReward_->Object()), 0.3f, 0.3);
  const auto cards = Cast<const Result::AddComboCards>(result->RewardResult);
  if (!cards) co_return;
  PlayCardsReward(result->Reward == RewardKind::Wildcard, result->ComboChainCount > 0);
  // One entry for each card, all at the reward's old place.
  std::vector<View::SpawnInfo> spawns(cards->PositionedCards.size(), {glm::vec2(place), 0, glm::vec3(0.4f)});
  co_yield Commands::Parallel(Commands::Await(stock_->HideBuyCards()),
                              Commands::Await(stock_->ShowAddComboCards(cards, std::move(spawns), 1)));
}

}  // namespace Quorvel
