#include "meta/events/streak/WinStreakPopups.h"

#include "commands/CommandBehaviour.h"
#include "core/extension/DateTimeExtension.h"
#include "core/services/Localization.h"
#include "core/services/Music.h"
#include "core/types/Sounds.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "meta/events/WinStreak.h"
#include "meta/events/WinStreakSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/audio/AudioController.h"
#include "presentation/popups/InThisShow.h"
#include "presentation/popups/PicturesAhead.h"

namespace Quorvel {

COMPONENT(PopupWinStreakBase, PopupBase, FIELDS(characterAnimator_))
COMPONENT(PopupWinStreakJuggling, PopupWinStreakBase, FIELDS(particlesToHide_))
COMPONENT(PopupWinStreakFlyHigh, PopupWinStreakBase)
COMPONENT(PopupWinStreakStatusBase, PopupBase, FIELDS(timeLeftText_))
COMPONENT(PopupWinStreakJugglingStatus, PopupWinStreakStatusBase,
          FIELDS(catAnimator_, orbsAnimators_, catItemsParticles_, cards_, lockColor_, goodAssetProvider_))

namespace {

AudioController& Audio() { return AudioController::Instance(); }

// In step with the map's song, whenever it joins.
void PlayJugglingRhythm() {
  Audio().PlayLoopedAudio(SoundEffectType::WinStreakJuggleMusic, {.Time = Audio().MusicTime()});
}

// Unless the popup was closed meanwhile.
void After(PopupBase& popup, double seconds, std::function<void()> action) {
  Commands::RunOn(Commands::DelayedAction(seconds, InThisShow(popup, std::move(action))), popup);
}

}  // namespace

// --- the announcements ---

void PopupWinStreakBase::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  LoadPicturesAhead(characterAnimator_->Object());
  characterAnimator_->Object().SetActive(false);
  After(*this, 0.5, [this] {
    characterAnimator_->Object().SetActive(true);
    characterAnimator_->SetTrigger(StartTrigger);
  });
}

void PopupWinStreakJuggling::SetData(const PopupData& popupData) {
  PopupWinStreakBase::SetData(popupData);
  After(*this, 13.0 / 6, PlayJugglingRhythm);
}
void PopupWinStreakJuggling::OnCloseButtonClicked() {
  if (!MayClose()) return;
  for (const auto& sparks : particlesToHide_) sparks->StopAndClear();  // they would outlast the fade
  Audio().StopLoopedAudio(SoundEffectType::WinStreakJuggleMusic);
  PopupWinStreakBase::OnCloseButtonClicked();
}

void PopupWinStreakFlyHigh::SetData(const PopupData& popupData) {
  PopupWinStreakBase::SetData(popupData);
  After(*this, 0.5, [] {
    Audio().CrossFadeMusicTo(MusicType::WinStreakFlyingHighEntry, false, 0.5);
    Audio().PlayLoopedAudio(SoundEffectType::WinStreakFlyingHighWindLoop);
  });
}
void PopupWinStreakFlyHigh::OnCloseButtonClicked() {
  if (!MayClose()) return;
  PopupWinStreakBase::OnCloseButtonClicked();
  Audio().CrossFadeMusicTo(MusicType::Menu, true, 0.5);
  Audio().StopLoopedAudio(SoundEffectType::WinStreakFlyingHighWindLoop);
}

// --- how far it is ---

void PopupWinStreakStatusBase::OnWake() {
  ended_ = timeLeftText_->Ended.Subscribe(
      [this] { After(*this, SecondsOpenAfterEnd, [this] { OnCloseButtonClicked(); }); });
}

std::shared_ptr<const WinStreak> PopupWinStreakStatusBase::Begin() {
  const WinStreakSetting& streak = *Lookups::Progress().WinStreak;
  const auto event = GetActiveEvent<WinStreak>(streak);
  const auto end = event ? Extension::ToValidDateTime(streak.GetEndTimestamp(*event, false)) : std::nullopt;
  timeLeftText_->Object().SetActive(end.has_value());
  timeLeftText_->SetEnd(end, Translate(TimeLeftLocTag));
  if (!event) OnCloseButtonClicked();
  return event;
}

void PopupWinStreakStatusBase::OnCloseButtonClicked() {
  if (!MayClose()) return;
  timeLeftText_->SetEnd({});
  PopupBase::OnCloseButtonClicked();
}

glm::vec2 PlaceInArc(std::size_t i, std::size_t n) {
  const float x = static_cast<float>(i) - (static_cast<float>(n) - 1) / 2;
  return {x * 230, 40 - x * x * 50};
}

void PopupWinStreakJugglingStatus::SetData(const PopupData& popupData) {
  PopupWinStreakStatusBase::SetData(popupData);
  faster_ = SpeedUp(SkipType::Streak);
  const auto event = Begin();
  if (!event) return;
  WinStreakSetting& streak = *Lookups::Progress().WinStreak;
  const int rank = event->GetRankByWinStreak(streak.CurrentWinStreak.Value());
  ShowRungs(*event, static_cast<std::size_t>(rank + 1), streak.ShowNextRank());
  if (rank > 0) PlayJugglingRhythm();
  streak.ShowedNextRank();
}

void PopupWinStreakJugglingStatus::ShowRungs(const WinStreak& event, std::size_t reached, bool hasNewRank) {
  catAnimator_->Play("Idle");
  if (hasNewRank) catAnimator_->SetTrigger("NewBonus");
  const auto& rungs = event.rankedRewards;
  const std::size_t count = std::min(rungs.size(), orbsAnimators_.size());
  for (std::size_t i = 0; i < orbsAnimators_.size(); ++i) {
    Animator& orb = *orbsAnimators_[i];
    const bool isNew = hasNewRank && i + 1 == reached;
    UiRect::Of(*orb.Object().Parent())->SetAnchoredPosition(PlaceInArc(i, count));
    orb.Object().Parent()->SetActive(i < count);
    orb.SetFloat("Delay", static_cast<float>(i));
    orb.Play("Dark");
    if (i < reached && !isNew) {
      orb.SetTrigger("Idle");
      catItemsParticles_[i]->Play();
    }
    if (!isNew) continue;
    After(*this, 0.5, [sparks = catItemsParticles_[i]] { sparks->Play(); });
    After(*this, 1, [lantern = orbsAnimators_[i]] { lantern->SetTrigger("Collect"); });
  }
  for (std::size_t i = 0; i < cards_.size(); ++i) {
    cards_[i]->Object().Parent()->SetActive(i < rungs.size());
    if (i >= rungs.size() || !rungs[i].booster) continue;
    cards_[i]->SetSprite(goodAssetProvider_->GetGoodSprite(*rungs[i].booster));
    cards_[i]->SetTint(i < reached ? Color{} : lockColor_);
  }
}

void PopupWinStreakJugglingStatus::OnCloseButtonClicked() {
  if (!MayClose()) return;
  PopupWinStreakStatusBase::OnCloseButtonClicked();
  for (const auto& sparks : catItemsParticles_) sparks->StopAndClear();
  Audio().StopLoopedAudio(SoundEffectType::WinStreakJuggleMusic);
  faster_.End();
}

}  // namespace Quorvel
