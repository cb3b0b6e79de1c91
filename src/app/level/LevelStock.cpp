#include "app/level/LevelParts.h"
#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"
#include "engine/Engine.h"
#include "model/Cast.h"
#include "view/AssetProvider.h"
#include "view/BoardLayout.h"
#include "view/children/MagicDieCardView.h"
#include "view/children/StockModifierCardView.h"
#include "view/effects/RemainingCardsEffect.h"
#include "view/helpers/AnimProxy.h"

namespace Quorvel {

using View::CardView;

namespace {

constexpr double BetweenCards = 0.07;

}  // namespace

void LevelStock::Init(Handle<View::BoardLayout> board, Handle<View::WasteView> waste,
                      Handle<LevelUndo> undo) {
  board_ = board;
  waste_ = waste;
  undo_ = undo;
}

void LevelStock::Reset() { StockView::Reset(); }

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
  for (std::size_t i = 0; i < cardIds_.size(); ++i) {
    CardView* card = GetCard(cardIds_[i]);
    if (!card) continue;
    const glm::vec3 place = GetCardPositionByIndex(static_cast<int>(i));
    if (std::ranges::find(alreadyIn, Handle<CardView>(card)) != alreadyIn.end()) {
      card->InitPositionAndRotation(place, glm::vec3(0));
    } else {
      card->AddCommands({Commands::MoveTo(card->Object(), place, 0.2, Ease::InOutSin(), true)});
    }
  }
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

void LevelStock::Discard(const Card& card) {
  if (CardView* view = HasCard(card.Id) ? RemoveCard(card.Id) : nullptr) view->Object().Destroy();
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
  co_yield Commands::Parallel(
      Commands::Await(card->ShowReverseDrawCard(this)), Commands::Do([this, id = result->CardId] {
        for (std::size_t i = 0; i + 1 < cardIds_.size(); ++i) {
          CardView* other = GetCard(cardIds_[i]);
          if (!other || cardIds_[i] == id) continue;
          const glm::vec3 place = GetCardPositionByIndex(static_cast<int>(i));
          other->AddCommands({Commands::MoveTo(other->Object(), place, 0.2, Ease::InOutSin(), true)});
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
  Cards all;
  for (CardView* card : GetAllCards()) all.emplace_back(card);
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
  for (const int id : result->CardIds) {
    if (CardView* card = HasCard(id) ? RemoveCard(id) : nullptr) card->Object().Destroy();
  }
  CloseUpSmoothly({});
  co_return;
}

View::CardContainerCore* LevelStock::PlaceOf(const Result::Special& special) const {
  if (special.Location == SpecialLocation::Waste) return waste_.Get();
  return board_.Get();
}

std::function<void()> LevelStock::Lift(Cards cards, bool isLifted) const {
  return [cards = std::move(cards), isLifted] {
    for (const Handle<CardView>& card : cards) {
      if (!card) continue;
      if (isLifted) {
        card->BringUpFront();
      } else {
        card->BringDownToDefault();
      }
    }
  };
}

Routine LevelStock::ShowSpecial(Record<Result::Special> result) {
  if (auto modifier = Cast<const Result::StockModifier>(result)) {
    return undo_->BlockForLongSingleQueuedProcess(ShowStockModifier(modifier));
  }
  if (auto die = Cast<const Result::MagicDie>(result)) {
    return undo_->BlockForLongSingleQueuedProcess(ShowMagicDie(die));
  }
  return Commands::EmptyCoroutine();
}

Routine LevelStock::ShowStockModifier(Record<Result::StockModifier> result) {
  View::CardContainerCore* place = PlaceOf(*result);
  const Handle<CardView> card = place->GetCard(result->SpecialCard->Id);
  if (!card) co_return;
  card->SetPlayable();
  co_yield Commands::Await(card->WaitForRevealWhenHidden());
  co_yield Commands::Await(card->WaitForShowing());
  if (!card->IsBoosterCard()) co_yield Commands::WaitForSeconds(0.75);
  if (card->IsBoosterCard()) co_yield card->FadeBoosterDarkAway();
  if (!result->AddedCards.empty()) {
    const Handle<View::StockModifierCardView> face = card->GetChildView<View::StockModifierCardView>();
    const Cards made = Insert(result->AddedCards);
    CloseUpSmoothly(made);
    Cards all;
    for (CardView* one : GetAllCards()) all.emplace_back(one);
    Lift(all, true)();
    const float length = made.size() == 1 ? 1.f / 60 : 0.833f;
    const auto turn = [made](int index, Handle<Animator> flying) {
      const auto i = static_cast<std::size_t>(index);
      return i < made.size() && made[i] ? made[i]->ShowCardAddedFromStockModifier(flying)
                                        : Commands::EmptyCoroutine();
    };
    const Ref<float> alpha([] { return 1.f; },
                           [face](const float& value) {
                             if (face) face->SetAlpha(value);
                           });
    co_yield Commands::Await(card->WithBringingUpFront(
        Commands::Parallel(card->AlphaTo(0, length / 3, true),
                           Commands::ChangeTo(alpha, 0, length / 3, Ease::InOutSin()),
                           Commands::WaitForSeconds(length),
                           face ? Commands::Await(face->ShowNewCards(turn)) : Commands::None()),
        true, {}));
    if (place->HasCard(result->SpecialCard->Id)) {
      place->RemoveCard(result->SpecialCard->Id)->Object().Destroy();
    }
    Lift(all, false)();
  }
  for (const Card* removed : result->RemovedCards) Discard(*removed);
  CloseUpSmoothly({});
}

CommandDelegate LevelStock::ShowRoll(Record<Result::MagicDie> result, Handle<CardView> card) {
  const Handle<View::MagicDieCardView> die = card->GetChildView<View::MagicDieCardView>();
  if (result->RollResult == MagicDieRollResult::Gold) {
    return Commands::WaitForSeconds(View::MagicDieCardView::TimeToShowGoldInChest);
  }
  if (result->RollResult == MagicDieRollResult::Minus1) {
    CommandList takes;
    for (Card* removed : result->RemovedCards) {
      const Handle<CardView> target = HasCard(removed->Id) ? GetCard(removed->Id) : nullptr;
      takes.push_back(Commands::Sequence(Commands::Do([=] {
                                           if (target && die) die->MoveMinusAnimatorToCard(*target);
                                         }),
                                         Commands::WaitForSeconds(1.0 / 60), Commands::Do([=] {
                                           if (!target || !die || !die->MinusAnimProxy()) return;
                                           target->Object().SetParent(&die->MinusAnimProxy()->Object());
                                           target->Object().SetLocalPosition(glm::vec3(0));
                                         }),
                                         Commands::WaitForSeconds(217.0 / 60), Commands::Do([this, removed] {
                                           Handle<CardView> gone =
                                               HasCard(removed->Id) ? RemoveCard(removed->Id) : nullptr;
                                           CloseUpSmoothly({});
                                           if (gone) gone->AddCommands({Commands::WaitForSeconds(0.45)});
                                         }),
                                         Commands::WaitForSeconds(28.0 / 60), Commands::Do([=] {
                                           if (target) target->Object().Destroy();
                                           if (die && die->MinusCardAnimator())
                                             die->MinusCardAnimator()->Object().Destroy();
                                         })));
    }
    return Commands::Parallel(std::move(takes));
  }
  const Cards made = Insert(result->AddedCards);
  CloseUpSmoothly(made);
  Cards all;
  for (CardView* one : GetAllCards()) all.emplace_back(one);
  Lift(all, true)();
  const auto turn = [made](int index, Handle<Animator> flying) {
    const auto i = static_cast<std::size_t>(index);
    return i < made.size() && made[i] ? made[i]->ShowCardAddedFromStockModifier(flying)
                                      : Commands::EmptyCoroutine();
  };
  const Handle<SceneObject> news = die->NewCardsGO();
  return Commands::Sequence(
      Commands::Do([news] {
        if (!news) return;
        news->SetParent(nullptr);
        news->SetPosition({0, 2.5f, 0});
      }),
      Commands::WaitForSeconds(View::MagicDieCardView::TimeToCreatePlusCards),
      Commands::Coroutine([=] { return die ? die->ShowNewCards(turn) : Commands::EmptyCoroutine(); }),
      Commands::Do([news, down = Lift(all, false)] {
        if (news) news->Destroy();
        down();
      }));
}

Routine LevelStock::ShowMagicDie(Record<Result::MagicDie> result) {
  View::CardContainerCore* place = PlaceOf(*result);
  const Handle<CardView> card = place->GetCard(result->SpecialCard->Id);
  const Handle<View::MagicDieCardView> die = card ? card->GetChildView<View::MagicDieCardView>() : nullptr;
  if (!die) co_return;
  co_yield Commands::Await(card->WaitForRevealWhenHidden());
  co_yield Commands::WaitForSeconds(0.8);
  const Handle<SceneObject> cube = die->MagicDieGO();
  co_yield Commands::Parallel(
      Commands::Sequence(Commands::Do([=] { die->ShowCard(result->RollResult); }),
                         card->AlphaTo(0, 1.f / 60, false)),
      Commands::Sequence(
          Commands::WaitForSeconds(View::MagicDieCardView::GetTotalAnimationTime(result->RollResult)),
          Commands::Destroy(cube)),
      cube ? Commands::MoveTo(cube, {0, 0, -40}, View::MagicDieCardView::TimeToMove) : Commands::None(),
      ShowRoll(result, card));
  if (place->HasCard(result->SpecialCard->Id)) {
    place->RemoveCard(result->SpecialCard->Id)->Object().Destroy();
  }
}

Routine LevelStock::ShowReverseSpecial(Record<Result::ReverseSpecial> result) {
  co_yield View::ShowReverseSpecial(result, board_, waste_);
  std::vector<PositionedCard> added;
  std::vector<Card*> removed;
  if (const auto modifier = Cast<const Result::ReverseStockModifier>(result)) {
    added = modifier->AddedCards;
    removed = modifier->RemovedCards;
  } else if (const auto die = Cast<const Result::ReverseMagicDie>(result)) {
    added = die->AddedCards;
    removed = die->RemovedCards;
  }
  for (const Card* card : removed) Discard(*card);
  const Cards made = Insert(added);
  CloseUp();
  co_yield Throw(made, 0);
}

// --- the end of a won level

Routine LevelStock::ShowRewardRemainingCards(Record<Result::RewardRemainingCards> result) {
  co_yield undo_->WaitForProcessing();
  co_yield Commands::WaitForSeconds(0.8);
  CommandList leaves;
  for (const auto& reward : result->CardRewards) {
    const int id = reward.card->Id;
    const int gold = reward.addGold ? reward.addGold->addedGold : 0;
    leaves.push_back(Commands::Sequence(
        Commands::WaitForSecondsSafe(0.12 * static_cast<double>(leaves.size())),
        Commands::PlayAudio(SoundEffectType::WinRemainingCard),
        Commands::Coroutine([=, this]() -> Routine { return ShowRemainingCard(id, gold); })));
  }
  co_yield Commands::Parallel(std::move(leaves));
}

Routine LevelStock::ShowRemainingCard(int cardId, int gold) {
  View::CardContainerCore* place =
      HasCard(cardId) ? static_cast<View::CardContainerCore*>(this) : waste_.Get();
  const Handle<CardView> card = place->HasCard(cardId) ? place->RemoveCard(cardId) : nullptr;
  if (!card) co_return;
  SceneObject& object = assetProvider_->RemainingCardsEffect()->Instantiate();
  const Handle<SceneObject> effect = object;
  object.SetPosition(card->Object().Position());
  const auto* parts = object.Get<View::RemainingCardsEffect>();
  if (parts->GoldText()) parts->GoldText()->SetText(gold > 0 ? fmt::format("+{}", gold) : "");
  card->Object().SetParent(parts->AnimationPivot().Get());
  co_yield Commands::WaitForSeconds(0.35);
  if (card) co_yield card->AlphaTo(0, 0.15f, false);
  co_yield Commands::WaitForSeconds(1);
  if (effect) effect->Destroy();
}

COMPONENT(LevelStock, CardContainerCore, FIELDS(baseOffsetPerCard_, maxBaseOffsetCards_))

}  // namespace Quorvel
