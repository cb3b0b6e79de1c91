#pragma once

#include "sdk/analytics/records/Record.h"
#include "sdk/analytics/records/Shared.h"

// Purchases, and goods that come and go.
namespace kl::analytics::event {

CHOICES(ExecutionEnvironment, Development, QA, Staging, Production, Unknown)
CHOICES(ExternalPurchaseService, xsolla)
CHOICES(AppleSubscriptionNotificationType, InitialBuy, Cancel, Renewal, InteractiveRenewal,
        DidChangeRenewalPref)
NESTED(AmazonReceipt, (std::string, user), (std::string, receipt))
NESTED(AppleReceipt, (std::string, receipt))
CHOICES(CurrencyType, USD, EUR, GBP, AUD, NZD, INR, CAD, CNY, JPY, MXN, CHF, ZAR, AED, AFN, ALL, AMD, ANG,
        AOA, ARS, AWG, AZN, BAM, BBD, BDT, BGN, BHD, BIF, BMD, BND, BOB, BRL, BSD, BTN, BWP, BYR, BZD, CDF,
        CLP, COP, CRC, CUP, CVE, CZK, DJF, DKK, DOP, DZD, ECS, EGP, ERN, ETB, FJD, FKP, GEL, GGP, GHS, GIP,
        GMD, GNF, GWP, GYD, HKD, HNL, HRK, HTG, HUF, IDR, ILS, IQD, IRR, ISK, JMD, JOD, KES, KGS, KHR, KMF,
        KPW, KRW, KWD, KYD, KZT, LAK, LBP, LKR, LRD, LSL, LTL, LVL, LYD, MAD, MDL, MGF, MKD, MMK, MNT, MOP,
        MRO, MUR, MVR, MWK, MYR, MZN, NAD, NGN, NIO, NOK, NPR, OMR, PAB, PEN, PGK, PHP, PKR, PLN, PYG, QAR,
        QTQ, RON, RSD, RUB, RWF, SAR, SBD, SCR, SDG, SEK, SGD, SHP, SLL, SOS, SRD, SSP, STD, SVC, SYP, SZL,
        THB, TJS, TMT, TND, TOP, TRY, TTD, TWD, TZS, UAH, UGX, UYU, UZS, VEF, VND, VUV, WST, XAF, XCD, XOF,
        XPF, YER, ZMW, ZWD, Unknown)
NESTED(FacebookReceipt, (std::string, signedRequest))
NESTED(FlexionReceipt, (std::string, receipt), (std::string, signature), (Maybe<std::string>, submarket))
NESTED(GoogleReceipt, (std::string, receipt), (std::string, signature))
NESTED(SamsungReceipt, (std::string, purchaseId))
FULL_EVENT(Transaction, 1250, (Maybe<std::string>, storeTransactionId), (Maybe<AppleReceipt>, appleReceipt),
           (Maybe<GoogleReceipt>, googleReceipt), (Maybe<AmazonReceipt>, amazonReceipt),
           (Maybe<FacebookReceipt>, facebookReceipt), (Maybe<SamsungReceipt>, samsungReceipt),
           (Maybe<FlexionReceipt>, flexionReceipt), (Maybe<std::string>, productId),
           (Maybe<std::int32_t>, extendedPriceThousandth), (Maybe<CurrencyType>, isoCurrencyCode),
           (Maybe<std::string>, isoCountryCode), (Given<List<BalanceChange>>, productDetails),
           (Maybe<GameBalances>, balances), (Maybe<PlayerState>, playerState), (Maybe<bool>, isValid),
           (Maybe<std::int64_t>, validatedAt), (Maybe<ExecutionEnvironment>, environment),
           (Maybe<std::string>, productBundleId), (Maybe<Identifier>, advertisingId))
NESTED(ExternalPurchaseServiceRecord, (ExternalPurchaseService, type), (UUID, purchaseUUID))
FULL_EVENT(ItemAction, 1236, (Action, action), (Given<List<BalanceChange>>, itemDeltas),
           (Maybe<PlayerState>, playerState), (Maybe<GameBalances>, balances, NoDefault()),
           (Maybe<UUID>, transactionUUID), (Maybe<Identifier>, senderId),
           (Maybe<std::string>, reasonForBonus), (Maybe<std::string>, productBundleId),
           (Maybe<ExternalPurchaseServiceRecord>, externalPurchaseService))
NESTED(AppleReceiptInfo, (std::int32_t, quantity), (std::string, transactionId),
       (std::string, originalTransactionId), (std::int64_t, purchaseDate),
       (std::int64_t, originalPurchaseDate), (Maybe<std::int64_t>, expiresDate, NoDefault()),
       (Maybe<std::int32_t>, expirationIntent, NoDefault()),
       (Maybe<std::int32_t>, isInBillingRetryPeriod, NoDefault()), (bool, isTrialPeriod),
       (bool, isInIntroOfferPeriod), (Maybe<std::int64_t>, cancellationDate, NoDefault()),
       (Maybe<std::int32_t>, cancellationReason, NoDefault()), (Maybe<std::string>, appItemId, NoDefault()),
       (Maybe<std::string>, externalVersionIdentifier, NoDefault()), (std::string, webOrderLineItemId),
       (Maybe<std::int32_t>, autoRenewStatus, NoDefault()),
       (Maybe<std::string>, autoRenewProductId, NoDefault()),
       (Maybe<std::int32_t>, priceConsentStatus, NoDefault()), (Maybe<std::string>, bundleId, NoDefault()),
       (Maybe<std::string>, bundleVersion, NoDefault()), (Maybe<std::string>, productId, NoDefault()),
       (Maybe<std::string>, uniqueIdentifier, NoDefault()),
       (Maybe<std::string>, uniqueVendorIdentifier, NoDefault()), (Maybe<std::string>, itemId, NoDefault()))
PLAIN_EVENT(AppleSubscriptionNotification, 1256, (Game, game, SchemaDefault(Game{"na", Market::Apple})),
            (std::string, environment), (AppleSubscriptionNotificationType, notificationType),
            (std::string, password), (Maybe<std::string>, originalTransactionId, NoDefault()),
            (Maybe<std::int64_t>, cancellationDate, NoDefault()),
            (Maybe<std::string>, webOrderLineItemId, NoDefault()), (Maybe<Bytes>, latestReceipt, NoDefault()),
            (Maybe<AppleReceiptInfo>, latestReceiptInfo, NoDefault()),
            (Maybe<Bytes>, latestExpiredReceipt, NoDefault()),
            (Maybe<AppleReceiptInfo>, latestExpiredReceiptInfo, NoDefault()), (bool, autoRenewStatus),
            (Maybe<std::string>, autoRenewAdamId, NoDefault()), (std::string, autoRenewProductId),
            (Maybe<std::string>, expirationIntent, NoDefault()))
NESTED(GooglePubsubMessage, (Maybe<std::string>, data), (Maybe<Dictionary<std::string>>, attributes),
       (std::string, messageId), (std::string, publishTime))
PLAIN_EVENT(GoogleSubscription, 1257, (Game, game, SchemaDefault(Game{"na", Market::Google})),
            (GooglePubsubMessage, message), (std::string, subscription))
SDK_INTERNAL(AppleReceiptInfo, AppleSubscriptionNotification, GooglePubsubMessage, GoogleSubscription)

}  // namespace kl::analytics::event
