/*
 * Lists the winners of past crown runs, newest first, and lets a new winner choose his title. Fill
 * opens one of two views: the list with its close button, or the choice with a preview of the
 * player. ChooseRoyalTitle sends the choice, and a good answer switches to the list and fetches it
 * again. The rows are kept in currentHallOfFameUsers_ from one showing to the next, until a new
 * answer rebuilds them.
 */
#include "meta/tournaments/PopupHallOfFame.h"

#include <fmt/chrono.h>

#include "backend/AWSCognitoLambda.h"
#include "core/extension/DateTimeExtension.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "player/Lookups.h"
#include "presentation/audio/AudioController.h"

namespace Quorvel {

COMPONENT(HallOfFameUserItem, UserItem, FIELDS(dateText_, clubName_, clubBadge_))
COMPONENT(PopupHallOfFame, PopupBase,
          FIELDS(hallOfFameScrollView_, hallOfFameItem_, titleSelectionUserItem_, titleSelection_,
                 loadingSpinnerGO_, titleSelector_, closeButton_, selectRoyalTitleButton_, headerText_),
          METHODS(ChooseRoyalTitle))

namespace {

// The selector works with positions in this array, so the texts made in OnWake and the title that
// is sent have to follow the same order.
constexpr RoyalTitle availableRoyalTitles[] = {RoyalTitle::King, RoyalTitle::Queen};

// The title without a name.
std::string TextOf(RoyalTitle title) {
  // The pattern is filled with an empty name, which can leave spaces at either end: "King {}"
  // would become "King " and then "King".
  std::string text = Extension::FormatWith(Translate(fmt::format("royalTitle_{}", NameOf(title))), "");
  while (text.ends_with(' ')) text.pop_back();
  // If nothing is left, find_first_not_of returns npos; the minimum turns that into 0, where
  // substr would otherwise throw.
  return text.substr(std::min(text.size(), text.find_first_not_of(' ')));
}

std::string DateText(std::int64_t timestamp) {
  const auto moment = Extension::ToValidDateTime(timestamp);
  if (!moment) return {};
  // fmt::gmtime prints a time as UTC, so the local time is first passed off as UTC. The text then
  // shows the player's own date.
  const DateTime local = Extension::AsSameUtc(ToLocalTime(*moment));
  return Extension::FormatWith(Translate("date_short"),
                               fmt::gmtime(std::chrono::floor<std::chrono::seconds>(local)));
}

}  // namespace

// --- one winner

void HallOfFameUserItem::SetHallOfFameEntry(const HallOfFameEntry& entry) {
  // Stored first, since the name, the points and the date are all read from it.
  hallOfFameEntry_ = entry;
  const LeagueUserProfile profile = entry.GetProfile();
  SetUserProfile(profile);
  ShowClub(*clubBadge_, *clubName_, profile.clubProfile);
  PlaceName(*nameText_, profile.clubProfile.has_value());
}

void HallOfFameUserItem::SetTitle(RoyalTitle title) {
  // The name contains the title through NameText, so the item has to be refreshed.
  hallOfFameEntry_.royalTitle = title;
  RefreshUserProfile();
}

void HallOfFameUserItem::RefreshUserProfile() {
  UserItem::RefreshUserProfile();
  dateText_->SetText(DateText(hallOfFameEntry_.entryTimestamp));
}

std::string HallOfFameUserItem::NameText() const {
  return WithTitle(UserItem::NameText(), hallOfFameEntry_.royalTitle);
}
std::string HallOfFameUserItem::PointsText() const {
  // An entry without a profile counts as 0, and a score below 1 shows no text instead of a zero.
  const int score = hallOfFameEntry_.profile ? hallOfFameEntry_.profile->score : 0;
  return score < 1 ? "" : Extension::AsAssetString(score, SpriteAsset::Crown);
}

// --- all of them

void PopupHallOfFame::OnWake() {
  std::vector<std::string> titles;
  for (const RoyalTitle title : availableRoyalTitles) titles.push_back(TextOf(title));
  // Fill and OnTitleChange use titleInput_ without a check, so it has to exist before either of
  // them runs.
  titleInput_.emplace(*titleSelection_, std::move(titles));
  titleChanged_ = titleInput_->SelectionChange.Subscribe([this] { OnTitleChange(); });
}

void PopupHallOfFame::Fill(const PopupHallOfFameData& data) {
  leaderboardId_ = data.crownEndData.leaderboardId;
  ShowChoice(data.showTitleChoice);
  // A winner is held here until his choice has been answered, well or badly. Without a choice the
  // empty Busy replaces whatever was held before.
  choosing_ = data.showTitleChoice ? HoldOpen() : Busy();
  // Rows from an earlier showing can be looked at during the fetch, so the spinner is for an empty
  // list.
  loadingSpinnerGO_->SetActive(currentHallOfFameUsers_.empty());
  Fetch();
  if (data.showTitleChoice) {
    HallOfFameEntry preview = data.crownEndData.hallOfFameEntry.value_or(HallOfFameEntry());
    LeagueUserProfile me = LeagueUserProfile::GetMyLeagueUserProfile();
    if (preview.profile) {
      // The preview uses the player's present profile, but the score and, if there is one, the
      // club come from the winning entry.
      me.score = preview.profile->score;
      if (preview.profile->clubProfile) me.clubProfile = preview.profile->clubProfile;
    }
    preview.profile = std::move(me);
    titleSelectionUserItem_->SetHallOfFameEntry(preview);
    titleInput_->SetIndex(0);
    // Called directly, so that the preview has its title even if setting the index reports no
    // change.
    OnTitleChange();
  }
  PlayAudio(SoundEffectType::CrownRunHalloffame);
}

void PopupHallOfFame::ShowChoice(bool isShown) {
  headerText_->SetText(Translate(isShown ? "pu_hallOfFame_choose" : "pu_hallOfFame_header"));
  titleSelector_->SetActive(isShown);
  hallOfFameScrollView_->SetActive(!isShown);
  closeButton_->SetActive(!isShown);
}

// Without an answer the rows of the last time stay.
void PopupHallOfFame::Fetch() {
  // The answer may come after the popup is gone: WhileAlive guards the failures, and the handle is
  // tested before the rows are rebuilt.
  const auto stop = WhileAlive(*this, [this] { loadingSpinnerGO_->SetActive(false); });
  Lookups::Servers().GetHallOfFameAsync(
      {.OnResult =
           [self = Handle<PopupHallOfFame>(this)](const std::vector<HallOfFameEntry>& entries) {
             if (self) self->RebuildHallOfFame(entries);
           },
       .OnError = [stop](const Json&) { stop(); },
       .OnException = [stop](const CloudFrontException&) { stop(); }});
}

void PopupHallOfFame::RebuildHallOfFame(std::vector<HallOfFameEntry> entries) {
  // Entries with the same timestamp stay in the order in which they were received.
  std::ranges::stable_sort(entries, std::greater(), &HallOfFameEntry::entryTimestamp);
  hallOfFameScrollView_->GenerateItems(
      entries, currentHallOfFameUsers_, hallOfFameItem_,
      [](SceneObject& row, const HallOfFameEntry& entry, int) {
        row.SetActive(true);
        row.Get<HallOfFameUserItem>()->SetHallOfFameEntry(entry);
      },
      false);
  loadingSpinnerGO_->SetActive(false);
}

// --- the player's title

void PopupHallOfFame::OnTitleChange() {
  titleSelectionUserItem_->SetTitle(availableRoyalTitles[titleInput_->CurrentIndex()]);
}

void PopupHallOfFame::ChooseRoyalTitle() {
  loadingSpinnerGO_->SetActive(true);
  // Keeps a second choice from being sent while the first is under way.
  selectRoyalTitleButton_->SetInteractable(false);
  // Whatever the answer is, he may go: the servers keep the title that they have.
  const auto fail = WhileAlive(*this, [this] {
    loadingSpinnerGO_->SetActive(false);
    selectRoyalTitleButton_->SetInteractable(true);
    choosing_.End();
    closeButton_->SetActive(true);
  });
  Lookups::Servers().ChooseHallOfFameTitleAsync(
      availableRoyalTitles[titleInput_->CurrentIndex()], leaderboardId_,
      {.OnResult =
           [fail, self = Handle<PopupHallOfFame>(this)](const HallOfFameEntry& entry) {
             // Needed after a success too: it stops the spinner, frees the button and ends the
             // hold before the list is shown.
             fail();
             if (self) self->OnTitleChosen(entry);
           },
       .OnError = [fail](const Json&) { fail(); },
       .OnException = [fail](const CloudFrontException&) { fail(); }});
}

void PopupHallOfFame::OnTitleChosen(HallOfFameEntry entry) {
  // A row that is already there gets the title at once, without waiting for the fetch below. For a
  // first win there may be no such row yet, and then the fetch has to bring it.
  if (const auto row = currentHallOfFameUsers_.find(entry.leaderboardId);
      row != currentHallOfFameUsers_.end() && row->second)
    row->second->Get<HallOfFameUserItem>()->SetTitle(entry.royalTitle);
  ShowChoice(false);
  Fetch();
}

void PopupHallOfFame::OnCloseButtonClicked() {
  // While closing is refused, the music stays as it is.
  if (!MayClose()) return;
  AudioController::Instance().CrossFadeMusicTo(MusicType::Menu, false, 0.5);
  PopupBase::OnCloseButtonClicked();
}

}  // namespace Quorvel
