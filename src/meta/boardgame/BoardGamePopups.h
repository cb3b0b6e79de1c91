#pragma once

#include "engine/ui/UiImage.h"
#include "meta/boardgame/BoardGameAddressable.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/Countdown.h"

// What frames the dice board: its announcement, a word before it is over, and its end.
namespace Quorvel {

class GoldPreview;

enum class BoardGamePopupType { Start, Reminder };
struct BoardGamePopupData : PopupBaseData {
  std::shared_ptr<const BoardGame> config;
  BoardGamePopupType boardGamePopupType = BoardGamePopupType::Start;
};

// The first time, closing it leads onto the board and its lesson.
class PopupBoardGameEvent : public PopupOf<BoardGamePopupData> {
  COMPONENT_BODY(PopupBoardGameEvent)
 public:
  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void OnCloseButtonClicked() override;

 protected:
  void OnWake() override;

 private:
  void Fill(const BoardGamePopupData& data) override;

  Handle<UiImage> eventBG_;
  Handle<Label> titleText_, infoText_;
  Handle<Countdown> timeLeftText_;
  Handle<GoldPreview> goldPreview_;
  std::string picture_;
  Subscription ended_;
};

// For a board that was not finished. It knows only what outlives the event.
class PopupBoardGameEndEvent : public PopupBase {
  COMPONENT_BODY(PopupBoardGameEndEvent)
 public:
  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void SetData(const PopupData& popupData) override;

 private:
  Handle<UiImage> eventBG_;
  Handle<Label> titleText_;
  std::string picture_;
};

// Whatever the player should hear of the dice board now; its leftover dice are paid.
Routine ShowReminderEvents();

}  // namespace Quorvel
