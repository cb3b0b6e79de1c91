#include "app/level/LevelParts.h"
#include "commands/TransformTweens.h"
#include "model/Cast.h"
#include "view/EffectsRoot.h"

namespace Quorvel {

using View::CardView;

void LevelWaste::Reset() {
  WasteView::Reset();
  cardsMovingHere_.clear();
  leavingCards_.clear();
}

Routine LevelWaste::Show(std::shared_ptr<const Result::WasteResult> result) {
  if (const auto destroyed = Cast<const Result::DestroyCards>(result)) {
    leavingCards_.insert(destroyed->CardIds.begin(), destroyed->CardIds.end());
    if (cardsMovingHere_.empty()) DiscardLeavingCards();
  } else if (const auto wildcard = Cast<const Result::DrawWildcard>(result)) {
    if (CardView* card = CreateCard(*wildcard->Card)) {
      card->Object().SetActive(true);
      card->ShowShowCard(false);
      HideExceptTop();
    }
  }
  co_return;
}

CardView* LevelWaste::CreateCard(const Card& cardData, std::optional<int> cardIndex) {
  CardView* card = WasteView::CreateCard(cardData, cardIndex);
  if (card) card->InitPositionAndRotation(GetCardPosition(), glm::vec3(0));
  return card;
}

CardView* LevelWaste::RemoveCard(int cardId) {
  CardView* card = WasteView::RemoveCard(cardId);
  HideExceptTop();
  return card;
}

CommandDelegate LevelWaste::HideUntil(int cardId) {
  const Handle<LevelWaste> waste = this;
  return Commands::Sequence(
      Commands::Do([=] {
        if (waste) waste->cardsMovingHere_.erase(cardId);
      }),
      Commands::WaitWhile([=] { return waste && !waste->cardsMovingHere_.empty(); }, 120), Commands::Do([=] {
        if (!waste || !waste->HasCard(cardId)) return;
        for (const int id : waste->cardIds_) {
          if (id == cardId) break;
          if (CardView* card = waste->GetCard(id)) card->Object().SetActive(false);
        }
        waste->DiscardLeavingCards();
      }));
}

void LevelWaste::DiscardLeavingCards() {
  for (const int id : std::exchange(leavingCards_, {})) DiscardCard(id);
}

void LevelWaste::HideExceptTop() {
  for (const int id : cardIds_) {
    if (CardView* card = GetCard(id)) card->Object().SetActive(id == cardIds_.back());
  }
}

CardView::CuttingTools LevelWaste::PrepareForCut(int cardId) {
  SceneObject& effects = View::EffectsRoot(GetEngine());
  const auto make = [&](const TemplateRef& blueprint) -> Handle<SceneObject> {
    if (!blueprint) return nullptr;
    SceneObject& tool = blueprint->Instantiate(&effects);
    tool.SetPosition(anchor_->Position());
    return tool;
  };
  const Handle<SceneObject> flash = make(flashAnimation_), slice = make(sliceAnimation_);
  return {RemoveCard(cardId), slice, flash};
}

COMPONENT(LevelWaste, CardContainerCore, FIELDS(sliceAnimation_, flashAnimation_))

}  // namespace Quorvel
