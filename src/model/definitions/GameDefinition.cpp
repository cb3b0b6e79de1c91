#include "model/definitions/GameDefinition.h"

namespace Quorvel {

RECORD(WindCardDefinition::CloudDefinition::CloudViewData, PosX, PosY, ScaleX, ScaleY)
RECORD(WindCardDefinition::CloudDefinition, WindCardId, View)
RECORD(ConnectionRopeDefinition, Cards, Lengths)
RECORD(BoardDefinition, Cards, Clouds, ConnectedCardsChain, NextBoard)
RECORD(GameDefinitionLite, Name)
RECORD(GameDefinition::Data, Min, Max, Average, StdDev)
RECORD_OF(GameDefinition, GameDefinitionLite, Id, TargetData, TargetDouble, DataDict, DoubleDict, ArtVersion,
          IsFixed, CanWin, MadeByEditorVersion, IsInvalid, Board, FirstStockCardFixedValues,
          StockCardsFixedValues)

const JsonRules& SolitaireJsonSettings::Setting() {
  static const JsonRules rules{.OmitDefaults = true,
                               .TypeNames = true,
                               .TypePrefix = "Quorvel.Solitaire.Model.Internal.",
                               .TypeSuffix = ", Quorvel.Solitaire.Model"};
  return rules;
}

void BoardDefinition::Center() {
  for (BoardDefinition* board = this; board; board = board->NextBoard.get()) board->CenterThisBoard();
}

void BoardDefinition::CenterThisBoard() {
  if (Cards.empty()) return;
  double left = Cards.front()->View.PosX, right = left;
  double bottom = Cards.front()->View.PosY, top = bottom;
  for (const auto& card : Cards) {
    left = std::min(left, card->View.PosX);
    right = std::max(right, card->View.PosX);
    bottom = std::min(bottom, card->View.PosY);
    top = std::max(top, card->View.PosY);
  }
  const double x = (left + right) * 0.5, y = (bottom + top) * 0.5;
  const auto move = [&](auto& view) {
    view.PosX -= x;
    view.PosY -= y;
  };
  for (const auto& card : Cards) {
    move(card->View);
    if (card->IsMovingCard) {
      for (const auto& mark : card->markedCardDefinations) move(mark->View);
    }
  }
  for (auto& cloud : Clouds) move(cloud.View);
}

std::shared_ptr<BoardDefinition> BoardDefinition::ShallowClone() const {
  auto clone = std::make_shared<BoardDefinition>(*this);
  for (BoardDefinition* board = clone.get(); board->NextBoard; board = board->NextBoard.get())
    board->NextBoard = std::make_shared<BoardDefinition>(*board->NextBoard);
  clone->Center();  // the marks count for the centre
  for (BoardDefinition* board = clone.get(); board; board = board->NextBoard.get())
    std::erase_if(board->Cards, [](const auto& card) { return card->IsMovingCardMark; });
  return clone;
}

namespace {

CardFeatures FeatureOf(const CardDefinition& card) {
  using Curtain = CardDefinition::CurtainType;
  using Chain = ValueCardDefinition::ChainType;
  if (const auto* wild = Cast<WildCardDefinition>(&card)) {
    if (wild->IsColoredWildCard()) return CardFeatures::WildcardColor;
    if (wild->IsSuitOnlyCard()) return CardFeatures::SuitOnlyCard;
    return wild->DestroyAmount > 0 ? CardFeatures::DestroyerCard : CardFeatures::Wildcard;
  }
  switch (card.Kind) {
    case CardKind::Bomb:
      return CardFeatures::Bomb;
    case CardKind::ClearCards:
      return Cast<ClearCardsCardDefinition>(&card)->Type == ClearCardsType::MagicWand ? CardFeatures::Wand
                                                                                      : CardFeatures::Arrow;
    case CardKind::StockModifier:
      return CardFeatures::Add;
    case CardKind::Wind:
      return CardFeatures::Cloud;
    case CardKind::Swapping:
      return CardFeatures::Swap;
    case CardKind::MagicDie:
      return CardFeatures::Dice;
    case CardKind::Gold:
      return CardFeatures::Gold;
    case CardKind::UpDown:
      return CardFeatures::UpDown;
    case CardKind::CardDeck:
      return CardFeatures::CardDeck;
    case CardKind::Seed:
      return CardFeatures::Seed;
    case CardKind::Bear:
    case CardKind::Honey:
      return CardFeatures::CoupleCard;
    default:
      break;
  }
  if (card.Curtain == Curtain::SingleAnyColor) return CardFeatures::Curtain2Color;
  if (card.Curtain == Curtain::SingleRedColor || card.Curtain == Curtain::SingleBlackColor)
    return CardFeatures::Curtain;
  if (card.Curtain != Curtain::None) return CardFeatures::CurtainSuit;
  if (card.IceStrength.value_or(0) == 1) return CardFeatures::Ice;
  if (card.IceStrength.value_or(0) > 1) return CardFeatures::ice2;
  if (card.FlameStrength.value_or(0) > 0) return CardFeatures::Flame;
  const auto* value = Cast<ValueCardDefinition>(&card);
  if (!value) return CardFeatures::None;
  switch (value->Chain) {
    case Chain::SingleSameValue:
      return CardFeatures::Rope;
    case Chain::DoubleSameValue:
      return CardFeatures::Rope2;
    case Chain::SingleAnyColor:
      return CardFeatures::Curtain2Color;
    case Chain::SingleSameColor:
    case Chain::SingleRedColor:
    case Chain::SingleBlackColor:
      return CardFeatures::Curtain;
    case Chain::None:
      break;
  }
  if (value->MatchingRestrictions != MatchingRestriction::None) return CardFeatures::Color;
  return value->DestroyAmount > 0 ? CardFeatures::DestroyerCard : CardFeatures::None;
}

}  // namespace

std::set<CardFeatures> GameDefinition::GetLevelFeatures() const {
  std::set<CardFeatures> features;
  if (!Board) return features;
  std::set<SeedColors> seedColors;
  for (const auto& card : Board->Cards) {
    features.insert(FeatureOf(*card));
    if (const auto* seed = Cast<SeedCardDefinition>(card.get())) seedColors.insert(seed->Color);
  }
  if (seedColors.size() > 1) {
    features.erase(CardFeatures::Seed);
    features.insert(CardFeatures::SeedMultiColor);
  }
  const std::size_t ropes = Board->ConnectedCardsChain.size();
  if (ropes > 0) features.insert(ropes == 1 ? CardFeatures::Connected : CardFeatures::Connected2);
  if (features.size() > 1) features.erase(CardFeatures::None);
  return features;
}

}  // namespace Quorvel
