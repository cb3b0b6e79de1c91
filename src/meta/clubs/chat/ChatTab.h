#pragma once

#include "base/Clock.h"
#include "engine/text/Label.h"
#include "meta/clubs/chat/ChatRecords.h"
#include "meta/clubs/page/Tab.h"
#include "ui/widgets/ScrollView.h"
#include "ui/widgets/TermText.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

class ClubInfoItem;
class EmojiSequencesProvider;
class FetchableItem;
class UiInputField;

// The club's board: what members write, ask for, give and reach. Asks for news every few seconds, and draws
// only rows whose record has changed; all of them when somebody looks different, comes or goes.
class ChatTab : public Tab {
  COMPONENT_BODY(ChatTab)
 public:
  static constexpr std::int64_t PollInterval = 5000;  // ms

  void Show() override;
  void Hide() override;
  void OnOpen() override;
  void PushChatMessage(const std::string& message);
  void PushPinnedMessage(const std::string& message);
  void ScrollToNewMessages();

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  struct Row {
    Handle<SceneObject> Item;
    std::string Shown;  // what it was drawn from
    bool IsPlaced = false;
  };
  struct Rebuild {
    bool ScrollToEnd = false;
    bool IsFirstTime = false;  // the first answer of this visit
  };
  struct Line {
    std::string Text, Message;       // as he wrote it, and as the club reads it
    std::ptrdiff_t TimesBefore = 0;  // that he had written the same
    std::string Writer;              // somebody else may play when it is answered
  };
  bool RebuildView(Rebuild how);  // whether anything has changed
  void UpdateChatInputField();
  void ShowPinnedMessage(const PrivateClubProfile& club);
  bool UpdateFetchable(const ChatRecord& record);
  void ForgetLooks();  // the next rebuild draws all rows anew
  void ForgetPlayer();
  void AddOwn(const ChatRecord& record);
  void PlaceRows(const std::vector<ChatRecord>& records, bool isFirstTime);
  void MarkNewMessages(const std::vector<ChatRecord>& records);
  void UpdateLastSeenMessageTimeStamp();
  ChatReader Reader() const;

  void Poll();
  void ShowNews(std::ptrdiff_t known);
  void PushBoardGameMessages();
  void UpdateFreePlayRequestButton();
  static Routine RequestFreePlays(Handle<ChatTab> self);
  static Routine Post(Handle<ChatTab> self, Line line);
  std::ptrdiff_t TimesWritten(const std::string& message) const;
  void GiveBack(const Line& line);
  void TakeBackWhatHasArrived();

  Handle<ClubInfoItem> myClubItem_;
  Handle<ScrollView> scrollView_;
  Handle<UiRect> listArea_;  // makes room for the pinned message
  Handle<UiInputField> chatInputField_, pinnedMessageInputField_;
  Handle<TermText> chatPlaceholder_;
  Handle<UiRect> pinnedMessageTextArea_;  // ends before the pencil
  Handle<SceneObject> pinnedMessageGO_, editPinMessageGO_, spinnerGO_, newMessagesTagGO_;
  Handle<YieldButton> requestFreePlayButton_;
  Handle<Label> newMessagesTagLabel_;
  TemplateRef newMessagesTemplate_;
  std::shared_ptr<const EmojiSequencesProvider> emojiSequencesProvider_;
  float pinnedHeight_ = 0;

  std::map<std::string, Row> rows_;
  std::string faces_;                // of the members, as the rows show them
  std::vector<ChatRecord> records_;  // as they are shown
  ChatOrder order_;
  RequestMemory requests_;
  std::vector<ChatRecord> written_;    // by the player, since he last asked for the others' news
  Handle<SceneObject> newMessagesGO_;  // the line above the first new one
  std::string lastNewMessageFetchableId_;
  bool areNewMessagesMarked_ = false;  // with the first answer of this look
  NotBefore nextFetch_;
  double askedUntil_ = 0;  // seconds; so long the button says that he has asked for free plays
  std::set<std::string> postsUnderWay_;
  std::optional<Line> returned_;   // that couldn't be sent, as it seems
  std::string draft_;              // what he had begun to write when he switched the chat off
  bool hasWrittenPinned_ = false;  // into the pinned field, and hasn't sent it
  Subscription chatEnabled_, textsChanged_, otherPlayerCame_;
};

}  // namespace Quorvel
