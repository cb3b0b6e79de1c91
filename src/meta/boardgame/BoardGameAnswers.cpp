/*
 * Answers what the map and the levels ask about the running board game, and keeps the level
 * pictures loaded while the player is in a level. The answers are worked out from the player's
 * progress at the time of asking; only the address of the loaded pictures is stored. Without a
 * running event or a skin, the sprite addresses are empty strings.
 */
#include "meta/boardgame/BoardGameAnswers.h"

#include "core/extension/DateTimeExtension.h"
#include "core/services/Store.h"
#include "framework/DataFramework.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGameAddressable.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/boardgame/PopupBoardGameBoard.h"
#include "meta/boardgame/PopupChapterOverview.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "player/device/ScreenObserver.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(BoardGameAnswers, Component)

namespace {

BoardGameSetting& State() { return *Lookups::Progress().BoardGame; }
std::shared_ptr<const BoardGame> CurrentBoardGame() { return GetActiveEvent<BoardGame>(State()); }
// Null has two causes: no event is active, or the active one has no skin.
std::shared_ptr<const BoardGameAddressable> Skin() {
  const auto event = CurrentBoardGame();
  return event ? BoardGameAddressable::Get(*event) : nullptr;
}

}  // namespace

std::optional<BoardGameOnMap> BoardGameAnswers::Now() const {
  // The check for an active board must come before the lines below, which dereference the event
  // without testing it.
  if (!IStorePrices::AreReady() || !IsBoardGameActive()) return std::nullopt;
  const auto event = CurrentBoardGame();
  const auto skin = BoardGameAddressable::Get(*event);
  return BoardGameOnMap{.End = Extension::ToValidDateTime(State().GetEndTimestamp(*event, false)),
                        .Icon = skin ? skin->PathOf(BoardGameAddressable::Group::MenuIcon) : "",
                        .Dice = Lookups::Wallet().CountOf(GoodTypes::Dice)};
}

MapPopup BoardGameAnswers::Popup() {
  if (!State().LastChapterComplete.Value()) return MapPopup::Of<PopupBoardGameBoard>();
  // All is done: a last look, then the board is over.
  auto data = std::make_shared<ChapterOverviewData>();
  // The event is captured when the popup is requested and compared again when the action runs. If
  // another has begun or this one has ended meanwhile, nothing is deactivated.
  data->AfterAction = [event = CurrentBoardGame()] {
    if (event && event == CurrentBoardGame()) State().Deactivate(*event, Placements::MenuButton, "Complete");
  };
  return MapPopup::Of<PopupChapterOverview>(data);
}

// The qualified name is needed: a plain call would find this method again and recurse without end.
bool BoardGameAnswers::IsBoardGameActive() const { return ::Quorvel::IsBoardGameActive(); }
std::string BoardGameAnswers::ShardSpriteAddress() const {
  const auto skin = Skin();
  return skin ? skin->KeyOf(BoardGameAddressable::Picture::Shard) : "";
}
std::string BoardGameAnswers::ShardGlowSpriteAddress() const {
  const auto skin = Skin();
  return skin ? skin->KeyOf(BoardGameAddressable::Picture::ShardGlow) : "";
}

// --- the pictures of levels

void BoardGameAnswers::OnStart() {
  // The handler captures this, so its subscription is kept in a member of the same component.
  screens_ = DataFramework::Instance()->ScreenObserver().ActiveSceneChanged.Subscribe(
      [this](const std::string& from, const std::string& to) { ActiveSceneChanged(from, to); });
}

void BoardGameAnswers::ActiveSceneChanged(const std::string& from, const std::string& to) {
  AddressableManager& assets = Lookups::Assets();
  // Releases the stored address instead of asking for the skin again, since the event may have
  // ended during the level. The exchange empties the member, so the same pictures are not released
  // twice. Going from "Game" to "Game" releases first and then loads anew.
  if (from == "Game" && !levelPictures_.empty())
    assets.ReleaseAtlasAssets({std::exchange(levelPictures_, {})});
  const auto skin = to == "Game" ? Skin() : nullptr;
  if (!skin) return;
  levelPictures_ = skin->PathOf(BoardGameAddressable::Group::InGame);
  assets.PreWarmAssets<AtlasRef>({levelPictures_});
}

}  // namespace Quorvel
