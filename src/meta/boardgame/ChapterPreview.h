#pragma once

#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "meta/boardgame/BoardGameAddressable.h"

namespace Quorvel {

class BoardProgressionItemUI;
class GoldPreview;

// A chapter of the dice board, as a page of a picture book: with a mark for each of its boards, and the gold
// that waits at its end. It is done, open, or still asleep in the dark.
class ChapterPreview : public Component {
  COMPONENT_BODY(ChapterPreview)
 public:
  // Both as they are to be shown: while a chapter is being completed, that is a step behind the truth.
  void UpdateContent(const BoardGameAddressable& skin, int index, int userCurrentChapter,
                     int userCurrentSubChapter, int totalSubChapter, int gold);

  // Its last mark lights up, all marks shine, and the gold flies into the top bar, which the owner borrows.
  // `release` ends what held that gold back.
  Routine ChapterComplete(std::function<void()> release, Handle<SceneObject> owner);
  Routine ChapterOpen();
  CommandDelegate Shine();  // when all of them are done

 protected:
  void OnWake() override;

 private:
  CommandDelegate Play(std::string trigger, int frames);

  Handle<SceneObject> marks_, checkMark_, darkOverlay_;
  Handle<UiImage> chapterImage_, itemsBack_, chapterGlow_, inactiveOverlay_, whiteOverlay_;
  Handle<Label> titleText_;
  Handle<GoldPreview> goldPreview_;
  Handle<Animator> animator_;
  TemplateRef mark_;
  std::vector<Handle<BoardProgressionItemUI>> items_;
};

}  // namespace Quorvel
