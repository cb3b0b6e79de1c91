#pragma once

#include "presentation/assets/AddressableManager.h"
#include "presentation/texts/FontsFallbackManager.h"
#include "presentation/texts/LocalizationAddressable.h"
#include "presentation/texts/LocalizationManager.h"

namespace Quorvel {

// Chooses the language once at the start of the program, with its texts and fonts. A choice that the player
// makes later counts from the next start.
class LocalizationInitializer : public Component, public IStartable {
  COMPONENT_BODY(LocalizationInitializer)
 public:
  Routine Start() override;
  Routine LateStart() override;

  // By its English name: what the player chose, else the system's language.
  std::string CurrentLanguage() const { return Texts().StoredLanguage(); }
  void SetCurrentLanguage(const std::string& language) { Texts().StoreLanguage(language); }
  const std::string& CurrentLanguageCode() const { return currentLanguageCode_; }  // "pt_BR"
  bool Initialized() const { return initialized_; }

  // Puts the newest texts in front of those that ship.
  void HandleLanguageSource();
  void OnServerConfigurationLoaded() { HandleLanguageSource(); }

 protected:
  void OnWake() override;

 private:
  LocalizationManager& Texts() const;

  Handle<AddressableManager> addressableManager_;
  Handle<FontsFallbackManager> fallbackManager_;
  std::string currentLanguageCode_ = "en";
  bool initialized_ = false;
  std::shared_ptr<const LanguageSourceAsset> shipped_, newest_;
  Subscription configurationLoaded_, textsArrived_;
};

}  // namespace Quorvel
