/*
 * Derives what the browser shows of a level from its path and definition: names, date, card counts
 * by type and a short summary. The table of kinds pairs a CardType with a test on a single card,
 * and the LevelDetails constructor runs each test over the whole board. It then adds the two
 * counts of connected cards, which come from the board's chains. Tests overlap, so one card may
 * count under several types and the counts needn't add up to totalCards.
 */
#include "debug/browser/LevelDetails.h"

#include <fcntl.h>
#include <sys/stat.h>

#include "core/extension/DateTimeExtension.h"

namespace Quorvel::Solitaire::LevelManager {
namespace {

using CardType = LevelDetails::CardType;
using Card = CardDefinition;
using Curtain = CardDefinition::CurtainType;
using Chain = ValueCardDefinition::ChainType;

template <class T, class Test>
bool IsWith(const Card& card, Test&& test) {
  // The cast is reached only when Is<T> holds, so a test may read the fields that T alone has.
  return Is<T>(card) && test(static_cast<const T&>(card));
}
template <class T>
bool HasFilter(const T& card) {
  return card.Filter.has_value();
}
template <Chain chain>
bool HasChain(const Card& card) {
  return IsWith<ValueCardDefinition>(card, [](const auto& value) { return value.Chain == chain; });
}
template <Curtain first, Curtain last>
bool HasCurtain(const Card& card) {
  // Compares by the order of the enum: whatever lies between first and last counts too, so a value
  // inserted there joins the kind.
  return Is<UnassignedCardDefinition>(card) && card.Curtain >= first && card.Curtain <= last;
}
template <int layers>
bool HasIce(const Card& card) {
  // Equal, not at least: a strength of 3 counts neither as Ice nor as Ice2.
  return Is<UnassignedCardDefinition>(card) && card.IceStrength == layers;
}

// In the order in which they are listed.
constexpr std::pair<CardType, bool (*)(const Card&)> kinds[] = {
    {CardType::Normal, &Is<UnassignedCardDefinition, Card>},
    {CardType::Bomb, &Is<BombCardDefinition, Card>},
    {CardType::Dice, &Is<MagicDieCardDefinition, Card>},
    {CardType::Draw, &Is<StockModifierCardDefinition, Card>},
    {CardType::Gold, &Is<GoldCardDefinition, Card>},
    {CardType::Swap, &Is<SwappingValueCardDefinition, Card>},
    {CardType::Wind, &Is<WindCardDefinition, Card>},
    {CardType::Seed, &Is<SeedCardDefinition, Card>},
    {CardType::Arrow,
     [](const Card& card) {
       // Arrow and Wand share one card class: with a filter a card is an Arrow, without one a
       // Wand. WildColor and Wild are told apart in the same way.
       return IsWith<ClearCardsCardDefinition>(card, HasFilter<ClearCardsCardDefinition>);
     }},
    {CardType::Color,
     [](const Card& card) {
       return IsWith<ValueCardDefinition>(
           card, [](const auto& value) { return value.MatchingRestrictions != MatchingRestriction::None; });
     }},
    {CardType::Curtain, &HasCurtain<Curtain::SingleAnyColor, Curtain::SingleAnyColor>},
    {CardType::CurtainColor, &HasCurtain<Curtain::SingleRedColor, Curtain::SingleBlackColor>},
    {CardType::CurtainSuit, &HasCurtain<Curtain::SuitClubs, Curtain::SuitSpades>},
    {CardType::Front,
     [](const Card& card) { return Is<UnassignedCardDefinition>(card) && card.IsFrontSideAlways; }},
    {CardType::Ice, &HasIce<1>},
    {CardType::Ice2, &HasIce<2>},
    {CardType::Rope, &HasChain<Chain::SingleSameValue>},
    {CardType::Rope2, &HasChain<Chain::DoubleSameValue>},
    {CardType::Wand,
     [](const Card& card) {
       return IsWith<ClearCardsCardDefinition>(card, std::not_fn(HasFilter<ClearCardsCardDefinition>));
     }},
    {CardType::Wild,
     [](const Card& card) {
       return IsWith<WildCardDefinition>(card, std::not_fn(HasFilter<WildCardDefinition>));
     }},
    {CardType::WildColor,
     [](const Card& card) { return IsWith<WildCardDefinition>(card, HasFilter<WildCardDefinition>); }},
};

// By local time. Where nobody knows when the file was made, its last change counts.
std::string DateOf(const std::string& path) {
  struct statx facts{};
  // A file that can't be examined gets an empty date, and the level is listed all the same.
  if (statx(AT_FDCWD, path.c_str(), 0, STATX_BTIME | STATX_MTIME, &facts) != 0) return "";
  // Asking for the birth time doesn't ensure it: stx_mask tells which fields were really filled
  // in.
  const auto& time = facts.stx_mask & STATX_BTIME ? facts.stx_btime : facts.stx_mtime;
  // Seconds become milliseconds here; the part below a second is dropped, as only the day is
  // shown.
  const auto moment = Extension::ToValidDateTime(time.tv_sec * 1000);
  return moment ? Extension::ToAnalyticsDateString(ToLocalTime(*moment)).substr(0, 10) : "";
}

}  // namespace

ENUM(LevelDetails::CardType, All, Arrow, Bomb, Color, Connected, Connected2, Curtain, CurtainColor,
     CurtainSuit, Dice, Draw, Front, Gold, Ice, Ice2, Normal, Rope, Rope2, Swap, Wand, Wild, WildColor, Wind,
     Seed)
RECORD(LevelMetaData, MatchingPercentage)
RECORD(SourceDetails, canLoad, loadFolderName, path, isSaved)
RECORD(SourceMetaData, sourceDetails)

LevelDetails::LevelDetails(const std::string& path, const GameDefinition& gameDefinition, int index,
                           std::string imagePreview, std::string imageCompare, Matching metaData)
    : path(path),
      levelName(std::filesystem::path(path).filename()),
      levelPreviewImage(std::move(imagePreview)),
      levelCompareImage(std::move(imageCompare)),
      levelID(index),
      editorVersion(fmt::format("{}", gameDefinition.MadeByEditorVersion)),
      levelSource(std::filesystem::path(path).parent_path().filename()),
      levelDate(DateOf(path)),
      matchingPercentage(std::move(metaData)) {
  // A level without a board is measured as an empty one: its counts are all 0, and cardData and
  // levelContent stay unset.
  static const BoardDefinition none;
  const BoardDefinition& board = gameDefinition.Board ? *gameDefinition.Board : none;
  totalCards = static_cast<int>(board.Cards.size());
  if (!board.Cards.empty()) {
    const CardDefinition::ViewData& view = board.Cards.back()->View;
    cardData = {view.PosX, view.PosY, view.Rotation};
  }
  for (const auto& [type, isOfType] : kinds) {
    // Zeros are stored as well. The browser's filter relies on finding an entry for each type that
    // can be chosen.
    cardTypeDetails[type] = static_cast<int>(
        std::ranges::count_if(board.Cards, [&](const auto& card) { return isOfType(*card); }));
  }
  const auto longRopes = std::ranges::count_if(board.ConnectedCardsChain,
                                               [](const auto& chain) { return chain.Cards.size() > 2; });
  // Chains are counted here, not cards: with chains of 2, 2 and 3 cards, Connected gets 3 - 1 = 2
  // and Connected2 gets 1.
  cardTypeDetails[CardType::Connected] = static_cast<int>(std::ssize(board.ConnectedCardsChain) - longRopes);
  cardTypeDetails[CardType::Connected2] = static_cast<int>(longRopes);
  for (const auto& [type, count] : cardTypeDetails) {
    // The first type with a count creates the text and later ones are appended, so it needs the
    // counts of both loops above, chains included.
    if (count > 0) levelContent = levelContent.value_or("") + fmt::format("[{}, {}]", NameOf(type), count);
  }
}

}  // namespace Quorvel::Solitaire::LevelManager
