#include "meta/boardgame/PopupChapterOverview.h"

#include "commands/extension/SceneObjectExtension.h"
#include "commands/TransformTweens.h"
#include "core/extension/DateTimeExtension.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "framework/config/GameConfiguration.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/boardgame/ChapterPreview.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "meta/rewards/GoldPreview.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/audio/Silence.h"

namespace Quorvel {

COMPONENT(PopupChapterOverview, PopupBase,
          FIELDS(chapters_, congratulation_, closeButton_, timer_, background_, timeLeftText_, rewardHeader_,
                 goldPreview_, overviewAnimator_, chapter_),
          METHODS(OnHurried))

namespace {

using Group = BoardGameAddressable::Group;

}  // namespace

bool PopupChapterOverview::CanBeOpened(const PopupData&, PopupSkipResponse& skipResponse) {
  skipResponse = PopupSkipResponse::None;
  // Kept for the whole show: an event that is complete ends meanwhile.
  event_ = Service<ParsedQuorvelEvents>::Get()->GetCurrentEvent<BoardGame>(*Lookups::Progress().BoardGame);
  addressable_ = event_ ? BoardGameAddressable::Get(*event_) : nullptr;
  return addressable_ != nullptr;
}

void PopupChapterOverview::PrewarmAssets(const PopupData&, std::function<void()> onComplete) {
  Lookups::Assets().PreWarmAssets<AtlasRef>(
      {addressable_->PathOf(Group::ChaptersPreview)},
      [back = addressable_->PathOf(Group::ChapterPreviewBack), onComplete = std::move(onComplete)](bool) {
        Lookups::Assets().PreWarmAssets<TextureRef>({back}, [onComplete](bool) { onComplete(); });
      });
}
void PopupChapterOverview::ReleaseAssets() {
  Lookups::Assets().ReleaseAssets({addressable_->PathOf(Group::ChapterPreviewBack)});
  Lookups::Assets().ReleaseAtlasAssets({addressable_->PathOf(Group::ChaptersPreview)});
}

void PopupChapterOverview::Fill(const ChapterOverviewData& data) {
  silence_ = HoldSilence();
  overviewAnimator_->WriteDefaultValues();
  overviewAnimator_->SetEnabled(false);
  congratulation_->SetActive(false);
  closeButton_->SetActive(true);
  timer_->SetActive(true);
  rewardHeader_->Object().SetActive(true);
  const bool isAllPaid =
      Lookups::Progress().BoardGame->LastChapterComplete.Value() && !data.isChapterCompleted;
  goldPreview_->Object().SetActive(!isAllPaid);
  goldPreview_->Object().SetLocalScale(glm::vec3(1.5f));
  goldPreview_->SetGold(BoardGame::GoldOf(event_->fullCompletionBundleId));

  rewardHeader_->SetText(
      isAllPaid ? Translate("bG_complete")
                : Extension::FormatWith(Translate("bG_conditionRewards"), event_->chapterIds.size()));
  timeLeftText_->SetEnd(
      Extension::ToValidDateTime(Lookups::Progress().BoardGame->GetEndTimestamp(*event_, false)),
      Translate("events_timeLeft"));
  Lookups::Assets().LoadOnTexturee(addressable_->PathOf(Group::ChapterPreviewBack), background_);
  ShowChapters(data.isChapterCompleted);
  if (data.isChapterCompleted) show_.Play(Complete(data.heldReward));
}

// The event's chapters in their order; the catalogue has those of other events, too.
void PopupChapterOverview::ShowChapters(bool isChapterCompleted) {
  const auto& catalogue = BoardGame::ConfigValues::Of(*Lookups::Configuration()).chapters;
  const BoardGameSetting& state = *Lookups::Progress().BoardGame;
  Extension::MatchCount(previews_, event_->chapterIds.size(), chapter_, *chapters_);

  const int current = state.CurrentChapter.Value() - isChapterCompleted;
  for (int index = 0; const std::string& id : event_->chapterIds) {
    const auto chapter = std::ranges::find(catalogue, id, &BoardGame::Chapter::id);
    const int boards = chapter == catalogue.end() ? 0 : static_cast<int>(chapter->subChapters.size());
    const int done = index != current ? 0 : isChapterCompleted ? boards - 1 : state.CurrentSubChapter.Value();
    previews_[static_cast<std::size_t>(index)]->UpdateContent(
        *addressable_, index, current, done, boards,
        chapter == catalogue.end() ? 0 : BoardGame::GoldOf(chapter->completionBundleId));
    ++index;
  }
}

void PopupChapterOverview::OnFrame() {
  // A show that breaks closes the popup itself.
  static_cast<void>(show_.Update(GetEngine().DeltaTime(), "PopupChapterOverview"));
}

void PopupChapterOverview::OnCloseButtonClicked() {
  if (!MayClose()) return;
  silence_.End();
  PopupBase::OnCloseButtonClicked();
}

void PopupChapterOverview::Restore() {
  show_.Clear();
  silence_.End();
}

Routine PopupChapterOverview::Complete(std::shared_ptr<Busy> heldReward) {
  const Busy closes(WhileAlive(*this, [this] { OnCloseButtonClicked(); }));
  const Busy playing = HoldOpen();
  const auto next = static_cast<std::size_t>(Lookups::Progress().BoardGame->CurrentChapter.Value());
  const bool isEventComplete = next >= previews_.size();
  closeButton_->SetActive(false);
  timer_->SetActive(!isEventComplete);
  rewardHeader_->Object().SetActive(!isEventComplete);
  const auto release = [heldReward] {
    if (heldReward) heldReward->End();
  };
  if (next > 0 && next <= previews_.size()) co_yield previews_[next - 1]->ChapterComplete(release, Object());
  release();
  if (isEventComplete) {
    co_yield CompleteEvent();
  } else {
    co_yield previews_[next]->ChapterOpen();
  }
}

Routine PopupChapterOverview::CompleteEvent() {
  using namespace Commands;
  Quorvel::PlayAudio(SoundEffectType::BGLastChapterShine);
  co_yield WaitForSeconds(10.0 / 60);
  co_yield ForEachSequence(previews_, [](const auto& preview) { return preview->Shine(); });
  co_yield WaitForSeconds(0.5);
  overviewAnimator_->SetEnabled(true);
  overviewAnimator_->SetTrigger("Disappear");
  co_yield WaitForSeconds(50.0 / 60);
  co_yield goldPreview_->PlayAnim("GoldRewardEvent", 80);
  congratulation_->SetActive(true);
  overviewAnimator_->SetTrigger("Complete");
  co_yield WaitForSeconds(1);
  co_yield goldPreview_->MoveGoldParticlesToTarget(Object(), *UiRect::Of(*Object().Parent()), 3, true, true);
  co_yield Commands::ScaleTo(goldPreview_->Object(), 0, 1.0 / 3, Ease::OutSin());
  co_yield WaitForSeconds(0.5);
}

}  // namespace Quorvel
