#include "app/level/LevelParts.h"

#include "commands/CommandBehaviour.h"
#include "commands/Curves.h"
#include "commands/TransformTweens.h"
#include "commands/ValueTweens.h"
#include "core/services/Audio.h"
#include "core/types/Sounds.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/template/Template.h"
#include "model/Cast.h"
#include "view/EffectsRoot.h"

namespace Quorvel {
namespace {

constexpr float CoinFlight = 0.6f;

}  // namespace

// --- undo

void LevelUndo::Reset() {
  UndoView::Reset();
  isAllowed_ = isOver_ = false;
  Refresh();
}

Routine LevelUndo::Show(std::shared_ptr<const Result::UndoResult> result) {
  const auto refusal = Cast<const Result::UndoNotAllowed>(result);
  isOver_ |= refusal && refusal->EndGame;
  isAllowed_ = Is<Result::UndoAllowed>(result) && !isOver_;
  Refresh();
  co_return;
}

void LevelUndo::SetIsBlockedForLongProcess(bool isBlocked) {
  UndoView::SetIsBlockedForLongProcess(isBlocked);
  Refresh();
}

void LevelUndo::ShowHint() {
  if (!undoButton_ || !undoButton_->Interactable()) return;
  Commands::RunOn(Commands::Await(Commands::PlayScaleHighlight(undoButton_->Object(), 0.45f)), *this);
}

void LevelUndo::Refresh() {
  if (undoButton_) undoButton_->SetInteractable(isAllowed_ && !IsBlockedForLongProcess());
}

// --- combo

void LevelCombo::Reset() {
  BaseComboView::Reset();
  SetLength(0);
}

std::optional<glm::vec3> LevelCombo::GetNextStepPosition(int comboIndex, int) const {
  const auto step = static_cast<std::size_t>(std::max(comboIndex, 0));
  if (step >= steps_.size() || !steps_[step]) return {};
  return steps_[step]->Object().Position();
}

void LevelCombo::SetLength(int length) {
  length_ = length;
  ++row_;
  for (std::size_t i = 0; i < steps_.size(); ++i) {
    steps_[i]->Object().SetActive(std::cmp_less(i, length));
  }
  Light(0);
}

void LevelCombo::Light(int count) {
  for (std::size_t i = 0; i < steps_.size(); ++i) {
    SceneObject* flame = steps_[i]->Object().Find("flame");
    const bool isLit = std::cmp_less(i, count);
    if (!flame || flame->ActiveSelf() == isLit) continue;
    flame->SetActive(isLit);
    if (isLit) {
      Queue(*flame,
            {Commands::Do([flame = Handle<SceneObject>(flame)] { flame->SetLocalScale(glm::vec3(0)); }),
             Commands::ScaleTo(*flame, 1, 0.3, Ease::OutBack())});
    }
  }
}

Routine LevelCombo::Show(std::shared_ptr<const Result::ComboResult> result) {
  const auto count = [](const std::vector<ComboColor>& colors) {
    return static_cast<int>(
        std::ranges::count_if(colors, [](ComboColor color) { return color != ComboColor::Unassigned; }));
  };
  if (const auto step = Cast<const Result::IncreaseCombo>(result)) {
    // When the spark of the played card arrives.
    Commands::RunOn(Commands::DelayedAction(2.0 / 3,
                                            [this, next = step->NextIndex, row = row_] {
                                              if (row == row_) Light(next);
                                            }),
                    *this);
    return Commands::EmptyCoroutine();
  }
  ++row_;  // no spark on its way lights this one
  if (const auto start = Cast<const Result::InitCombo>(result)) {
    SetLength(start->ComboLength);
  } else if (Is<const Result::ResetCombo>(result)) {
    Light(0);
  } else if (const auto undone = Cast<const Result::ReverseIncreaseCombo>(result)) {
    Light(count(undone->CardColors));
  } else if (const auto restored = Cast<const Result::ReverseResetCombo>(result)) {
    Light(count(restored->CardColors));
  } else if (const auto reward = Cast<const Result::RewardCombo>(result)) {
    return ShowReward(reward);
  } else if (const auto revoked = Cast<const Result::ReverseRewardCombo>(result)) {
    SetLength(revoked->ComboLength);
    Light(revoked->ComboLength);
    if (revoked->AdditionalCardsResult)
      return stock_->ShowReverseAddComboCards(revoked->AdditionalCardsResult);
  }
  return Commands::EmptyCoroutine();
}

Routine LevelCombo::ShowReward(std::shared_ptr<const Result::RewardCombo> result) {
  co_yield Commands::WaitForSeconds(0.75);
  Light(length_);
  co_yield Commands::Await(Commands::PlayScaleHighlight(Object(), 0.35f));
  const auto cards = Cast<const Result::AddComboCards>(result->AdditionalRewardResult);
  const glm::vec3 place = Object().Position();
  SetLength(result->NextComboLength);
  if (!cards) co_return;
  PlayAudio(SoundEffectType::WinStreakJugglingWildcardBoostMove);
  std::vector<View::SpawnInfo> spawns(cards->PositionedCards.size(), {glm::vec2(place), 0, glm::vec3(0.4f)});
  co_yield Commands::Await(stock_->ShowAddComboCards(cards, std::move(spawns), 1));
}

// --- gold

void LevelChest::Reset() {
  ++takenBack_;
  SetGold(0);
}

Routine LevelChest::Show(std::shared_ptr<const Result::ChestResult> result) {
  if (const auto gold = Cast<const Result::AddGold>(result)) {
    const auto arrive = [this, total = gold->totalGold, takenBack = takenBack_] {
      if (takenBack == takenBack_) SetGold(std::max(total, gold_));
    };
    // Gold of special cards and left ones counts when the player has seen where it comes from.
    const bool isSeenFirst =
        gold->addedType == ChestGoldType::GoldSpecial || gold->addedType == ChestGoldType::StockReward;
    Commands::RunOn(
        Commands::Sequence(Commands::WaitWhile([=] { return isSeenFirst && !gold->isShown; }, 600),
                           Commands::DelayedAction(CoinFlight, arrive)),
        *this);
  } else if (const auto undone = Cast<const Result::ReverseAddGold>(result)) {
    ++takenBack_;
    SetGold(undone->totalGold);
  }
  return Commands::EmptyCoroutine();
}

// Counts up to larger amounts.
void LevelChest::SetGold(int gold) {
  gold_ = gold;
  counting_.Stop();
  const Ref<float> shown([this] { return shown_; },
                         [this](const float& amount) {
                           shown_ = amount;
                           if (amount_) amount_->SetText(fmt::format("{:.0f}", amount));
                         });
  const float step = static_cast<float>(gold) - shown_;
  if (step < 20) return shown.SetValue(static_cast<float>(gold));
  counting_ = Commands::RunOn(
      Commands::ChangeTo(shown, static_cast<float>(gold), std::min(step / 100, 1.5f), Ease::OutSin()), *this);
}

void LevelChest::ShowGoldTransition(const glm::vec3& position, const glm::quat&, SpriteRef sprite, bool) {
  SceneObject& coin = GetEngine().CreateObject("coin", &View::EffectsRoot(GetEngine()));
  auto& picture = coin.Add<SpriteRenderer>();
  picture.SetSprite(sprite ? std::move(sprite) : coin_->GetSprite());
  picture.SetSize(glm::vec2(0.5f));
  picture.SetSorting({.SortingLayer = "Top", .Order = 10});
  coin.SetPosition({position.x, position.y, -5});
  const Handle<SceneObject> flying = coin, target = coin_->Object();
  Commands::RunOn(Commands::Sequence(Commands::MoveOnCurve(flying, target->Position(), CoinFlight),
                                     Commands::Destroy(flying),
                                     Commands::Await(Commands::PlayScaleHighlight(target, 0.3f))),
                  *this);
}

COMPONENT(LevelUndo, ViewCore, FIELDS(undoButton_))
COMPONENT(LevelCombo, ViewCore, FIELDS(steps_))
COMPONENT(LevelChest, ViewCore, FIELDS(coin_, amount_))
COMPONENT(LevelShardBar, ViewCore)

}  // namespace Quorvel
