/*
 * Shows the board game's start, reminder and end popups and decides which of the last two is due.
 * Both popup classes choose their picture in PrewarmAssets and keep its address in picture_, which
 * filling and releasing then use, so prewarming has to come first. The start and reminder popup
 * reads the event passed to it, while the end popup reads the skin kept in LastBoardGame. Closing
 * the first one can lead on to the board.
 */
#include "meta/boardgame/BoardGamePopups.h"

#include "core/extension/DateTimeExtension.h"
#include "core/services/Localization.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/boardgame/LeftoverDice.h"
#include "meta/boardgame/PopupBoardGameBoard.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "meta/rewards/GoldPreview.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/flow/WaitFor.h"
#include "tutorial/BoardGameFTUEs.h"
#include "tutorial/FTUEManager.h"
#include "tutorial/PlayedFTUEs.h"

namespace Quorvel {

COMPONENT(PopupBoardGameEvent, PopupBase,
          FIELDS(eventBG_, titleText_, infoText_, timeLeftText_, goldPreview_))
COMPONENT(PopupBoardGameEndEvent, PopupBase, FIELDS(eventBG_, titleText_))

namespace {

using BoardPicture = BoardGameAddressable::Picture;

// The loader's bool is dropped, so onComplete runs whatever the result and a failed picture does
// not hold up the popup.
void Prewarm(const std::string& picture, std::function<void()> onComplete) {
  Lookups::Assets().PreWarmAssets<SpriteRef>({picture},
                                             [onComplete = std::move(onComplete)](bool) { onComplete(); });
}

std::string NameOf(const std::string& skin) { return Translate(fmt::format("boardGame_{}", skin)); }

// Once the event has begun, which the closing of its announcement leads to.
Routine ShowBoard() {
  const auto isActive = [] { return IsBoardGameActive(); };
  co_yield WaitFor(isActive, 10);
  // Asks again after the wait, so that the board opens only if the event is active by then.
  if (isActive()) co_yield ShowAndWait<PopupBoardGameBoard>();
}

}  // namespace

// --- its beginning, and a word before it is over

void PopupBoardGameEvent::OnWake() {
  // Calls the base class's close directly, so a countdown that runs out skips the override below
  // and does not lead the player to the board.
  ended_ = timeLeftText_->Ended.Subscribe([this] { PopupBase::OnCloseButtonClicked(); });
}

void PopupBoardGameEvent::PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) {
  const auto data = std::dynamic_pointer_cast<BoardGamePopupData>(popupData);
  const auto skin = data && data->config ? BoardGameAddressable::Get(*data->config) : nullptr;
  // Without data, an event or a skin there is no picture to choose; the base class then takes over
  // the callback and picture_ is left as it was.
  if (!skin) return PopupBase::PrewarmAssets(popupData, std::move(onComplete));
  picture_ = skin->KeyOf(data->boardGamePopupType == BoardGamePopupType::Start ? BoardPicture::StartPopup
                                                                               : BoardPicture::ReminderPopup);
  Prewarm(picture_, std::move(onComplete));
}
void PopupBoardGameEvent::ReleaseAssets() { Lookups::Assets().ReleaseAssets({picture_}); }

void PopupBoardGameEvent::Fill(const BoardGamePopupData& data) {
  if (!data.config) return;
  BoardGameSetting& state = *Lookups::Progress().BoardGame;
  const bool isReminder = data.boardGamePopupType == BoardGamePopupType::Reminder;
  // The reminder is marked as done when the popup is filled, not when the player closes it.
  if (isReminder) state.ReminderIsDue.SetValue(false);
  // Shows the gold in the reward for completing all chapters, or 0 if its bundle is not in the
  // configuration.
  goldPreview_->SetGold(BoardGame::GoldOf(data.config->fullCompletionBundleId));
  Lookups::Assets().LoadOnImage(picture_, eventBG_);
  titleText_->SetText(NameOf(data.config->skin));
  infoText_->SetText(Translate(isReminder ? "bG_reminder_info" : "bG_start_info"));
  timeLeftText_->SetEnd(Extension::ToValidDateTime(state.GetEndTimestamp(*data.config, true)),
                        Translate("events_timeLeft"));
}

void PopupBoardGameEvent::OnCloseButtonClicked() {
  // When closing is not allowed, this returns before the board routine can start.
  if (!MayClose()) return;
  PopupBase::OnCloseButtonClicked();
  // FTUEManager runs the routine instead of this popup, because it has to go on after the popup
  // has closed. Once the first lesson has been had, closing leads nowhere further.
  if (!WasFTUEHad<FTUE_BoardGame_Step1_1>(Lookups::Progress()))
    FTUEManager::Instance().StartRoutine(ShowBoard());
}

// --- its end

bool PopupBoardGameEndEvent::CanBeOpened(const PopupData&, PopupSkipResponse& skipResponse) {
  skipResponse = PopupSkipResponse::None;
  // The skin must be there before PrewarmAssets builds a BoardGameAddressable from it, as that
  // constructor asserts a skin that is not blank.
  return !Lookups::Progress().LastBoardGame->BoardGameSkin.Value().empty();
}
void PopupBoardGameEndEvent::PrewarmAssets(const PopupData&, std::function<void()> onComplete) {
  const std::string& skin = Lookups::Progress().LastBoardGame->BoardGameSkin.Value();
  picture_ = BoardGameAddressable(skin).KeyOf(BoardPicture::TimerOverPopup);
  Prewarm(picture_, std::move(onComplete));
}
void PopupBoardGameEndEvent::ReleaseAssets() { Lookups::Assets().ReleaseAssets({picture_}); }

void PopupBoardGameEndEvent::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  LastBoardGameSetting& last = *Lookups::Progress().LastBoardGame;
  // ShowReminderEvents tests this flag, so clearing it here keeps the end popup from being shown
  // again on the next call.
  last.ShowBoardGameEndPopup.SetValue(false);
  titleText_->SetText(NameOf(last.BoardGameSkin.Value()));
  Lookups::Assets().LoadOnImage(picture_, eventBG_);
}

Routine ShowReminderEvents() {
  const UserProgress& progress = Lookups::Progress();
  // The reminder comes first, and the routine waits for it before it looks at the end popup. Both
  // can therefore appear in one call.
  if (progress.BoardGame->ShowReminderPopup()) {
    auto data = std::make_shared<BoardGamePopupData>();
    data->config = GetActiveEvent<BoardGame>(*progress.BoardGame);
    data->boardGamePopupType = BoardGamePopupType::Reminder;
    co_yield ShowAndWait<PopupBoardGameEvent>(data);
  }
  // The flag is read only now, so an event that ended while the reminder was open is noticed. The
  // end popup is handed over as a routine, which leaves it to ShowBoardGameLeftoverDice to run it.
  if (progress.LastBoardGame->ShowBoardGameEndPopup.Value())
    co_yield ShowBoardGameLeftoverDice(ShowAndWait<PopupBoardGameEndEvent>());
}

}  // namespace Quorvel
