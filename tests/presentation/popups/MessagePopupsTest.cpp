#include <gtest/gtest.h>

#include "presentation/popups/MessagePopups.h"
#include "tests/kit/Pointer.h"
#include "tests/kit/PopupScene.h"
#include "tests/kit/Says.h"

using namespace Quorvel;

TEST(MessagePopups, SayWhatTheirCallersWantAndElseTheUsualWords) {
  PopupScene scene;
  const auto error = std::make_shared<ErrorData>();
  error->messageText = "The gate is closed.";
  const PopupBase* popup = scene.Open<PopupError>(error);
  for (const std::string& text :
       {*error->messageText, Translate("pu_message_error"), Translate(PopupBase::OkayLocTag)})
    EXPECT_TRUE(Says(*popup, text));
  scene.Close();

  const auto info = std::make_shared<PanelInfoData>();
  info->text = "Ice melts beside a played card.";
  EXPECT_TRUE(Says(*scene.Open<PopupPanelInfo>(info), info->text));
  scene.Close();

  popup = PopupManager::Instance().ShowPurchaseUnavailabilityPU();
  EXPECT_TRUE(Says(*popup, Translate("shop_purchase_fail_header")));
  EXPECT_TRUE(Says(*popup, Translate("shop_purchase_fail_message")));
}

TEST(MessagePopups, AQuestionHearsEachAnswerOnce) {
  PopupScene scene;
  std::string heard;
  const auto question = std::make_shared<YesNoData>();
  question->yesButtonAction = [&] { heard += "yes "; };
  question->noButtonAction = [&] { heard += "no "; };
  for (const char* button :
       {"panel/content/buttons/noButton", "panel/content/buttons/yesButton", "panel/closeButton"}) {
    const PopupBase* popup = scene.Open<PopupYesNo>(question);
    SceneObject& answer = *popup->Object().Find(button);
    for (int tap = 0; tap < 2; ++tap) Tap(answer);
    scene.Wait(1);
    EXPECT_FALSE(popup->IsOpen());
  }
  EXPECT_EQ(heard, "no yes no ");
}

TEST(MessagePopups, AYesThatGivesSomethingUpLooksAsNoDoesElse) {
  PopupScene scene;
  const auto question = std::make_shared<YesNoData>();
  const auto looks = [&](bool invitesNo) {
    question->invitesNo = invitesNo;
    const SceneObject& buttons = *scene.Open<PopupYesNo>(question)->Object().Find("panel/content/buttons");
    const std::pair shown(buttons.Find("noButton/face/back")->Get<UiImage>()->GetSprite(),
                          buttons.Find("yesButton/face/back")->Get<UiImage>()->GetSprite());
    scene.Close();
    return shown;
  };
  const auto [no, yes] = looks(false);
  EXPECT_NE(no, yes);
  for (int show = 0; show < 2; ++show) EXPECT_EQ(looks(true), std::pair(yes, no));
  EXPECT_EQ(looks(false), std::pair(no, yes));
}

TEST(MessagePopups, TheSecondTapOfADoubleTapAnswersNoOtherQuestion) {
  PopupScene scene;
  bool isAnswered = false;
  const auto next = std::make_shared<YesNoData>();
  next->yesButtonAction = [&] { isAnswered = true; };
  const auto first = std::make_shared<YesNoData>();
  first->yesButtonAction = [&] { PopupManager::Instance().ShowPopup<PopupYesNo>(next); };
  const glm::vec2 yes =
      PixelOf(*scene.Open<PopupYesNo>(first)->Object().Find("panel/content/buttons/yesButton"));
  TapAt(scene.World, yes);
  scene.Wait(0.2);
  TapAt(scene.World, yes);
  EXPECT_FALSE(isAnswered);
  scene.Wait(0.5);
  TapAt(scene.World, yes);
  EXPECT_TRUE(isAnswered);
}
