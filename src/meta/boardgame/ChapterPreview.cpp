#include "meta/boardgame/ChapterPreview.h"

#include "commands/extension/SceneObjectExtension.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Audio.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "meta/boardgame/BoardProgressionItemUI.h"
#include "meta/rewards/GoldPreview.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(ChapterPreview, Component,
          FIELDS(marks_, checkMark_, darkOverlay_, chapterImage_, itemsBack_, chapterGlow_, inactiveOverlay_,
                 whiteOverlay_, titleText_, goldPreview_, animator_, mark_))

namespace {

constexpr double frames10 = 10.0 / 60;

}  // namespace

void ChapterPreview::OnWake() { animator_->SetEnabled(false); }

void ChapterPreview::UpdateContent(const BoardGameAddressable& skin, int index, int userCurrentChapter,
                                   int userCurrentSubChapter, int totalSubChapter, int gold) {
  const bool isDone = index < userCurrentChapter;
  const bool isAsleep = index > userCurrentChapter;
  animator_->WriteDefaultValues();
  chapterGlow_->Object().SetActive(!isAsleep);
  darkOverlay_->SetActive(isAsleep);
  inactiveOverlay_->Object().SetActive(isAsleep);
  checkMark_->SetActive(isDone);
  goldPreview_->Object().SetActive(!isDone);
  goldPreview_->Object().SetLocalScale(glm::vec3(1));
  goldPreview_->SetGold(gold);
  titleText_->SetText(Extension::FormatWith(Translate("bG_chapterHeader"), index + 1));

  SolitaireAddressableManager& assets = Lookups::Assets();
  const std::string overlay = skin.KeyOf(BoardGameAddressable::Picture::ChapterWhite);
  for (const auto& [address, image] : {std::pair(skin.GetChapterBackPreview(index), chapterImage_),
                                       {skin.KeyOf(BoardGameAddressable::Picture::ItemsBack), itemsBack_},
                                       {skin.GetChapterPreviewGlow(index), chapterGlow_},
                                       {overlay, inactiveOverlay_},
                                       {overlay, whiteOverlay_}})
    assets.LoadOnImage(address, image);

  Extension::MatchCount(items_, static_cast<std::size_t>(totalSubChapter), mark_, *marks_);
  for (int board = 0; const auto& item : items_)
    item->SetActive(isDone || board++ < userCurrentSubChapter, skin.TrophyFilled(index),
                    skin.TrophyEmpty(index), skin.TrophyGlow(index));
}

CommandDelegate ChapterPreview::Shine() { return Play("Shine", 22); }

Routine ChapterPreview::ChapterComplete(std::function<void()> release, Handle<SceneObject> owner) {
  co_yield Commands::WaitForSeconds(frames10);
  if (!items_.empty()) {
    items_.back()->SetActive(true, true);
    co_yield items_.back()->Glow();
  }
  PlayAudio(SoundEffectType::BGThreeTophies);
  co_yield Commands::ForEachSequence(items_, [](const auto& item) { return item->Shine(); });
  release();
  co_yield Commands::WaitForSeconds(frames10);
  co_yield goldPreview_->PlayAnim("GoldReward", 80);
  co_yield goldPreview_->MoveGoldParticlesToTarget(*owner, *UiRect::Of(*owner->Parent()), 1.3f, false, false);
  checkMark_->SetActive(true);
  co_yield Play("Complete", 60);
}

Routine ChapterPreview::ChapterOpen() {
  chapterGlow_->Object().SetActive(true);
  co_yield Play("Open", 130);
  darkOverlay_->SetActive(false);
  inactiveOverlay_->Object().SetActive(false);
}

CommandDelegate ChapterPreview::Play(std::string trigger, int frames) {
  return Commands::Sequence(Commands::Do([this, trigger = std::move(trigger)] {
                              animator_->SetEnabled(true);
                              animator_->SetTrigger(trigger);
                            }),
                            Commands::WaitForSeconds(frames / 60.0),
                            Commands::Do([this] { animator_->SetEnabled(false); }));
}

}  // namespace Quorvel
