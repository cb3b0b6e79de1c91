#include <gtest/gtest.h>

#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupSettings.h"
#include "tests/kit/PopupScene.h"

using namespace Quorvel;

// One popup of each kind, for people to look at: KEEP_PICTURES=folder.
TEST(PopupPictures, EachKindOfPopup) {
  PopupScene scene;
  auto question = std::make_shared<YesNoData>();
  question->headerText = "Leave the level?";
  question->messageText = "You keep the gold that you have won, but the entry fee is gone.";
  scene.Open<PopupYesNo>(question);
  scene.Picture("question");
  scene.Close();

  auto message = std::make_shared<MessageData>();
  message->messageText = "Saved.";
  scene.Open<PopupMessage>(message);
  scene.Picture("message");
  scene.Close();

  message->messageText = "";
  for (int i = 1; i <= 24; ++i)
    *message->messageText +=
        fmt::format("Line {} of a text that is too long for any screen, so it scrolls.\n", i);
  scene.Open<PopupMessage>(message);
  scene.Picture("message-long");
  scene.Close();

  auto info = std::make_shared<PanelInfoData>();
  info->text =
      "Cards that lie in <h>ice</h> thaw when a card beside them is played. The <h>hammer</h> breaks all ice "
      "at once.";
  scene.Open<PopupPanelInfo>(info);
  scene.Picture("info");
  scene.Close();
  scene.Open<PopupSettings>();
  scene.Picture("settings");
  scene.Close();
}
