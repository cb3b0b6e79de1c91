#include "player/Lookups.h"

#include "analytics/AnalyticsEvents.h"
#include "backend/AWSCognitoLambda.h"
#include "framework/DataFramework.h"
#include "meta/clubs/ClubSettings.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/UserDataBehaviour.h"
#include "player/UserSettings.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

bool Lookups::HasPlayer() { return Service<::Quorvel::Player>::Get() != nullptr; }

// The first question of all starts the game's services.
Player& Lookups::Player() { return HasPlayer() ? *Service<::Quorvel::Player>::Get() : UserData(); }
UserProgress& Lookups::Progress() { return Player().Progress(); }
UserConsumables& Lookups::Wallet() { return Player().Consumables(); }
UserSettings& Lookups::Settings() { return Player().Settings(); }
ClubSettings& Lookups::Club() { return *Settings().Club; }
std::shared_ptr<GameConfigurationWrapper> Lookups::Configuration() {
  return HasPlayer() ? Player().Configuration() : nullptr;
}
AnalyticsEvents& Lookups::Analytics() {
  static AnalyticsEvents unheard;
  AnalyticsEvents* analytics = HasPlayer() ? Player().Analytics() : nullptr;
  return analytics ? *analytics : unheard;
}

UserDataBehaviour& Lookups::UserData() { return DataFramework::Instance()->UserData(); }
GameConfigBehaviour& Lookups::Config() { return DataFramework::Instance()->GameConfig(); }
SolitaireAddressableManager& Lookups::Assets() { return DataFramework::Instance()->Addressable(); }
AWSCognitoLambda& Lookups::Servers() { return DataFramework::Instance()->AwsLambda(); }

}  // namespace Quorvel
