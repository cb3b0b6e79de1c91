#include "base/Types.h"
#include "sdk/analytics/records/Action.h"
#include "sdk/analytics/records/GameTask.h"
#include "sdk/analytics/records/Identifier.h"

namespace kl::analytics::event {

ENUM(Action, BuyWithIAP, BuyWithGameCurrency, Bonus, AdsBonus, SocialGift, Trade, Use, Update, Sell, Activate,
     Deactivate, NoChange, BuyWithExternalPurchase)
ENUM(IdType, Ruvex, BackendId, FacebookId, FacebookTokenForBusiness, AppleIdfv, AppleIdfa, AndroidId,
     GoogleAdvertisingId, AmazonAdvertisingId, ICloudKeyChain, GooglePlayServices, KelvoraId,
     CoppaRestrictedDeviceId, ThirdPartyDeviceIdentifier, ThirdPartyUserIdentifier, SignInWithAppleUserId,
     PlayerId)
ENUM(TaskType, SideContent, Achievement, Quest, Collection, Unlock, PVP, PVE, Social, Experience, Other)
ENUM(GameTaskTimeline, Start, End, Update)

}  // namespace kl::analytics::event
