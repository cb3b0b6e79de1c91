#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

// Every service: its class, its accessor, and its node in the template.
#define FRAMEWORK_SERVICES(X)                                                                                \
  X(GoogleBackButtonManager, GoogleBackButtonManager, googleBackButtonManager)                               \
  X(FBHandler, FBHandler, fBHandler)                                                                         \
  X(AnalyticsDataDispatcher, AnalyticsDataDispatcher, analyticsDataDispatcher)                               \
  X(GameConfigBehaviour, GameConfig, gameConfig)                                                             \
  X(UserDataBehaviour, UserData, userData)                                                                   \
  X(NetworkReachabilityChecker, NetworkReachabilityChecker, networkReachabilityChecker)                      \
  X(AWSCognitoLambda, AwsLambda, awsLambda)                                                                  \
  X(CredentialsObject, CredentialsObject, credentialsObject)                                                 \
  X(ScreenObserver, ScreenObserver, screenObserver)                                                          \
  X(AWSSimpleNotification, AWSSimpleNotification, awsSimpleNotification)                                     \
  X(LocalizationInitializer, I2LocalizationInitializer, i2LocalizationInitializer)                           \
  X(MainThreadDispatcher, MainThreadDispatcher, mainThreadDispatcher)                                        \
  X(HelpshiftBehaviour, Helpshift, helpshift)                                                                \
  X(SolitaireAddressableManager, Addressable, addressable)                                                   \
  X(LocalNotificationHandler, LocalNotificationHandler, localNotificationHandler)                            \
  X(ComplianceHelper, ComplianceHelper, complianceHelper)                                                    \
  X(AdTimeOutHelper, AdTimeOutHelper, adTimeOutHelper)                                                       \
  X(AppleSignInHelper, AppleSignInHelper, appleSignInHelper)                                                 \
  X(GoogleSignInHelper, GoogleSignInHelper, googleSignInHelper)                                              \
  X(ReferralHelper, ReferralHelper, referralHelper)                                                          \
  X(ThemeManager, ThemeManager, themeManager)                                                                \
  X(TimeSkipManager, TimeSkip, timeSkip)                                                                     \
  X(AnimationSkip, AnimationSkip, animationSkip)                                                             \
  X(FontStylesFallbackManager, AddressablesFontStylesFallbackManager, addressablesFontStylesFallbackManager) \
  X(SafeAreaAsset, SafeAreaAsset, safeAreaAsset)                                                             \
  X(InboxHelper, InboxHelper, inboxHelper)                                                                   \
  X(DynamicContentManager, DynamicContentManager, dynamicContentManager)                                     \
  X(IAPHandler, IAPHandler, iapHandler)                                                                      \
  X(TriggerManager, TriggerManager, triggerManager)                                                          \
  X(EventManager, EventManager, eventManager)                                                                \
  X(ClockManager, ClockManager, clockManager)

#define DECLARE(Type, Name, node) class Type;
FRAMEWORK_SERVICES(DECLARE)
#undef DECLARE
class DataAsset;
class OfferBundleLayoutProvider;

// Every long-lived service of the game, made with the template "Core/DataFramework" at the first access and
// kept until the program ends. It starts them in a fixed order. Main thread only; other threads reach the
// dispatcher through Service<IMainThreadDispatcher>.
//
//   DataFramework::Instance()->UserData().Progress()
//
// Whoever calls a service includes its header. Asking for one that the template lacks throws.
class DataFramework : public Component {
  COMPONENT_BODY(DataFramework)
 public:
  // None, and an assertion, while the program ends. Teardown code asks IsNotNull first.
  static DataFramework* Instance();
  static bool IsNull();  // makes none
  static bool IsNotNull() { return !IsNull(); }
  static bool IsQuitting();
  static void SetIsQuitting(bool isQuitting);
  static void QuitCancelled() { SetIsQuitting(false); }

  bool IsStarted() const { return isStarted_; }  // all services are

#define ACCESS(Type, Name, node)       \
  template <class T = ::Quorvel::Type> \
  T& Name() const {                    \
    return Get<T>(node##_);            \
  }
  FRAMEWORK_SERVICES(ACCESS)
#undef ACCESS

  // What all offers look like: a data asset, unlike the services.
  template <class T = ::Quorvel::OfferBundleLayoutProvider>
  const T& OfferBundleLayoutProvider() const {
    if (const auto* look = dynamic_cast<const T*>(offerBundleLayoutProvider_.get())) return *look;
    throw std::logic_error("the template has no OfferBundleLayoutProvider");
  }

  static bool AllowFakeAds();                   // to developers only
  static bool IsStandalone() { return false; }  // the game always has its services beside it

  // The spinner above everything, while the player has to wait for a server. It takes all taps.
  bool ShowSpinner() const;
  void SetShowSpinner(bool isShown);

 protected:
  void OnWake() override;
  void OnStart() override;
  void OnQuit() override;
  void OnDestroyed() override;

 private:
  void CheckReferences() const;
  Routine StartServices();

  template <class T>
  static T& Get(const Handle<SceneObject>& node) {
    if (T* service = node->Get<T>()) return *service;
    throw std::logic_error(fmt::format("{} has no {}", node->Name(), typeid(T).name()));
  }

#define NODE(Type, Name, node) Handle<SceneObject> node##_;
  FRAMEWORK_SERVICES(NODE)
#undef NODE
  Handle<SceneObject> debugTools_, spinnerGO_;
  std::shared_ptr<const DataAsset> offerBundleLayoutProvider_;
  bool isStarted_ = false;
};

}  // namespace Quorvel
