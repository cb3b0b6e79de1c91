/*
 * Fills the help popup with pages of steps and slides between them. PrewarmAssets gathers the
 * pictures and remembers them for ReleaseAssets; Fill lays the pages out in one row and starts on
 * the first. ChangePage moves the whole row, and ShowPage then brings title, marks and buttons in
 * line with currentPage_. Pages count from 0 in the row but from 1 in the picture addresses, as
 * steps do.
 */
#include "meta/boardgame/PopupBoardGameInfo.h"

#include "base/Contains.h"
#include "commands/CommandBehaviour.h"
#include "commands/extension/SceneObjectExtension.h"
#include "commands/ObjectRefs.h"
#include "commands/ValueTweens.h"
#include "core/services/Localization.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(BoardGameInstructionValue, Component, FIELDS(stepText_, stepImage_, arrow_))
COMPONENT(BoardGameInstructionScreen, Component, FIELDS(step_))
COMPONENT(PopupBoardGameInfo, PopupBase,
          FIELDS(headerText_, pages_, background_, nextArrow_, previousArrow_, nextButton_, previousButton_,
                 indicators_, page_, indicator_, activeMark_, inactiveMark_),
          METHODS(OnNextButtonClicked, OnPreviousButtonClicked))

namespace {

// Added to the width of the page area, so that neighbours stay apart during a slide.
constexpr float screenPositionOffsetX = 350;  // between two pages
constexpr double screenTransitionTime = 0.2;

}  // namespace

void BoardGameInstructionValue::SetStepValue(const InfoAddressable& infoAddressable, int stepNo,
                                             const std::string& stepValue, int screenNo) {
  stepText_->SetText(Translate(stepValue));
  const std::string picture = infoAddressable.GetInfoStep(screenNo, stepNo);
  // An image without a sprite is switched off, so it does not show as a blank area. When the
  // picture is not known to the assets nothing is loaded, and a sprite that is already there
  // stays.
  stepImage_->SetEnabled(stepImage_->GetSprite() != nullptr);
  if (Lookups::Assets().HasAtlasLabelForKey(picture)) Lookups::Assets().LoadOnImage(picture, stepImage_);
}

void BoardGameInstructionValue::ShowConnection(bool isShown) { arrow_->Object().SetActive(isShown); }

void BoardGameInstructionScreen::UpdateSteps(const InfoAddressable& infoAddressable,
                                             const std::vector<std::string>& stepValues, int screenNo,
                                             const std::vector<int>& connectionsAfter) {
  Extension::MatchCount(steps_, stepValues.size(), step_, Object());
  // Steps count from 1 here, in the picture addresses and in connectionsAfter; only the list of
  // views counts from 0.
  for (int step = 1; const std::string& value : stepValues) {
    BoardGameInstructionValue& view = *steps_[static_cast<std::size_t>(step - 1)];
    view.SetStepValue(infoAddressable, step, value, screenNo);
    const bool isLast = step == static_cast<int>(stepValues.size());
    // The last step gets no arrow even if it is listed: three steps with connections after 1 and 3
    // show one arrow, after step 1.
    view.ShowConnection(!isLast && Contains(connectionsAfter, step));
    ++step;
  }
}

void PopupBoardGameInfo::PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) {
  const auto data = std::dynamic_pointer_cast<PageInfoPopupData>(popupData);
  // Without page data or a source of addresses there is nothing to collect, and the base class
  // takes over the completion call.
  if (!data || !data->infoAddressable) return PopupBase::PrewarmAssets(popupData, std::move(onComplete));
  prewarmed_ = {data->infoAddressable->InfoBackgroundAddress(),
                data->infoAddressable->InfoNextArrowAddress()};
  for (int page = 1; const InfoValues& values : data->pages) {
    // Must count pages and steps just as Fill and UpdateSteps do, or other pictures would be
    // warmed than are shown later.
    for (int step = 1; step <= static_cast<int>(values.steps.size()); ++step) {
      std::string picture = data->infoAddressable->GetInfoStep(page, step);
      if (Lookups::Assets().HasAtlasLabelForKey(picture)) prewarmed_.push_back(std::move(picture));
    }
    ++page;
  }
  Lookups::Assets().PreWarmAssets<SpriteRef>(prewarmed_,
                                             [onComplete = std::move(onComplete)](bool) { onComplete(); });
}
// The exchange leaves the list empty, so a second call does not release the same pictures again.
void PopupBoardGameInfo::ReleaseAssets() { Lookups::Assets().ReleaseAssets(std::exchange(prewarmed_, {})); }

void PopupBoardGameInfo::Fill(const PageInfoPopupData& data) {
  const std::size_t count = data.pages.size();
  Extension::MatchCount(screens_, count, page_, pages_->Object());
  Extension::MatchCount(marks_, count, indicator_, *indicators_);
  indicators_->SetActive(count > 1);
  // With several pages the background's lower edge moves up by the height of the marks; a single
  // page has no marks and uses the full height.
  UiRect::Of(background_->Object())->SetOffsetMin({0, count > 1 ? UiRect::Of(*indicators_)->Size().y : 0});
  previousButton_->Object().Parent()->SetAsFirstSibling();
  nextButton_->Object().Parent()->SetAsLastSibling();
  titles_.clear();
  for (const InfoValues& page : data.pages) titles_.push_back(Translate(page.title));

  // Without a source of addresses the steps stay unfilled, while titles, marks and places are
  // still set.
  if (data.infoAddressable) {
    for (std::size_t page = 0; page < count; ++page)
      screens_[page]->UpdateSteps(*data.infoAddressable, data.pages[page].steps, static_cast<int>(page) + 1,
                                  data.pages[page].connectionsAfter);
    Lookups::Assets().LoadOnImage(data.infoAddressable->InfoBackgroundAddress(), background_);
    for (const auto& arrow : {nextArrow_, previousArrow_})
      Lookups::Assets().LoadOnImage(data.infoAddressable->InfoNextArrowAddress(), arrow);
  }
  // With an area 1000 wide the distance is 1350, and the pages stand at 0, 1350 and 2700.
  moveDistance_ = pages_->Size().x + screenPositionOffsetX;
  for (std::size_t page = 0; page < count; ++page)
    UiRect::Of(screens_[page]->Object())->SetAnchoredPosition({moveDistance_ * static_cast<float>(page), 0});
  // Puts the row back to the first page, since an earlier show may have left it moved aside.
  pages_->SetAnchoredPosition({0, pages_->AnchoredPosition().y});
  currentPage_ = 0;
  ShowPage();
}

void PopupBoardGameInfo::ShowPage() {
  // Is -1 when there are no pages; both buttons are then hidden and the header is empty.
  const int last = static_cast<int>(titles_.size()) - 1;
  previousButton_->Object().SetActive(currentPage_ > 0);
  nextButton_->Object().SetActive(currentPage_ < last);
  // Undoes the lock that ChangePage puts on the pressed button.
  previousButton_->SetInteractable(true);
  nextButton_->SetInteractable(true);
  for (int page = 0; const auto& mark : marks_)
    mark->SetSprite(page++ == currentPage_ ? activeMark_ : inactiveMark_);
  headerText_->SetText(last < 0 ? "" : titles_[static_cast<std::size_t>(currentPage_)]);
}

void PopupBoardGameInfo::ChangePage(int change) {
  (change > 0 ? nextButton_ : previousButton_)->SetInteractable(false);
  // Holds the target within the row: with three pages, a step on from page 2 stays at 2.
  const int page = std::clamp(currentPage_ + change, 0, static_cast<int>(titles_.size()) - 1);
  // The row moves against the direction of reading: at a distance of 1350, page 2 needs the row at
  // -2700.
  const glm::vec2 place{-moveDistance_ * static_cast<float>(page), pages_->AnchoredPosition().y};
  Commands::RunOn(
      Commands::Sequence(Commands::ChangeTo(ToAnchorRef(pages_), place, screenTransitionTime, Ease::OutSin()),
                         Commands::Do([this, page] {
                           // Set only when the slide has ended, so title, marks and buttons belong
                           // to the old page until the new one is in place.
                           currentPage_ = page;
                           ShowPage();
                         })),
      *this);
}

}  // namespace Quorvel
