/*
 * Keeps the progress of a dice board event in synced settings and moves it on as dice are rolled,
 * tries begin anew and chapters end. Activation clears that progress and puts the skin and the
 * dice payout into LastBoardGame, apart from the progress itself. The counters depend on one
 * another, so the methods change them in groups: closing a board zeroes its tries, closing a
 * chapter zeroes the board number.
 */
#include "meta/boardgame/BoardGameSetting.h"

#include "analytics/records/LiveEventRecords.h"
#include "base/Clock.h"
#include "core/Assert.h"
#include "core/services/Store.h"
#include "framework/settings/SettingPart.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGameAddressable.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"

namespace Quorvel {

SETTING_PART(BoardGameSetting)
SETTING_PART(LastBoardGameSetting)

void BoardGameSetting::Activate(const ConfigurableItem& event, Placements placement,
                                const std::string& reason) {
  // These values are stored, so without the reset they would carry over from the board game
  // before.
  for (Setting<>* setting : std::initializer_list<Setting<>*>{
           &RolledDicesOnSubChapter, &RolledDicesOnChapter, &TotalRolledDices, &CurrentChapter,
           &CurrentSubChapter, &CurrentSubChapterTry, &CurrentTileIndex, &ShardsAmount, &ReminderIsDue,
           &LastChapterComplete, &PlacedRewards})
    setting->Reset();
  NeedToPlaceMoreRewards.SetValue(true);
  const auto* board = dynamic_cast<const BoardGame*>(&event);
  Assert::IsNotNull(board, "a board game");
  if (!board) return;
  UserProgress& progress = Lookups::Progress();
  progress.ReadyForBoardMessages.SetValue(true);
  // This also drops an end popup that the previous board left pending.
  progress.LastBoardGame->Reset();
  progress.LastBoardGame->BoardGameSkin.SetValue(board->skin);
  progress.LastBoardGame->PayoutFor100Dice.SetValue(board->payoutPer100Dice);
  // The result doesn't matter here; the call is made to get the pictures on their way early.
  if (const auto skin = BoardGameAddressable::Get(*board)) skin->IsHereOrFetch();
  EventSetting::Activate(event, placement, reason);
}

// An unfinished board still has its end to tell.
void BoardGameSetting::Deactivate(const ConfigurableItem& event, Placements placement,
                                  const std::string& reason) {
  if (!LastChapterComplete.Value() && IsConfigurableActive.Value())
    Lookups::Progress().LastBoardGame->ShowBoardGameEndPopup.SetValue(true);
  EventSetting::Deactivate(event, placement, reason);
}

// Only once its pictures are on the device; it fetches them.
bool BoardGameSetting::CanShowConfigurable(const ConfigurableItem& event) {
  // These checks come first, so that nothing is fetched for an event that can't be shown anyway.
  if (!IStorePrices::AreReady() || !EventSetting::CanShowConfigurable(event)) return false;
  const auto* board = dynamic_cast<const BoardGame*>(&event);
  const auto skin = board ? BoardGameAddressable::Get(*board) : nullptr;
  return skin && skin->IsHereOrFetch();
}

// One die whatever it shows: a 5 moves the index by 5 and each counter by 1.
void BoardGameSetting::StepOnPath(int steps) {
  CurrentTileIndex.Add(steps);
  for (Setting<int>* rolled : {&RolledDicesOnSubChapter, &RolledDicesOnChapter, &TotalRolledDices})
    rolled->Add(1);
}

// PlacedRewards stays, so what already lies on the board is kept for the next try.
void BoardGameSetting::RestartPath() {
  CurrentTileIndex.SetValue(0);
  CurrentSubChapterTry.Add(1);
  NeedToPlaceMoreRewards.SetValue(true);
}

void BoardGameSetting::CompleteSubChapter() {
  CurrentSubChapter.Add(1);
  CurrentSubChapterTry.SetValue(0);
  PlacedRewards.Reset();
  NeedToPlaceMoreRewards.SetValue(true);
  RolledDicesOnSubChapter.Reset();
}

void BoardGameSetting::TellClub(const std::string& message, ClubSystemChatMessageType type, int chapter) {
  Lookups::Club().SaveBoardGameMessageData(message, type, Id.Value(), chapter);
}

void BoardGameSetting::CompleteChapter() {
  // Sent before the counter moves, so the message carries the chapter just finished.
  TellClub("ChapterCompleted", ClubSystemChatMessageType::completeChapter, CurrentChapter.Value());
  CurrentChapter.Add(1);
  CurrentSubChapter.SetValue(0);
  UpdateEventState({}, "CompleteChapter");
  // Reset last, so it still holds the finished chapter's rolls while the event state is updated.
  RolledDicesOnChapter.Reset();
}

void BoardGameSetting::CompleteEvent() {
  LastChapterComplete.SetValue(true);
  TellClub("EventCompleted", ClubSystemChatMessageType::completeEvent, 0);
  UpdateEventState({}, "CompleteEvent");
}

bool BoardGameSetting::ShowReminderPopup() const {
  const auto event = GetActiveEvent<BoardGame>(*this);
  if (!event || !ReminderIsDue.Value()) return false;
  const std::int64_t left = GetEndTimestamp(*event, false) - Clock::UtcNow();
  // Both sides are milliseconds: a reminder of 7200 seconds is due once less than 7,200,000 are
  // left. The 64-bit factor keeps long reminders from overflowing.
  return left < std::int64_t{1000} * event->reminderTimeSeconds;
}

double BoardGameSetting::DaysTotal() const {
  constexpr double day = 24 * 3'600'000;
  // 36 hours after the start give 1.5.
  return static_cast<double>(Clock::UtcNow() - StartedTimestamp.Value()) / day;
}

void BoardGameSetting::FillReport(AnalyticsQuorvelEventData& report) const {
  report.SetBoardGameRolledDicesOnChapter(RolledDicesOnChapter.Value());
  report.SetBoardGameTotalRolledDices(TotalRolledDices.Value());
  report.SetBoardGameDaysOfCompletion(static_cast<float>(DaysTotal()));
}

}  // namespace Quorvel
