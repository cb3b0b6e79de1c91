/*
 * Runs the dice board's popup from the question whether it may open until it closes. CanBeOpened
 * stores the event, PrewarmAssets makes the picture addresses from it, and SetData starts Open, so
 * they have to come in this order. Open builds the saved board, reveals what is new and takes up a
 * turn that was left unfinished. The board is asked for anew at each stage, since a DiceBoard
 * stands for one moment. An ended event only sets isOver_; OnFrame closes the popup as soon as
 * closing is allowed.
 */
#include "meta/boardgame/PopupBoardGameBoard.h"

#include "commands/extension/SceneObjectExtension.h"
#include "commands/RectTweens.h"
#include "core/extension/DateTimeExtension.h"
#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/boardgame/BoardProgressionItemUI.h"
#include "meta/boardgame/PopupBoardGameInfo.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(PopupBoardGameBoard, PopupBase,
          FIELDS(tripButton_, rollDiceButton_, buyDiceButton_, closeButton_, infoButton_,
                 diceAmountIndicator_, progressionLayout_, diceTarget_, diceTransform_, noDice_, titleImage_,
                 itemsBackImage_, background_, backgroundResizer_, pathBoard_, diceAnimator_, dicePlacement_,
                 slideTop_, slideLeft_, slideRight_, slideBottom_, chapterPanel_, goldReward_, timeLeft_,
                 progressionItem_),
          METHODS(OnInfoButtonClicked))

namespace {

// Nothing has happened on it yet, so it comes as a surprise.
bool IsFresh(const BoardGameSetting& state) {
  // All four must hold. A board with one roll behind it, or on its second try, is built as it
  // stands, without rising stones.
  return state.CurrentSubChapterTry.Value() == 0 && state.RolledDicesOnSubChapter.Value() == 0 &&
         state.CurrentTileIndex.Value() == 0 && state.NeedToPlaceMoreRewards.Value();
}

// Lets a button wait for a routine that the popup itself runs, by yielding until it has ended.
Routine Until(RoutineHandle running) {
  while (running.IsRunning()) co_yield {};
}

}  // namespace

// --- coming and going

bool PopupBoardGameBoard::CanBeOpened(const PopupData&, PopupSkipResponse& skipResponse) {
  skipResponse = PopupSkipResponse::None;
  const DiceBoard board = DiceBoard::Current();
  // Kept even when the answer is no; PrewarmAssets and SetData read it without a check of their
  // own. The skin is looked at only after the board has proved playable.
  event_ = board.Event();
  return board.IsPlayable() && !event_->skin.empty();
}

// Falls back to the nearest earlier chapter that has a picture: when chapter 2 has none and
// chapter 1 has, chapter 1's is used. Chapter 0 is returned without asking, and a negative number
// counts as 0.
std::string PopupBoardGameBoard::BackgroundAddress(int chapter) const {
  while (chapter > 0 && !Lookups::Assets().HasKey(addressable_->GetChapterBack(chapter))) --chapter;
  return addressable_->GetChapterBack(std::max(chapter, 0));
}

void PopupBoardGameBoard::PrewarmAssets(const PopupData&, std::function<void()> onComplete) {
  addressable_ = BoardGameAddressable::Get(*event_);
  // The atlas comes first, then the background, then onComplete. What either load reports is
  // ignored, so a missing picture does not keep the popup from going on.
  Lookups::Assets().PreWarmAssets<AtlasRef>(
      {addressable_->PathOf(BoardGameAddressable::Group::Rest)},
      [background = BackgroundAddress(DiceBoard::Current().State().CurrentChapter.Value()),
       onComplete](bool) {
        Lookups::Assets().PreWarmAssets<TextureRef>({background}, [onComplete](bool) { onComplete(); });
      });
}

void PopupBoardGameBoard::ReleaseAssets() {
  using enum BoardGameAddressable::Group;
  // The chapter may have changed while the popup was open, so the backgrounds of all three are
  // released and not just the current one.
  std::vector<std::string> backgrounds;
  for (const auto chapter : {Chapter1, Chapter2, Chapter3})
    backgrounds.push_back(addressable_->PathOf(chapter));
  Lookups::Assets().ReleaseAssets(backgrounds);
  Lookups::Assets().ReleaseAtlasAssets({addressable_->PathOf(Rest)});
}

void PopupBoardGameBoard::OnWake() {
  diceAnimator_->SetKeepsStateWhileDisabled(true);
  // What a button begins ends with the popup.
  const auto listen = [this](const Handle<YieldButton>& button, Routine (PopupBoardGameBoard::*action)(),
                             bool unlocks) {
    button->SetYieldListener([this, action] { return Until(StartRoutine((this->*action)())); }, unlocks);
  };
  listen(rollDiceButton_, &PopupBoardGameBoard::RollDice, false);
  listen(buyDiceButton_, &PopupBoardGameBoard::BuyDice, true);
  listen(tripButton_, &PopupBoardGameBoard::Trip, true);
  ended_ = timeLeft_->Ended.Subscribe([this] { isOver_ = true; });
}

void PopupBoardGameBoard::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  const DiceBoard board = DiceBoard::Current();
  UpdateDiceAmount();
  UpdateDiceButtons();
  infoButton_->Object().SetActive(!event_->infoPages.empty());
  // Cleared before the countdown gets its new end, so that an end reported from then on is not
  // lost.
  isOver_ = false;
  diceAnimator_->Play("Rest");  // which the last turn may not have come to
  dicePlacement_->SetAnchoredPosition({0, 0});
  dicePlacement_->Object().SetLocalScale(glm::vec3(1));
  timeLeft_->SetEnd(Extension::ToValidDateTime(board.State().GetEndTimestamp(*event_, false)));
  // The panels slide in only for the untouched first board of a chapter; later boards find them in
  // place.
  StartRoutine(Open(IsFresh(board.State()) && board.State().CurrentSubChapter.Value() == 0));
}

void PopupBoardGameBoard::Restore() {
  timeLeft_->SetEnd({});
  pathBoard_->Clear();
}

void PopupBoardGameBoard::OnFrame() {
  // Asked every frame, because the event may end in the middle of a turn, when closing is refused.
  if (isOver_ && MayClose()) OnCloseButtonClicked();
}

// The Busy it returns stands for two holds, the animation flag and the one that keeps the popup
// open, and ending it ends both. They sit in shared pointers, so a copy of the closure ends the
// same two.
Busy PopupBoardGameBoard::ShowAnimation() {
  return Busy(
      [flag = std::make_shared<Busy>(showingAnimations_.Hold()), open = std::make_shared<Busy>(HoldOpen())] {
        flag->End();
        open->End();
      });
}

// --- the opening

void PopupBoardGameBoard::PlaceSlides(float share) {
  // A share of 1 puts a panel 1000 units outside, 0 puts it in place; at 0.5 the left one stands
  // at -500.
  constexpr float away = 1000;
  for (const auto& [panel, side] : {std::pair(slideLeft_, glm::vec2(-away, 0)),
                                    {slideRight_, glm::vec2(away, 0)},
                                    {slideTop_, glm::vec2(0, away)},
                                    {slideBottom_, glm::vec2(0, -away)}})
    panel->SetAnchoredPosition(side * share);
}

Routine PopupBoardGameBoard::Open(bool slidesIn) {
  // Everything below reads the chapter and its tiles, which exist only on a playable board.
  if (CloseWithoutBoard()) co_return;
  {
    const Busy showing = ShowAnimation();
    // Placed before the board is built, so that the panels do not flash up in their final position
    // during the wait.
    PlaceSlides(slidesIn ? 1 : 0);
    const bool isFresh = BuildBoard();
    if (slidesIn) {
      co_yield Commands::WaitForSeconds(0.3);
      co_yield Commands::Duration([this](double t) { PlaceSlides(static_cast<float>(1 - t)); }, 0.5,
                                  Ease::InOutSin());
    }
    if (isFresh || DiceBoard::Current().State().NeedToPlaceMoreRewards.Value()) co_yield RevealBoard(isFresh);
    // What an earlier opening has left: a reward, or the end of a lap.
    const int tile = DiceBoard::Current().CurrentTileIndex();
    if (IsInFinshedLine() || pathBoard_->AtStep(tile).HasPrize()) {
      co_yield Commands::WaitForSeconds(0.5);
      co_yield MoveOn(tile);
    }
    co_yield Commands::WaitForSeconds(1.0 / 3);
  }
  // Comes after the block, whose end has released the animation hold; until then
  // IsShowingAnimation is still true.
  EnablePossibleFTUE();
}

// Another configuration may have come meanwhile.
bool PopupBoardGameBoard::CloseWithoutBoard() {
  // Only sets the flag and leaves the closing to OnFrame. An end that the countdown has already
  // noted stays noted.
  isOver_ |= !DiceBoard::Current().IsPlayable();
  return isOver_;
}

// --- the chapter and its board

void PopupBoardGameBoard::LoadBackground() {
  background_->SetEnabled(false);
  const std::string address = BackgroundAddress(DiceBoard::Current().State().CurrentChapter.Value());
  // The picture may arrive after the popup is gone or closed, so the handle and IsOpen are both
  // checked first. The resizer runs after the new texture is set and before it is shown.
  const auto show = [self = Handle(*this)](const TextureRef& texture) {
    if (!self || !self->IsOpen()) return;
    self->background_->SetTexture(texture);
    self->backgroundResizer_->Resize();
    self->background_->SetEnabled(true);
  };
  Lookups::Assets().LoadAddressableAsset<TextureRef>(address, show);
}

void PopupBoardGameBoard::ShowChapter() {
  const DiceBoard board = DiceBoard::Current();
  const int chapter = board.State().CurrentChapter.Value(), done = board.State().CurrentSubChapter.Value();
  Extension::MatchCount(boardProgressionItems_, board.Chapter()->subChapters.size(), progressionItem_,
                        *progressionLayout_);
  // One item stands for each board of the chapter. With two boards done, items 0 and 1 are filled
  // and the rest are empty.
  for (int i = 0; const auto& item : boardProgressionItems_)
    item->SetActive(i++ < done, addressable_->ItemFilled(chapter), addressable_->ItemEmpty(chapter), "");
  LoadBackground();
  Lookups::Assets().LoadOnImage(addressable_->GetChapterTitle(chapter), titleImage_);
  Lookups::Assets().LoadOnImage(addressable_->KeyOf(BoardGameAddressable::Picture::ItemsBack),
                                itemsBackImage_);
  const std::string gold =
      Extension::AsGoldCoinString(BoardGame::GoldOf(board.Chapter()->completionBundleId));
  goldReward_->SetText(
      fmt::format("{} <size=120%><material=\"gold\">{}</material></size>", Translate("winPreview"), gold));
}

bool PopupBoardGameBoard::BuildBoard() {
  const DiceBoard board = DiceBoard::Current();
  // Read once and passed on: the tiles, the figure and the caller must agree on whether the board
  // is to rise.
  const bool isFresh = IsFresh(board.State());
  ShowChapter();
  pathBoard_->Build(board, addressable_, isFresh);
  pathBoard_->PlaceRewards(board.Rewards(), false);
  pathBoard_->Player().Dress(*addressable_);
  pathBoard_->UpdatePlayer(board.CurrentTileIndex());
  // On a fresh board the figure stays hidden until RevealBoard spawns it, after the stones and the
  // rewards.
  pathBoard_->Player().SetVisible(!isFresh);
  return isFresh;
}

Routine PopupBoardGameBoard::RevealBoard(bool isFresh) {
  if (isFresh) co_yield pathBoard_->SpawnTiles();
  // Taken after the stones have risen, because that takes time and an older board could be out of
  // date.
  DiceBoard board = DiceBoard::Current();
  // The board decides on the rewards before the view plays their arrival, so a popup closed
  // halfway finds them laid out next time.
  pathBoard_->PlaceRewards(board.PlaceRewards(random_, LessonSteps()), true);
  co_yield Commands::WaitForSeconds(0.4);
  co_yield pathBoard_->JumpStrip(board.State().CurrentSubChapterTry.Value() > 0);
  SpawnPlayer(board.CurrentTileIndex());
}

void PopupBoardGameBoard::SpawnPlayer(int tile) {
  // The figure is moved to its tile first, so that it appears there and not where it stood before.
  pathBoard_->UpdatePlayer(tile);
  pathBoard_->Player().Spawn();
  pathBoard_->AtStep(tile).ShowPlayerSpawn();
  PlayAudio(SoundEffectType::BGSpawningPlayer);
}

void PopupBoardGameBoard::OnInfoButtonClicked() {
  // Help stays shut while a turn or the opening plays, under the same condition as closing.
  if (!MayClose()) return;
  auto help = std::make_shared<PageInfoPopupData>();
  help->pages = event_->infoPages;
  help->infoAddressable = addressable_;
  Manager()->ShowPopup<PopupBoardGameInfo>(help);
}

void PopupBoardGameBoard::OnCloseButtonClicked() {
  if (!MayClose()) return;
  // The lesson is broken off before the base class closes the popup that it points at. An ended
  // event takes this way too.
  AbortChapterLesson();
  PopupBase::OnCloseButtonClicked();
}

}  // namespace Quorvel
