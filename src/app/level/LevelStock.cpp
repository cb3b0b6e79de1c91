#include "app/level/LevelParts.h"
#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "commands/ValueTweens.h"
#include "core/types/Sounds.h"
#include "model/Cast.h"
#include "view/AssetProvider.h"
#include "view/BoardLayout.h"
#include "view/effects/RemainingCardsEffect.h"

namespace Quorvel {

using View::BetweenCards;
using View::CardView;

void LevelStock::Init(Handle<View::BoardLayout> board, Handle<View::WasteView> waste,
                      Handle<LevelUndo> undo) {
  board_ = board;
  waste_ = waste;
  undo_ = undo;
}

CardView* LevelStock::CreateCard(const Card& cardData, std::optional<int> cardIndex) {
  CardView* view = StockView::CreateCard(cardData, cardIndex);
  if (view) view->InitPositionAndRotation(GetCardPosition(), glm::vec3(0));
  return view;
}

glm::vec3 LevelStock::GetOffset(int index) const {
  const auto count = static_cast<float>(cardIds_.size());
  const float step =
      baseOffsetPerCard_ * std::min(count, static_cast<float>(maxBaseOffsetCards_)) / std::max(count, 1.f);
  return {step * (count - 1 - static_cast<float>(index)), 0, -0.01f * static_cast<float>(index)};
}

Routine LevelStock::Show(Record<Result::StockResult> result) {
  if (auto cards = Cast<const Result::InitStock>(result)) return ShowInitStock(cards);
  if (auto cards = Cast<const Result::DrawNewCards>(result)) return ShowDrawNewCards(cards);
  if (auto card = Cast<const Result::AssignCard>(result)) return ShowAssignCard(card);
  if (auto card = Cast<const Result::DrawCard>(result)) return ShowDrawCard(card);
  if (auto card = Cast<const Result::ReverseDrawCard>(result)) return ShowReverseDrawCard(card);
  if (auto card = Cast<const Result::RemoveCard>(result)) return ShowDestroyCard(card);
  if (auto card = Cast<const Result::ReverseRemoveCard>(result)) return ShowReverseDestroyCard(card);
  if (auto cards = Cast<const Result::RewardRemainingCards>(result)) return ShowRewardRemainingCards(cards);
  return Commands::EmptyCoroutine();
}

// --- the pile

void LevelStock::CloseUp() {
  for (std::size_t i = 0; i < cardIds_.size(); ++i) {
    if (CardView* card = GetCard(cardIds_[i])) {
      card->InitPositionAndRotation(GetCardPositionByIndex(static_cast<int>(i)), glm::vec3(0));
    }
  }
}

void LevelStock::CloseUpSmoothly(const Cards& alreadyIn) {
  for (int i = 0; std::cmp_less(i, cardIds_.size()); ++i) {
    CardView* card = GetCardByIndex(i);
    if (card && std::ranges::count(alreadyIn, Handle<CardView>(card)) > 0) {
      card->InitPositionAndRotation(GetCardPositionByIndex(i), glm::vec3(0));
    } else {
      MoveToPlace(i);
    }
  }
}

void LevelStock::MoveToPlace(int index) {
  CardView* card = GetCardByIndex(index);
  if (!card) return;
  const glm::vec3 place = GetCardPositionByIndex(index);
  card->AddCommands({Commands::MoveTo(card->Object(), place, 0.2, Ease::InOutSin(), true)});
}

LevelStock::Cards LevelStock::All() const {
  const std::vector<CardView*> all = GetAllCards();
  return {all.begin(), all.end()};
}

LevelStock::Cards LevelStock::PutBelow(const std::vector<Card*>& cards) {
  Cards made;
  for (const Card* card : cards) made.insert(made.begin(), CreateCard(*card, 0));
  CloseUp();
  return made;
}

LevelStock::Cards LevelStock::Insert(const std::vector<PositionedCard>& cards) {
  Cards made;
  for (const auto& [card, index] : cards) made.insert(made.begin(), CreateCard(*card, index));
  return made;
}

CommandDelegate LevelStock::WaitForCard(int cardId) {
  return Commands::Sequence(Commands::WaitWhile([this, cardId] {
                              return !HasCard(cardId) && undo_->IsLockedForCriticalLongProcess();
                            }),
                            Commands::WaitWhile([this, cardId] { return !HasCard(cardId); }, 120));
}

// One after the other from below the screen.
CommandDelegate LevelStock::Throw(Cards cards, double delay) {
  return Commands::Do([cards = std::move(cards), delay] {
    for (std::size_t i = 0; i < cards.size(); ++i) {
      if (cards[i]) cards[i]->ShowCardAddedToStock(static_cast<float>(static_cast<double>(i) * delay));
    }
  });
}

// --- dealing and drawing

Routine LevelStock::ShowInitStock(Record<Result::InitStock> result) {
  if (result->Cards.empty()) co_return;
  const Cards cards = PutBelow(result->Cards);
  const auto count = static_cast<float>(cards.size());
  co_yield Commands::Parallel(
      Commands::PlayAudio(SoundEffectType::DealStockCards, {.Time = 1.2f - 0.08f * count}),
      Throw(cards, BetweenCards));
}

Routine LevelStock::ShowDrawNewCards(Record<Result::DrawNewCards> result) {
  const Cards cards = PutBelow(result->Cards);
  co_yield Throw(cards, BetweenCards);
  co_yield Commands::WaitForSeconds(1.2);
}

Routine LevelStock::ShowAssignCard(Record<Result::AssignCard> result) {
  co_yield WaitForCard(result->Card->Id);
  if (CardView* card = GetCard(result->Card->Id)) assetProvider_->SetCardData(*card, *result->Card, false);
}

Routine LevelStock::ShowDrawCard(Record<Result::DrawCard> result) {
  PlayRandomAudio(SoundEffectType::DrawCard);
  co_yield WaitForCard(result->CardId);
  CardView* card = RemoveCard(result->CardId);
  if (!card) co_return;
  waste_->AddCard(*card);
  co_yield Commands::Parallel(
      Commands::Await(card->ShowDrawCard(waste_)),
      Commands::Sequence(Commands::WaitForSeconds(0.1), Commands::Do([this] { CloseUpSmoothly({}); }),
                         Commands::WaitForSeconds(0.2)));
}

Routine LevelStock::ShowReverseDrawCard(Record<Result::ReverseDrawCard> result) {
  CardView* card = waste_->RemoveCard(result->CardId);
  if (!card) co_return;
  card->Object().SetActive(true);
  AddCard(*card);
  co_yield Commands::Parallel(Commands::Await(card->ShowReverseDrawCard(this)),
                              Commands::Do([this, id = result->CardId] {
                                for (std::size_t i = 0; i + 1 < cardIds_.size(); ++i) {
                                  if (cardIds_[i] != id) MoveToPlace(static_cast<int>(i));
                                }
                              }),
                              Commands::WaitForSeconds(0.2));
}

// --- cards that other cards take away or bring

Routine LevelStock::ShowDestroyCard(Record<Result::RemoveCard> result) {
  co_yield WaitForCard(result->Card->Id);  // a combo may just bring it
  PlayRandomAudio(SoundEffectType::DrawCard);
  Handle<CardView> card = RemoveCard(result->Card->Id);
  if (!card) co_return;
  if (result->ShowCard) {
    assetProvider_->SetCardData(*card, *result->Card, false);
    card->ShowShowCard(false);
    co_yield Commands::WaitForSeconds(0.8);
  }
  if (card) co_yield card->AlphaTo(0, 0.3f, false);
  if (card) card->Object().Destroy();
  CloseUpSmoothly({});
}

Routine LevelStock::ShowReverseDestroyCard(Record<Result::ReverseRemoveCard> result) {
  if (CardView* card = CreateCard(*result->Card)) card->Object().SetActive(true);
  CloseUp();
  co_return;
}

Routine LevelStock::ShowAddComboCards(Record<Result::AddComboCards> result,
                                      std::vector<View::SpawnInfo> spawnInfo, float movementScale) {
  constexpr float duration = 1.21f, between = 1.f / 12;
  const Cards made = Insert(result->PositionedCards);
  for (const Handle<CardView>& card : made) {
    if (!card) continue;
    const auto at = std::ranges::find(cardIds_, card->CardId()) - cardIds_.begin();
    card->InitPositionAndRotation(GetCardPositionByIndex(static_cast<int>(at)), glm::vec3(0));
  }
  const Cards all = All();
  float beforeShift = 0;
  for (std::size_t i = 0; i < made.size() && i < spawnInfo.size(); ++i) {
    if (!made[i]) continue;
    const float delay = static_cast<float>(i) * between;
    beforeShift = made[i]->ShowCardAddedFromCombo(all, spawnInfo[i].pos, spawnInfo[i].rotationZ,
                                                  duration - delay, spawnInfo[i].scale, delay, movementScale);
  }
  co_yield Commands::WaitForSecondsSafe(beforeShift * 0.9f);
  CloseUpSmoothly(made);
  co_yield Commands::WaitForSecondsSafe(duration - beforeShift * 0.9f);
}

Routine LevelStock::ShowReverseAddComboCards(Record<Result::ReverseAddComboCards> result) {
  for (const int id : result->CardIds) DiscardCard(id);
  CloseUpSmoothly({});
  co_return;
}

// --- the end of a won level

Routine LevelStock::ShowRewardRemainingCards(Record<Result::RewardRemainingCards> result) {
  co_yield undo_->WaitForProcessing();
  co_yield Commands::WaitForSeconds(0.8);
  CommandList leaves;
  const auto sum = std::make_shared<int>(0);
  for (const auto& reward : result->CardRewards) {
    const int id = reward.card->Id;
    leaves.push_back(Commands::Sequence(
        Commands::WaitForSecondsSafe(0.12 * static_cast<double>(leaves.size())),
        Commands::PlayAudio(SoundEffectType::WinRemainingCard),
        Commands::Coroutine([=, this, gold = reward.addGold] { return ShowRemainingCard(id, gold, sum); })));
  }
  co_yield Commands::Parallel(std::move(leaves));
}

Routine LevelStock::ShowRemainingCard(int cardId, std::shared_ptr<Result::AddGold> gold,
                                      std::shared_ptr<int> goldSoFar) {
  // The last combo's reward may still be on its way, and the others make room for it.
  co_yield Commands::WaitWhile(
      [=, this] {
        return !waste_->HasCard(cardId) && (!HasCard(cardId) || GetCard(cardId)->IsMainUpdating());
      },
      90);
  View::CardContainerCore* place =
      HasCard(cardId) ? static_cast<View::CardContainerCore*>(this) : waste_.Get();
  const Handle<CardView> card = place->HasCard(cardId) ? place->RemoveCard(cardId) : nullptr;
  if (!card) co_return;
  for (const CardView* played : waste_->GetAllCards()) played->Object().SetActive(false);
  SceneObject& object = assetProvider_->RemainingCardsEffect()->Instantiate();
  const Handle<SceneObject> effect = object;
  object.SetPosition(card->Object().Position());
  const auto* parts = object.Get<View::RemainingCardsEffect>();
  const Handle<Label> sum = parts->GoldText();
  *goldSoFar += gold ? gold->addedGold : 0;
  if (sum) sum->SetText(*goldSoFar > 0 ? fmt::format("+{}", *goldSoFar) : "");
  card->Object().SetParent(parts->AnimationPivot().Get());
  co_yield Commands::WaitForSeconds(0.25);  // the new sum begins to grow
  if (lastSum_) lastSum_->Object().SetActive(false);
  lastSum_ = sum;
  if (gold) gold->isShown = true;
  co_yield Commands::WaitForSeconds(0.1);
  if (card) {
    co_yield Commands::Parallel(card->AlphaTo(0, 0.15f, false),
                                Commands::ChangeTo(card->AlphaRef(), 0, 0.15f));  // what its front shows
  }
  co_yield Commands::WaitForSeconds(1);
  if (effect) effect->Destroy();
}

COMPONENT(LevelStock, CardContainerCore, FIELDS(baseOffsetPerCard_, maxBaseOffsetCards_))

}  // namespace Quorvel
