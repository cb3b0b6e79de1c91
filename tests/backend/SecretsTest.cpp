/*
 * Plays through logins, a club, server refusals, a purchase and a level while log lines are
 * collected, then searches them for values that must not be there. The fakes supply easily
 * recognised values, and identifiers made along the way are gathered from the settings, the club
 * and the saved files. Two rules are checked: neither keys nor identifiers may appear in the log,
 * and keys may not appear in files that others can read.
 */
#include <gtest/gtest.h>

#include <regex>

#include "backend/local/LocalBackend.h"
#include "backend/logins/FBHandler.h"
#include "backend/Network.h"
#include "backend/privacy/AdvertisingId.h"
#include "base/Records.h"
#include "meta/shop/PopupShop.h"
#include "meta/shop/purchase/IAPHandler.h"
#include "meta/shop/purchase/PurchasesSetting.h"
#include "meta/shop/purchase/StoreInProcess.h"
#include "player/UserDataBehaviour.h"
#include "player/UserSettings.h"
#include "sdk/common/Log.h"
#include "sdk/common/Services.h"
#include "sdk/services/AuthService.h"
#include "tests/backend/LoginFakes.h"
#include "tests/kit/AnyClub.h"
#include "tests/kit/GameRun.h"

namespace Quorvel {
namespace {

struct AdvertisingIds : IAdvertisingIdProvider {
  void RequestAdvertisingId(std::function<void(AdvertisingIdAnswer)> answer) override {
    answer({"id-for-advertisers", true, ""});
  }
  Service<IAdvertisingIdProvider> Provided{*this};
};

// All lines, from any thread and at every level.
struct WholeLog : Kelvora::LogWriter {
  WholeLog() {
    Log::SetEcho(false);
    // This shared pointer owns nothing, so the manager never deletes the object, and the
    // destructor has to remove the writer before the object is gone.
    Kelvora::LoggerManager::AddWriter("whole", std::shared_ptr<LogWriter>(std::shared_ptr<void>(), this));
    Kelvora::LoggerManager::SetDefaultLogLevel(Kelvora::LogLevel::Trace, "whole");
  }
  ~WholeLog() override {
    Kelvora::LoggerManager::RemoveWriter("whole");
    Log::SetEcho(true);
  }
  void Write(const Kelvora::LogInfo& info) override { Add(LineOf(info)); }
  void Add(const std::string& line) {
    // Lines arrive from the writer and from the listener, possibly on several threads, so Text
    // grows only under the lock.
    const std::lock_guard guard(Lock);
    Text += line + "\n";
  }
  std::mutex Lock;
  std::string Text;
  // Declared last, so that it is destroyed before the text and the lock its callback uses.
  Subscription Ear = Log::Listen([this](const LogLine& line) { Add(line.Text); });
};

// Identifiers are written in several ways.
std::string Plain(std::string text) {
  // Log and secret both pass through here before they are compared: "AB-12" and "ab12" both become
  // "ab12".
  std::erase(text, '-');
  std::ranges::transform(text, text.begin(),
                         [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
  return text;
}

// Of installations, players, clubs and what was bought, as this program and its servers make them.
void FindIdentifiers(const std::string& text, std::set<std::string>& found) {
  // Three forms, in upper or lower case: 8-4-4-4-12 hexadecimal digits, "guest-" with 32 of them,
  // and "local-" with three numbers, such as local-1-20-3.
  static const std::regex form(
      "[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}|guest-[0-9a-f]{32}|local-[0-9]+-[0-9]+-[0-9]+",
      std::regex::icase);
  for (std::sregex_iterator at(text.begin(), text.end(), form), end; at != end; ++at) found.insert(at->str());
}

}  // namespace

TEST(Secrets, AreNeitherInTheLogOfAnEveningNorReadableByOthers) {
  // Created first and so destroyed last, it also hears the game being set up and taken down.
  WholeLog log;
  SocialNetwork network;
  network.Token = FacebookToken{"id-of-facebook", "token-of-facebook"};
  network.Answer.ResultDictionary = *Json::Parse(
      R"({"id":"id-of-facebook","first_name":"Ada","friends":{"data":[{"id":"id-of-friend"}]},)"
      R"("picture":{"data":{"url":"https://pictures.local/id-of-picture?hash=hash-of-picture"}}})");
  AppleDevice apple;
  apple.Credential = AppleCredential{"id-of-apple", "code-of-apple"};
  AdvertisingIds advertisers;
  GameRun run;
  DataFramework& game = *DataFramework::Instance();
  game.AnalyticsDataDispatcher().HandleDeviceToken("token-of-pushes", "token-of-device");
  game.AppleSignInHelper().SignIn({}, {}, AppleLoginOptions::All);
  JoinAnyClub();
  run.Rest(2);

  // What servers say when they refuse something.
  const std::pair<int, const char*> refusals[] = {
      {403, R"({"email":"mail-of-player"})"},
      {200, R"({"handledError":{"identifier":700,"message":"mail-of-player"}})"},
      {200, R"({"unhandledError":{"code":"ValidationException","message":"mail-of-player"}})"}};
  // A refusal comes either as status 403 or as status 200 with the error in the body. Each body
  // carries mail-of-player, so writing it to the log unchanged would be noticed below.
  for (const auto& [status, body] : refusals) {
    Network::Current().Local().Disturb(
        "SyncUser", [=](const auto&, const auto& reply) { reply({.Status = status, .Body = body}); });
    Lookups::UserData().SyncWithServer();
    run.Rest(1);
  }
  network.Answer.Error = "400: there is no id-of-friend";
  game.FBHandler().GetFirstName("id-of-stranger", [](const std::string&) {});

  const auto configuration = Lookups::Configuration();
  const auto club = configuration->clubProfile;
  const auto others = std::make_shared<PrivateClubProfile>(*club);
  others->clubMembers.clear();
  Lookups::Club().HandleNewUsersClub(others);

  game.IAPHandler().LocalStore()->ListProducts(*configuration);
  auto* shop = PopupManager::Instance().ShowPopup<PopupShop>(std::make_shared<ShopPopupData>());
  run.Rest(1);
  shop->BuyBundle(configuration->GetBundleById(configuration->userInterface.shop.products.front().bundleId));
  run.Rest(2);
  run.GoHome();
  run.Win();

  const auto folder = Kelvora::AuthFolder(Kelvora::CommonServices::Current().Settings);
  // Gathered only after the run, which needs to have left a token file by now: value() throws
  // without one, so the search can't silently lack that key.
  const std::set<std::string> keys = {"token-of-facebook",
                                      "code-of-apple",
                                      "token-of-pushes",
                                      "token-of-device",
                                      std::string(LocalBackend::ApiKey),
                                      Kelvora::GuestId(folder),
                                      Files::Read(folder / "token").value(),
                                      "eyJhbGciOi"};  // so begins every token of a login
  // Identifiers are held to less than keys: they must stay out of the log, but a file readable by
  // others may contain them.
  std::set<std::string> secrets = {"id-of-facebook",  "id-of-friend", "id-of-stranger",     "id-of-picture",
                                   "hash-of-picture", "id-of-apple",  "id-for-advertisers", "mail-of-player"};
  secrets.insert(keys.begin(), keys.end());
  const auto& purchases = Lookups::Settings().Purchases->GrantedIds.ParsedValue();
  secrets.insert(purchases.begin(), purchases.end());
  FindIdentifiers(Lookups::Settings().GetJsonDataLocally().Write(), secrets);
  FindIdentifiers(ToJson(*club).Write(), secrets);
  for (const auto& entry : std::filesystem::recursive_directory_iterator(Files::PersistentFolder())) {
    if (!entry.is_regular_file()) continue;
    const std::string text = Files::Read(entry.path()).value_or("");
    // Comes before the permission check, so that identifiers from private files are searched for
    // in the log too.
    FindIdentifiers(text, secrets);
    using std::filesystem::perms;
    if ((entry.status().permissions() & perms::others_read) == perms::none) continue;
    for (const std::string& key : keys) EXPECT_FALSE(text.contains(key)) << entry.path() << key;
  }
  const std::string text = Plain(log.Text);
  // Without trace lines in the log, finding no secret there would prove little. Plain has already
  // lowered the case, hence "post".
  EXPECT_TRUE(text.contains("request: {method:post")) << "also traces";
  for (const std::string& secret : secrets) EXPECT_FALSE(text.contains(Plain(secret))) << secret;
}

}  // namespace Quorvel
