#include "view/CardContainer.h"

#include "commands/extension/SceneObjectExtension.h"
#include "core/Assert.h"
#include "view/AssetProvider.h"
#include "view/BoardLayout.h"
#include "view/LevelViews.h"

namespace Quorvel::View {

COMPONENT(CardContainerCore, ViewCore, FIELDS(assetProvider_, anchor_))

void CardContainerCore::OnWake() {
  Assert::IsNotNull(assetProvider_, "assetProvider");
  if (assetProvider_) assetProvider_->Check();
}

void CardContainerCore::InitInput(IInputHandler* inputHandler) {
  Assert::IsNotNull(inputHandler, "inputHandler");
  inputHandler_ = inputHandler;
}

void CardContainerCore::Reset() {
  for (const auto& [id, card] : cards_) {
    Assert::IsNotNull(card, "card.Value != null");
    if (card) card->Object().Destroy();
  }
  cards_.clear();
  cardIds_.clear();
  Extension::DestroyAll(loose_);
}

CardView* CardContainerCore::CreateCard(const Card& cardData, std::optional<int> cardIndex) {
  Assert::IsNotNull(inputHandler_, "inputHandler");
  if (!anchor_ || !assetProvider_ || !assetProvider_->CardBlueprint()) return nullptr;
  SceneObject& object = assetProvider_->CardBlueprint()->Instantiate(anchor_.Get());
  object.SetParent(anchor_->Parent());
  object.SetName(fmt::format("Card: {}", cardData.Id));
  CardView* view = object.Get<CardView>();
  Assert::IsNotNull(view, "cardView");
  if (!view) {
    object.Destroy();
    return nullptr;
  }
  view->Init(inputHandler_, cardData.Id, cardData.IsFrontSideAlways, cardData.DistributedGold,
             cardData.DistributedShard);
  AddCard(*view, cardIndex);
  const auto lean = static_cast<float>(cardData.View.Rotation);  // by which its curtain hangs
  view->InitPositionAndRotation(object.LocalPosition(), {0, 0, cardData.IsFrontSideAlways ? -lean : lean});
  assetProvider_->SetCardData(*view, cardData, false);
  object.SetActive(false);
  return view;
}

CardView* CardContainerCore::RemoveCard(int cardId) {
  const auto found = cards_.find(cardId);
  Assert::IsTrue(found != cards_.end(), [&] { return fmt::format("HasCard({})", cardId); });
  if (found == cards_.end()) return nullptr;
  CardView* view = found->second.Get();
  cards_.erase(found);
  std::erase(cardIds_, cardId);
  return view;
}

void CardContainerCore::DiscardCard(int cardId) {
  if (CardView* card = HasCard(cardId) ? RemoveCard(cardId) : nullptr) card->Object().Destroy();
}

bool CardContainerCore::HasCard(const CardView& card) const {
  return std::ranges::any_of(cards_, [&](const auto& entry) { return entry.second == &card; });
}

void CardContainerCore::AddCard(CardView& card, std::optional<int> cardIndex) {
  const int id = card.CardId();
  const bool isNew = !HasCard(id) && !HasCard(card);
  Assert::IsTrue(isNew, [&] { return fmt::format("!HasCard({})", id); });
  if (!isNew) return;
  const int count = static_cast<int>(cardIds_.size());
  const int index = cardIndex.value_or(count);
  Assert::IsTrue(index >= 0 && index <= count, [&] { return fmt::format("card index {}", index); });
  cards_.emplace(id, &card);
  cardIds_.insert(cardIds_.begin() + std::clamp(index, 0, count), id);
}

CardView* CardContainerCore::GetCard(int cardId) const {
  const auto found = cards_.find(cardId);
  CardView* view = found == cards_.end() ? nullptr : found->second.Get();
  Assert::IsNotNull(view, [&] { return fmt::format("HasCard({})", cardId); });
  return view;
}

CardView* CardContainerCore::GetCardByIndex(int cardIndex) const {
  const bool isInside = cardIndex >= 0 && std::cmp_less(cardIndex, cardIds_.size());
  Assert::IsTrue(isInside, "cardIndex < cardIds.Count");
  return isInside ? GetCard(cardIds_[static_cast<std::size_t>(cardIndex)]) : nullptr;
}

std::vector<CardView*> CardContainerCore::GetAllCards() const {
  std::vector<CardView*> all;
  for (const auto& [id, card] : cards_) {
    if (card) all.push_back(card.Get());
  }
  return all;
}

glm::vec3 CardContainerCore::GetCardPosition() const {
  return (anchor_ ? anchor_->LocalPosition() : glm::vec3(0)) + GetOffset();
}

glm::vec3 CardContainerCore::GetCardPosition(int cardId) const {
  const auto found = std::ranges::find(cardIds_, cardId);
  return GetCardPositionByIndex(found == cardIds_.end() ? -1 : static_cast<int>(found - cardIds_.begin()));
}

glm::vec3 CardContainerCore::GetCardPositionByIndex(int index) const {
  return (anchor_ ? anchor_->LocalPosition() : glm::vec3(0)) + GetOffset(index);
}

float CardContainerCore::GetCardRotationZ() const { return anchor_ ? anchor_->LocalEulerAngles().z : 0; }

CardContainerCore& PlaceOf(SpecialLocation location, BoardLayout& board, WasteView& waste) {
  if (location == SpecialLocation::Waste) return waste;
  return board;
}

CommandDelegate ShowReverseSpecial(std::shared_ptr<const Result::ReverseSpecial> result,
                                   Handle<BoardLayout> board, Handle<WasteView> waste) {
  Assert::IsNotNull(result, "result");
  return Commands::Do([=] {
    if (!result || !result->SpecialCard || !board || !waste) return;
    const Card& special = *result->SpecialCard;
    CardView* view = PlaceOf(result->Location, *board, *waste).CreateCard(special);
    if (!view) return;
    view->Object().SetActive(true);
    if (result->Location == SpecialLocation::Waste) waste->HideExceptTop();
    if (special.BlockingMyselfCardIds.empty() || special.Constraint || special.IsFrontSideAlways ||
        result->IsShowable) {
      view->ShowShowCard(false);
    } else {  // the record that covers it again turns it down
      view->AppearOpen();
    }
  });
}

}  // namespace Quorvel::View
