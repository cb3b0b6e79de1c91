#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/Json.h"
#include "core/services/Service.h"
#include "engine/scene/Component.h"
#include "framework/IStartable.h"

namespace Quorvel {

// The client library of a customer-support chat, on devices that have one. It calls HelpshiftBehaviour by the
// names of its methods, on the object whose name it was installed with.
class ISupportSdk {
 public:
  virtual ~ISupportSdk() = default;
  virtual void Install(const std::string& platformId, const std::string& domain,
                       const Json& configuration) = 0;
  virtual void ShowFAQs(const Json& configuration) = 0;
  virtual void ShowConversation(const Json& configuration) = 0;
};

// How the player reaches the support.
class IHelpshift {
 public:
  virtual ~IHelpshift() = default;
  virtual bool Available() const = 0;
  virtual bool ShowSupport() = 0;  // false when nothing could be opened
  virtual void ShowDeleteAccountConversation(const std::string& siwaId) = 0;
};

// The support as a service. Who wants his account deleted asks for it in a conversation: once the support has
// agreed there, maybe in a later run, he is asked a last time.
class HelpshiftBehaviour : public Component, public IStartable {
  COMPONENT_BODY(HelpshiftBehaviour)
 public:
  static constexpr const char* GameName = "Solitaire Glimmora";
  static constexpr const char* DeleteAccountPrefilledMessageLocTag = "delete_account_helpshift_message";

  Routine Start() override;
  Routine LateStart() override;
  IHelpshift& Sdk() const { return *sdk_; }  // before the start always the page on the web

  void ShowDeleteAccountConversation(const std::string& siwaId);
  bool AwaitingForDeletionConfirmation() const;

  // Called by the client library. Despite the name the replies are the support's, never the player's own
  // words. One with a "1" in it agrees to the deletion, all others change nothing. A conversation ends when
  // the support closes it, not with the player's window: a wish for deletion that is still open ends with it.
  void newConversationStarted(const std::string& message);
  void userRepliedToConversation(const std::string& message);
  void conversationEnded();

 protected:
  void OnWake() override;

 private:
  void SetAwaiting(bool isAwaiting);
  void AskAgreed();

  std::unique_ptr<IHelpshift> sdk_;
  bool initializingAccountDeletion_ = false;
  RoutineHandle question_;
};

}  // namespace Quorvel
