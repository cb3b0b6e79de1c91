#include "core/LogCode.h"

#include "base/Types.h"
#include "core/Logger.h"

namespace Quorvel {

ENUM(LogCode, None, SystemLowMemoryWarning, SystemOutOfMemoryError, TimeSettingDiscrepancy,
     SettingCannotBeLoaded, SettingNotImplemented, AudioNotAssigned, AdIdNotFetchable,
     FirebaseDependenciesMissing, IAPInitialisationFailed, IAPPurchaseEventNotReturning, BillingDisabled,
     WWWLoadSpriteError, FbApiError, FbCouldNotLoadProfilePicture, FBConnectionError, FBInvalidOrExpiredError,
     FbNotLoggedInAtLoginSuccess, LambdaHandledError, LambdaUnhandledError, ReceiptValidationError,
     LambdaException, LambdaTimeOutError, DynamoDBValidationError, LambdaServerError, LambdaOutOfSyncError,
     LambdaUpdateVersionError, AWSSimpleNotificationFailedToRegister, HttpError, CurlError,
     ConfigurationLoadError, IOSCrashReport, BackupException, BackupLoaded, GlyphWarning,
     ClientOutOfSyncError, FacebookWarning, FirebaseMysteryError, GLSLLinkFail, EnginePauseSessionError,
     GooglePlayGamesError, EngineScreenPositionOutOfFrustrum, EngineCoroutineError, EngineCameraError,
     EngineSerializationError, EngineSoundInstanceError, AddressablesConnectionError,
     AddressablesDependencyError, AvroSerializationException, LevelAdjustFactorOutOfRange, LevelConfigError,
     FTUEFormattingError, CommandQueueDeltaTimeNegative, PendingPurchaseError, RemoteConfigFetchError,
     AvroAnalyticsSendingError, AdMobAdapterInitializationError, GotClubWithoutUserAsMember,
     RemoteLoggingInitializedError, LevelParsingFailed, LevelsFileInvalid, LevelParsingFallbackFailed,
     GoldenGardenRewardRecovery, ServerBundleComparison, AnalyticsDateParseError, RequestParseError,
     DynamicPricingException, EGLError, AnalyticsError, AddressableMismatchCRC, EncryptedJsonException,
     FBInitializationException)
ENUM(LogSeverity, Error, Assert, Warning, Log, Exception)

std::optional<LogSeverity> Logger::SeverityOf(LogCode code) {
  switch (code) {
    case LogCode::SystemLowMemoryWarning:
    case LogCode::TimeSettingDiscrepancy:
    case LogCode::AudioNotAssigned:
    case LogCode::AdIdNotFetchable:
    case LogCode::FirebaseDependenciesMissing:
    case LogCode::BillingDisabled:
    case LogCode::WWWLoadSpriteError:
    case LogCode::FBConnectionError:
    case LogCode::FBInvalidOrExpiredError:
    case LogCode::FbNotLoggedInAtLoginSuccess:
    case LogCode::LambdaHandledError:
    case LogCode::ReceiptValidationError:
    case LogCode::LambdaException:
    case LogCode::LambdaTimeOutError:
    case LogCode::LambdaOutOfSyncError:
    case LogCode::LambdaUpdateVersionError:
    case LogCode::AWSSimpleNotificationFailedToRegister:
    case LogCode::HttpError:
    case LogCode::BackupLoaded:
    case LogCode::ClientOutOfSyncError:
    case LogCode::AddressablesConnectionError:
    case LogCode::AddressablesDependencyError:
    case LogCode::AvroSerializationException:
    case LogCode::LevelAdjustFactorOutOfRange:
    case LogCode::AdMobAdapterInitializationError:
    case LogCode::GotClubWithoutUserAsMember:
    case LogCode::LevelsFileInvalid:
    case LogCode::GoldenGardenRewardRecovery:
      return LogSeverity::Warning;
    case LogCode::AvroAnalyticsSendingError:
      return LogSeverity::Log;
    case LogCode::CurlError:
    case LogCode::RequestParseError:
    case LogCode::DynamicPricingException:
    case LogCode::EGLError:
    case LogCode::AnalyticsError:
    case LogCode::AddressableMismatchCRC:
    case LogCode::EncryptedJsonException:
    case LogCode::FBInitializationException:
      return LogSeverity::Error;
    default:
      return std::nullopt;
  }
}

}  // namespace Quorvel
