#pragma once

#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "engine/ui/UiImage.h"
#include "presentation/popups/PageInfoPopupData.h"
#include "presentation/popups/PopupOf.h"

// How to play, in pages: the dice board's help and that of the lucky wheel.
namespace Quorvel {

// A step: a picture, and what it says.
class BoardGameInstructionValue : public Component {
  COMPONENT_BODY(BoardGameInstructionValue)
 public:
  void SetStepValue(const InfoAddressable& infoAddressable, int stepNo, const std::string& stepValue,
                    int screenNo);
  void ShowConnection(bool isShown);  // the arrow that leads on to the next one

 private:
  Handle<Label> stepText_;
  Handle<UiImage> stepImage_, arrow_;
};

// A page: its steps below one another.
class BoardGameInstructionScreen : public Component {
  COMPONENT_BODY(BoardGameInstructionScreen)
 public:
  void UpdateSteps(const InfoAddressable& infoAddressable, const std::vector<std::string>& stepValues,
                   int screenNo, const std::vector<int>& connectionsAfter);

 private:
  TemplateRef step_;
  std::vector<Handle<BoardGameInstructionValue>> steps_;
};

class PopupBoardGameInfo : public PopupOf<PageInfoPopupData> {
  COMPONENT_BODY(PopupBoardGameInfo)
 public:
  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void OnNextButtonClicked() { ChangePage(1); }
  void OnPreviousButtonClicked() { ChangePage(-1); }

 private:
  void Fill(const PageInfoPopupData& data) override;
  void ChangePage(int change);
  void ShowPage();

  Handle<Label> headerText_;
  Handle<UiRect> pages_;
  Handle<UiImage> background_, nextArrow_, previousArrow_;
  Handle<UiControl> nextButton_, previousButton_;
  Handle<SceneObject> indicators_;
  TemplateRef page_, indicator_;
  SpriteRef activeMark_, inactiveMark_;

  std::vector<Handle<BoardGameInstructionScreen>> screens_;
  std::vector<Handle<UiImage>> marks_;  // one for each page
  std::vector<std::string> titles_, prewarmed_;
  float moveDistance_ = 0;
  int currentPage_ = 0;
};

}  // namespace Quorvel
