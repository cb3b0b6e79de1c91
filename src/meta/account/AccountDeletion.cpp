#include "meta/account/AccountDeletion.h"

#include "backend/logins/AppleSignInHelper.h"
#include "backend/logins/FBHandler.h"
#include "core/services/Localization.h"
#include "core/services/PreferenceStore.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/account/HelpshiftBehaviour.h"
#include "meta/account/PopupDeleteAccount.h"
#include "meta/inbox/InboxHelper.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/flow/WaitFor.h"

namespace Quorvel {
namespace {

constexpr double shortestPause = 2, longestPause = 60;  // seconds between two requests to the servers
constexpr double longestRequest = 60;
constexpr double longestSync = 25;

// On the device from the first request to the servers until the player reads what came of it. Goes with all
// else that he has here.
constexpr std::string_view openDeletion = "openDeletion";

// Who has asked the support, and whom it has agreed to delete, until he has answered: others may play on this
// device meanwhile.
constexpr std::string_view requestedBy = "deletionRequestedBy", agreedFor = "deletionAgreedFor";

void Keep(std::string_view key, const std::optional<std::string>& value) {
  IPreferenceStore* store = Service<IPreferenceStore>::Get();
  if (!store) return;
  value ? store->SetString(key, *value) : store->DeleteKey(key);
  store->Save();
}
std::optional<std::string> Kept(std::string_view key) {
  const IPreferenceStore* store = Service<IPreferenceStore>::Get();
  return store ? store->GetString(key) : std::nullopt;
}

// How a step outside the game ended.
struct Outcome {
  bool IsFine = false;
  std::string Error;
};
using Step = std::function<void(std::function<void()> onSuccess, std::function<void(const std::string&)>)>;

CommandDelegate Run(const Step& step, const Answer<Outcome>& outcome) {
  return Commands::Do([=] {
    step([outcome] { outcome.Give({.IsFine = true}); },
         [outcome](const std::string& error) { outcome.Give({.Error = error}); });
  });
}
// For steps in which the player has something to do: they have no limit.
CommandDelegate RunAndWait(const Step& step, const Answer<Outcome>& outcome) {
  return Commands::Sequence(Run(step, outcome),
                            Commands::WaitWhile([outcome] { return !outcome.HasCome(); }));
}

std::vector<std::shared_ptr<DeleteAccountData>> Questions() {
  std::vector<std::shared_ptr<DeleteAccountData>> questions;
  for (int i = 0; i < 3; ++i) {
    auto& question = questions.emplace_back(std::make_shared<DeleteAccountData>());
    question->greenButtonText = Translate("pu_delete_account_next");
    question->redButtonText = Translate("pu_delete_account_exit");
    question->redButtonAction = [] {};
    question->withConfirmation = true;
  }
  questions[0]->messageText = Translate("pu_delete_account_dialog_1");
  questions[1]->longMessageText = Translate("pu_delete_account_dialog_2");
  questions[2]->messageText = Translate("pu_delete_account_dialog_3");
  questions[2]->greenButtonText = Translate("pu_yesno_yes");
  return questions;
}

// The sign-in service has to see the player once more before it forgets him.
std::vector<Step> StepsToRevoke(AppleSignInHelper& apple) {
  if (!apple.SignedIn()) return {};
  return {[&apple](auto onSuccess, auto onError) { apple.SignInAgain(onSuccess, onError); },
          [&apple](auto onSuccess, auto onError) {
            apple.CallNewServiceWithSIWATokenToRevoke(onSuccess, onError);
          }};
}

// Nothing of the player may reach the servers once they have deleted him. There is no way back from here.
Routine EndSyncs() {
  UserDataBehaviour& player = DataFramework::Instance()->UserData();
  player.StopSyncing();
  const auto isQuiet = [&player] { return !player.MayReplaceGame(); };
  if (isQuiet()) co_return;
  const Busy spinner = ShowSpinner();
  co_yield WaitFor(isQuiet, longestSync);
}

// The player sees that something happens, and hears when it takes longer than that.
Routine DeleteAtTheServers(Answer<bool> isDelayed) {
  DataFramework& services = *DataFramework::Instance();
  const Step request = [&services](auto onSuccess, auto onError) {
    services.UserData().DeleteAllLinkedAccounts(onSuccess, onError);
  };
  Keep(openDeletion, "");
  for (double pause = shortestPause;; pause = std::min(2 * pause, longestPause)) {
    const Answer<Outcome> outcome;
    const bool isFirst = pause == shortestPause;
    {
      const Busy spinner = isFirst ? ShowSpinner() : Busy();
      co_yield Run(request, outcome);
      co_yield WaitFor(outcome, longestRequest);
    }
    if (outcome.HasCome() && outcome.Get()->IsFine) co_return;
    if (isFirst) {
      Keep(openDeletion, std::nullopt);
      ShowError(Translate("pu_delete_account_waiting"));
      isDelayed.Give(true);
    }
    co_yield Commands::WaitForSeconds(pause);
  }
}

Routine EndAccount(Answer<bool> isDelayed) {
  co_yield DeleteAtTheServers(isDelayed);
  DataFramework::Instance()->UserData().ClearIdentityAndStopSyncing();
  auto end = std::make_shared<DeleteAccountData>();
  end->messageText = Translate("pu_delete_account_uninstall_game");
  end->greenButtonText = Translate("pu_delete_account_close_game");
  end->greenButtonAction = [] { Engine::Current().Quit(); };
  PopupManager& popups = PopupManager::Instance();
  while (popups.IsShowPending()) co_yield nullptr;
  if (auto* popup = popups.ShowPopup<PopupDeleteAccount>(end)) popup->CanBeClosed = false;
}

Routine DeleteForGood() {
  co_yield EndSyncs();
  if (auto& facebook = DataFramework::Instance()->FBHandler(); facebook.IsLoggedIn())
    facebook.Logout([] { ShowError(Translate("pu_settings_facebook_login_failed")); });
  co_yield EndAccount({});
}

Routine Ask(std::shared_ptr<DeleteAccountData> question, Answer<bool> goesOn) {
  question->greenButtonAction = [goesOn] { goesOn.Give(true); };
  co_yield ShowAndWait<PopupDeleteAccount>(question);
}

// Nobody is known where the servers name no players.
bool HasAgreedForHim() {
  const std::optional<std::string> player = Kept(agreedFor);
  return player && (player->empty() || *player == Lookups::Configuration()->myLinkedCognitoId);
}

// On the map, when nothing else speaks, and once the servers have said whose game this is.
bool CanBeAsked() {
  DataFramework& services = *DataFramework::Instance();
  return services.InboxHelper().CanShowPopups() && services.UserData().MayReceiveGoods();
}

}  // namespace

Routine DeleteAccount() {
  for (const auto& question : Questions()) {
    const Answer<bool> goesOn;
    co_yield Ask(question, goesOn);
    if (!goesOn.HasCome()) co_return;
  }
  DataFramework& services = *DataFramework::Instance();
  auto& apple = services.AppleSignInHelper();
  const std::string siwaId = apple.UserId();
  for (const Step& step : StepsToRevoke(apple)) {
    const Answer<Outcome> outcome;
    co_yield RunAndWait(step, outcome);
    if (!outcome.Get()->IsFine) {
      ShowError(outcome.Get()->Error);
      co_return;
    }
  }
  if (services.Helpshift().Sdk().Available()) {
    services.Helpshift().ShowDeleteAccountConversation(siwaId);
  } else {
    co_yield DeleteForGood();
  }
}

void SetDeletionRequested(bool isRequested) {
  Keep(requestedBy, isRequested ? std::optional(Lookups::Configuration()->myLinkedCognitoId) : std::nullopt);
}
bool IsDeletionRequested() { return Kept(requestedBy).has_value(); }
// Who has asked on another device plays here now: his game has brought that.
void AgreeToDeletion() {
  Keep(agreedFor, Kept(requestedBy).value_or(Lookups::Configuration()->myLinkedCognitoId));
}
bool IsDeletionAgreed() { return Kept(agreedFor).has_value(); }

Routine DeleteAgreedAccount() {
  while (!HasAgreedForHim() || !CanBeAsked()) co_yield nullptr;
  const Answer<bool> goesOn;
  co_yield Ask(Questions().back(), goesOn);
  if (!HasAgreedForHim()) co_return;  // somebody else has signed in meanwhile
  if (goesOn.HasCome()) {
    co_yield DeleteForGood();
  } else {
    Keep(agreedFor, std::nullopt);
    // His game may have come from the servers since he asked.
    Lookups::Progress().AwaitingAccountDeletionConfirmation.SetValue(false);
  }
}

bool IsDeletionOpen() { return Kept(openDeletion).has_value(); }

Routine FinishDeletion() {
  Keep(agreedFor, std::nullopt);  // he has said yes, and a second answer would change nothing
  const Answer<bool> isDelayed;
  PopupManager::Instance().Run(EndAccount(isDelayed));
  co_yield Commands::WaitWhile([isDelayed] { return !isDelayed.HasCome(); });
}

}  // namespace Quorvel
