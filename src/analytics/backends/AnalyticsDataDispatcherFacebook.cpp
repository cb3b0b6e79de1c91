#include "analytics/backends/AnalyticsDataDispatcherFacebook.h"

#include "analytics/records/AccountRecords.h"
#include "analytics/records/CommerceRecords.h"
#include "base/Contains.h"
#include "core/services/InitializationReports.h"

namespace Quorvel {
namespace {

using Arguments = AnalyticsEventArgs;
constexpr int tutorialLevelIndex = 18;  // whose win ends the tutorial
constexpr std::array specialLevelIndices{9, 17, 20, 39, 40, 60};

void AddTo(FacebookParameters& parameters, const AnalyticsData& record) {
  for (const auto& [key, value] : record.DataDict) {
    if (HasValue(value)) parameters[key] = value;
  }
}
FacebookParameters ProgressOf(const Arguments& arguments) {
  FacebookParameters parameters;
  AddTo(parameters, *arguments.PlayerProgressData);
  return parameters;
}

void Send(const std::string& name, std::optional<float> valueToSum = {},
          const FacebookParameters& parameters = {}) {
  if (IFacebookEvents* client = Service<IFacebookEvents>::Get())
    client->LogAppEvent(name, valueToSum, parameters);
}

void OnLevelWon(const AnalyticsLevelData& data, const Arguments& arguments) {
  const auto current = arguments.PlayerProgressData->LevelIndex();
  if (data.Index() == current) {
    Send("ProgressNextLevel", 1, ProgressOf(arguments));
    FacebookParameters level;
    if (current) level["fb_level"] = *current;
    Send("fb_mobile_level_achieved", {}, level);
  }
  if (data.IsCrownRun() == true || !data.Index()) return;
  if (data.Index() == tutorialLevelIndex) Send("fb_mobile_tutorial_completion");
  if (Contains(specialLevelIndices, *data.Index())) Send(fmt::format("ReachedLevel_{}", *data.Index() + 1));
}

void OnPurchaseSucceeded(const AnalyticsIAPData& data, const Arguments& arguments) {
  IFacebookEvents* client = Service<IFacebookEvents>::Get();
  if (!data.IsForMoney() || !data.ItemPrice() || !client) return;
  FacebookParameters parameters = ProgressOf(arguments);
  AddTo(parameters, data);
  client->LogPurchase(static_cast<float>(data.ItemPrice()->ToDouble()), data.Currency().value_or(""),
                      parameters);
}

void OnPushOpened(const AnalyticsNotificationData& data, const Arguments&) {
  const std::string campaign = data.Fb_push_campaign().value_or("");
  if (!campaign.empty()) Send("fb_mobile_push_opened", {}, {{"fb_push_campaign", campaign}});
}

}  // namespace

AnalyticsDataDispatcherFacebook::AnalyticsDataDispatcherFacebook(AnalyticsEvents& analytics)
    : AnalyticsDataDispatcherBase(analytics) {
  FireStateChanged(ClassName, InitializationState::Initializing);
  if (!Service<IFacebookEvents>::Get()) {
    FireStateChanged(ClassName, InitializationState::InitializationAborted);
    return;
  }
  RegisterOnEvents(analytics);
  InvokeMissingEvents();
  FireStateChanged(ClassName, InitializationState::Initialized);
}

void AnalyticsDataDispatcherFacebook::RegisterOnEvents(AnalyticsEvents& events) {
  const auto counted = [](const char* name) {
    return [name](const auto&, const Arguments& arguments) { Send(name, 1, ProgressOf(arguments)); };
  };
  const auto plain = [](const char* name) { return [name](const auto&, const Arguments&) { Send(name); }; };
  events.LevelStarted.Subscribe(this, "OnLevelStarted", counted("LevelStarted"));
  events.LevelWon.Subscribe(this, "OnLevelWon", OnLevelWon);
  events.PurchaseCurrencySucceeded.Subscribe(this, "OnPurchaseSucceeded", OnPurchaseSucceeded);
  events.AdOpening.Subscribe(this, "OnAdOpening", counted("AdOpening"));
  events.EnteredForegroundFromPushNotification.Subscribe(this, "OnPushOpened", OnPushOpened);
  events.StartedFromPushNotification.Subscribe(this, "OnPushOpened", OnPushOpened);
  events.ClubCreated.Subscribe(this, "OnClubCreated", plain("ClubOpen"));
  events.ClubJoined.Subscribe(this, "OnClubJoined", plain("ClubJoin"));
}

}  // namespace Quorvel
