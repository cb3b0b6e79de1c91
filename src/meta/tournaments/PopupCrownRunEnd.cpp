/*
 * Leads the player through the end of a crown run in stages. Fill stores the result and hides all
 * but the crown and the first button; that button starts ShowResults, which fills the rows,
 * reveals the throne and the prize, and then brings the claim button. Claim plays the prize, takes
 * a winner on to the hall of fame and closes the popup. request_, bundle_ and hasChest_ are set in
 * Fill and read by the later stages.
 */
#include "meta/tournaments/PopupCrownRunEnd.h"

#include "commands/TransformTweens.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "meta/rewards/bundles/BundleGroup.h"
#include "meta/tournaments/PopupHallOfFame.h"
#include "presentation/audio/AudioController.h"
#include "presentation/audio/Silence.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/popups/FadeWhenCovered.h"

namespace Quorvel {

COMPONENT(PopupCrownRunEnd, PopupBase,
          FIELDS(headerText_, ownRankText_, crownGo_, profileBasicGo_, throne_, throneStartPos_,
                 throneMoveTarget_, profileBasic_, profileThrone_, throneImage_, chestImage_, bundleGroup_,
                 showResultsButton_, claimRewardButton_, goodAssetProvider_),
          METHODS(OnShowResultsButtonClicked, OnClaimRewardsButtonClicked))

namespace {

constexpr float throneScale = 0.72f;  // where there must be room below it

// Switching the object on or off is not enough: the throne, for one, is left at a scale of 0.72 by
// the show.
void Reset(SceneObject& object, bool isActive) {
  object.SetActive(isActive);
  object.SetLocalScale(glm::vec3(1));
}

CommandDelegate Reveal(Handle<SceneObject> object, float scale = 1) {
  return Commands::Sequence(Commands::SetActive(object, true),
                            Commands::SwitchState(object, false, 0.4f, 0.2f, scale));
}
CommandDelegate Remove(Handle<SceneObject> object) { return Commands::SwitchState(object, true); }

}  // namespace

void PopupCrownRunEnd::Fill(const PopupTournamentEndData& data) {
  // Held until ShowResults ends it, or OnFadedOut if the show never gets that far.
  silence_ = HoldSilence();
  request_ = data.endData;
  bundle_ = data.bundle;
  // A winner sees a chest whatever his bundle holds; others see one only if the bundle does not
  // come down to a single good.
  hasChest_ = IsWinner() || !GoodWithoutChest(bundle_, CrownRunGoodsWithoutChest);
  // Steps left over from an earlier showing must not act on the stage that is set up below.
  show_.Clear();
  headerText_->SetText(Translate("pu_crownRunEnd_header"));
  Reset(*crownGo_, true);
  Reset(showResultsButton_->Object(), true);
  showResultsButton_->SetInteractable(true);
  for (SceneObject* later : {profileBasicGo_.Get(), throne_.Get(), &chestImage_->Object(),
                             &bundleGroup_->Object(), &claimRewardButton_->Object()})
    Reset(*later, false);
}

void PopupCrownRunEnd::OnFrame() {
  // The popup cannot be closed by hand, so when Update returns false the claim button is brought
  // from here and the player is not stuck.
  if (!show_.Update(GetEngine().DeltaTime(), "PopupCrownRunEnd")) ShowClaimButton();
}

// --- the result

void PopupCrownRunEnd::OnShowResultsButtonClicked() {
  if (!showResultsButton_->Interactable()) return;
  // Disabled at the first click, so that a second one cannot start the show again.
  showResultsButton_->SetInteractable(false);
  AudioController::Instance().CrossFadeMusicTo(MusicType::CrownRunLoop, false, 0.5);
  show_.Play([this] { return ShowResults(); });
}

void PopupCrownRunEnd::FillRows() {
  LeagueUserProfile me = LeagueUserProfile::GetMyLeagueUserProfile();
  // Score and rank are those of the finished run, in place of what the player's own profile holds.
  me.score = request_.tournamentScore;
  me.rank = request_.tournamentRank;
  // Ranks count from 0: rank 3 is shown as 4, and rank 0 is the winner.
  ownRankText_->SetText(fmt::format("{}", me.rank + 1));
  (IsWinner() ? profileThrone_ : profileBasic_)->SetMemberProfile(me, me.rank, bundle_);
  if (!IsWinner()) {
    // The throne belongs to somebody else here; without a hall of fame entry an empty one takes
    // the seat.
    const HallOfFameEntry winner = request_.hallOfFameEntry.value_or(HallOfFameEntry());
    profileThrone_->SetMemberProfile(winner.GetProfile(), 0, std::nullopt, winner.royalTitle);
  }
  // Reads back the profile that was just put on the throne, so it has to follow both cases above.
  throneImage_->SetProfile(profileThrone_->UserProfile(), true);
  chestImage_->SetSprite(goodAssetProvider_->GetewardChestSprite(CrownChestOf(request_.tournamentRank)));
  if (!hasChest_) bundleGroup_->SetContent(bundle_, 1);
}

Routine PopupCrownRunEnd::ShowResults() {
  using namespace Commands;
  co_yield Parallel(Remove(crownGo_), Remove(showResultsButton_->Object()));
  // The rows change while they are still hidden: the closed stage has gone, and nothing of the
  // result is revealed yet.
  FillRows();
  headerText_->SetText(Translate(IsWinner() ? "pu_crownRunEnd_champion" : "pu_crownRunEnd_meetChampion"));
  const Handle<SceneObject> prize = hasChest_ ? chestImage_->Object() : bundleGroup_->Object();
  if (IsWinner()) {
    silence_.End();
    // For a winner the throne appears at full size at its start position, then shrinks and moves
    // within a second, and the prize follows. For others it stands at the target in its small size
    // from the beginning.
    throne_->SetLocalPosition(throneStartPos_->LocalPosition());
    co_yield Reveal(throne_);
    co_yield Parallel(ScaleTo(throne_, throneScale, 1, Ease::InOutSin()),
                      MoveTo(throne_, throneMoveTarget_->LocalPosition(), 1, Ease::InOutSin(), true));
    co_yield Reveal(prize);
  } else {
    throne_->SetLocalPosition(throneMoveTarget_->LocalPosition());
    // Runs beside the show instead of as a step of it, so the reveals below need not wait the two
    // seconds.
    RunOn(DelayedAction(2, [this] { silence_.End(); }), *this);  // the music lets the fanfare end
    co_yield Parallel(Reveal(throne_, throneScale), Reveal(profileBasicGo_), Reveal(prize),
                      PlayAudio(SoundEffectType::CrownRunRank));
  }
  ShowClaimButton();
}

// The only way on: it comes whatever broke before it.
void PopupCrownRunEnd::ShowClaimButton() {
  Reset(claimRewardButton_->Object(), true);
  claimRewardButton_->SetInteractable(true);
}

// --- the prize, which the wallet holds already

void PopupCrownRunEnd::OnClaimRewardsButtonClicked() {
  if (!claimRewardButton_->Interactable() || !MayClose()) return;
  claimRewardButton_->SetInteractable(false);
  StartRoutine(Claim());
}

Routine PopupCrownRunEnd::Claim() {
  // Locals are destroyed in reverse order, so playing lets go of the popup before closes asks it
  // to close. Swapped, the request would come while the popup is still held open. This also covers
  // the early co_return.
  const Busy closes(WhileAlive(*this, [this] { PopupBase::OnCloseButtonClicked(); }));
  const Busy playing = HoldOpen();
  const auto* data = DataAs<PopupTournamentEndData>();
  const auto held = data ? data->held : nullptr;
  if (hasChest_) {
    chestImage_->Object().SetActive(false);
    FadeWhenCovered(*this);
    co_yield Manager()->ShowBundlePopupsAndWaitForClose(bundle_,
                                                        {.headerText = Translate("pu_tournament_reward"),
                                                         .chestType = CrownChestOf(request_.tournamentRank),
                                                         .held = held});
  } else {
    if (held) held->End();  // the flight begins
    co_yield bundleGroup_->ShowAnimations(*UiRect::Of(*Object().Parent()));
  }
  // Only a winner has a title to choose; for the others the popup closes here.
  if (!IsWinner()) co_return;
  const auto fame = std::make_shared<PopupHallOfFameData>();
  fame->crownEndData = request_;
  fame->showTitleChoice = true;
  co_yield ShowAndWait<PopupHallOfFame>(fame);
}

void PopupCrownRunEnd::OnFadedOut() {
  // Both are ended here as well, in case the popup fades before the show has run to its end.
  show_.Clear();
  silence_.End();
  AudioController::Instance().CrossFadeMusicTo(MusicType::Menu, false, 0.5);
}

}  // namespace Quorvel
