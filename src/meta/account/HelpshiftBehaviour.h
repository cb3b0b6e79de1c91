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
  virtual void ShowDeleteAccountConversation(const std::string& siwaId,
                                             const std::function<void()>& onSuccess,
                                             const std::function<void()>& onFail) = 0;
};

// The support as a service. An account is deleted in a conversation: the support's answer there decides, and
// may come in a later run.
class HelpshiftBehaviour : public Component, public IStartable {
  COMPONENT_BODY(HelpshiftBehaviour)
 public:
  static constexpr const char* GameName = "Solitaire Glimmora";
  static constexpr const char* DeleteAccountPrefilledMessageLocTag = "delete_account_helpshift_message";

  Routine Start() override;
  Routine LateStart() override { co_return; }
  IHelpshift& Sdk() const { return *sdk_; }  // before the start always the page on the web

  // One of the two is called when the support has answered, if this run lasts until then.
  void ShowDeleteAccountConversation(const std::string& siwaId, std::function<void()> onSuccess,
                                     std::function<void()> onFail);
  bool AwaitingForDeletionConfirmation() const;

  // Called by the client library.
  void newConversationStarted(const std::string& message);
  void userRepliedToConversation(const std::string& message);
  void conversationEnded();

 protected:
  void OnWake() override;

 private:
  void SetAwaiting(bool isAwaiting);

  std::unique_ptr<IHelpshift> sdk_;
  bool initializingAccountDeletion_ = false;
  std::function<void()> deleteAccountSuccessCallback_, deleteAccountFailCallback_;
};

}  // namespace Quorvel
