#pragma once

#include "view/BaseView.h"
#include "view/CardView.h"

namespace Quorvel::View {

class AssetProvider;

// The cards of one place in the level, by id and in an order of their own. It owns them; `RemoveCard` hands a
// card to the caller. Missing or doubled ids are logged, and the call does nothing.
class CardContainerCore : public ViewCore {
  COMPONENT_BODY(CardContainerCore)
 public:
  void InitInput(IInputHandler* inputHandler) override;
  void Reset() override;

  // A dressed card that is still inactive: the caller places and shows it. Without an index it becomes the
  // last one.
  virtual CardView* CreateCard(const Card& cardData, std::optional<int> cardIndex = {});
  virtual CardView* RemoveCard(int cardId);
  void DiscardCard(int cardId);  // removes and destroys it, if it is here
  bool HasCard(int cardId) const { return cards_.contains(cardId); }
  bool HasCard(const CardView& card) const;
  void AddCard(CardView& card, std::optional<int> cardIndex = {});
  // What was taken out or thrown and belongs to no place any more. Reset ends what is left of it.
  void LetLoose(Handle<SceneObject> object) { loose_.push_back(object); }

  CardView* GetCard(int cardId) const;  // none when it is missing
  CardView* GetCardByIndex(int cardIndex) const;
  std::vector<CardView*> GetAllCards() const;
  const std::vector<int>& CardIds() const { return cardIds_; }

  // Where cards lie, in the space of the anchor's parent: the next or current card, or one of them.
  glm::vec3 GetCardPosition() const;
  glm::vec3 GetCardPosition(const Card& card) const { return GetCardPosition(card.Id); }
  glm::vec3 GetCardPosition(int cardId) const;
  glm::vec3 GetCardPositionByIndex(int index) const;
  float GetCardRotationZ() const;
  virtual glm::vec3 GetOffset() const = 0;  // from the anchor
  virtual glm::vec3 GetOffset(int index) const = 0;

  const std::shared_ptr<const AssetProvider>& GetAssetProvider() const { return assetProvider_; }
  const Handle<SceneObject>& Anchor() const { return anchor_; }

 protected:
  void OnWake() override;

  std::shared_ptr<const AssetProvider> assetProvider_;
  Handle<SceneObject> anchor_;
  std::map<int, Handle<CardView>> cards_;
  std::vector<int> cardIds_;
  IInputHandler* inputHandler_ = nullptr;

 private:
  std::vector<Handle<SceneObject>> loose_;
};

// Concrete containers name CardContainerCore as their base in the type table.
template <class ViewResult>
class CardContainer : public BaseView<ViewResult, CardContainerCore> {};

// The one that holds a special card.
CardContainerCore& PlaceOf(SpecialLocation location, BoardLayout& board, WasteView& waste);
// Puts a special card back whose play was undone, on the board or on the waste.
CommandDelegate ShowReverseSpecial(std::shared_ptr<const Result::ReverseSpecial> result,
                                   Handle<BoardLayout> board, Handle<WasteView> waste);

}  // namespace Quorvel::View
