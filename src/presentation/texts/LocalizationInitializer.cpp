/*
 * Feeds the LocalizationManager with texts and settles the language at the start.
 * HandleLanguageSource is reached from three sides: the event of the addressables, Start, and the
 * event of the server configuration. Start calls it before it compares languages, because
 * HasLanguage knows only what the sources offer.
 */
#include "presentation/texts/LocalizationInitializer.h"

#include "core/Assert.h"
#include "engine/platform/Device.h"
#include "player/configuration/GameConfigBehaviour.h"

namespace Quorvel {

COMPONENT(LocalizationInitializer, Component, FIELDS(addressableManager_, (fallbackManager_, MayBeUnbound)))

void LocalizationInitializer::OnWake() {
  Assert::IsNotNull(addressableManager_, "addressableManager");
  if (addressableManager_)
    textsArrived_ = addressableManager_->FallbackUpdated.Subscribe([this] { HandleLanguageSource(); });
}

LocalizationManager& LocalizationInitializer::Texts() const {
  return GetEngine().System<LocalizationManager>();
}

void LocalizationInitializer::HandleLanguageSource() {
  const auto source =
      addressableManager_ ? addressableManager_->GetFallbackAsset<LocalizationAddressable>() : nullptr;
  if (!source || source == newest_) return;
  newest_ = source;
  // The first source seen stays as the base, and a later one becomes corrections over it. When the
  // shipped one comes back, nullptr takes the corrections away.
  if (shipped_) return Texts().SetCorrections(source == shipped_ ? nullptr : source.get());
  shipped_ = source;
  Texts().AddSource(*source);
}

Routine LocalizationInitializer::Start() {
  HandleLanguageSource();
  const std::string stored = CurrentLanguage();
  const std::string system = GetEngine().System<Device>().GetFacts().Language;
  // With "French" stored, "German" from the system, and only English and German on offer, German
  // is chosen and then stored over "French".
  const std::string chosen = Texts().HasLanguage(stored)   ? stored
                             : Texts().HasLanguage(system) ? system
                                                           : Texts().CurrentLanguage();
  Texts().SetCurrentLanguage(chosen);
  SetCurrentLanguage(chosen);
  const std::string code = Texts().CurrentLanguageCode();
  currentLanguageCode_ = code.empty() ? "en" : code;
  std::ranges::replace(currentLanguageCode_, '-', '_');
  initialized_ = true;
  if (fallbackManager_) fallbackManager_->UpdateFallbackFonts(chosen);
  co_yield nullptr;
  if (auto* config = GetEngine().FindFirst<GameConfigBehaviour>(true)) {
    configurationLoaded_ = config->ConfigLoader().ServerConfigurationsLoaded.Subscribe(
        [this] { OnServerConfigurationLoaded(); });
  }
}

Routine LocalizationInitializer::LateStart() { co_yield nullptr; }

}  // namespace Quorvel
