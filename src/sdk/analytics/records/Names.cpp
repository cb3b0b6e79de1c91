#include "base/Types.h"
#include "sdk/analytics/records/Action.h"
#include "sdk/analytics/records/Identifier.h"

namespace kl::analytics::event {

ENUM(Action, BuyWithIAP, BuyWithGameCurrency, Bonus, AdsBonus, SocialGift, Trade, Use, Update, Sell, Activate,
     Deactivate, NoChange, BuyWithExternalPurchase)
ENUM(IdType, Ruvex, BackendId, FacebookId, FacebookTokenForBusiness, AppleIdfv, AppleIdfa, AndroidId,
     GoogleAdvertisingId, AmazonAdvertisingId, ICloudKeyChain, GooglePlayServices, KelvoraId,
     CoppaRestrictedDeviceId, ThirdPartyDeviceIdentifier, ThirdPartyUserIdentifier, SignInWithAppleUserId,
     PlayerId)

}  // namespace kl::analytics::event
