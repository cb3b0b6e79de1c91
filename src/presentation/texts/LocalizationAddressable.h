#pragma once

#include "presentation/assets/FallbackAddressable.h"
#include "presentation/texts/LanguageSourceAsset.h"

namespace Quorvel {

// The game's texts: assets/data/Languages.json, until newer ones arrive.
class LocalizationAddressable : public FallbackAddressableOf<LanguageSourceAsset> {
 public:
  LocalizationAddressable() : FallbackAddressableOf("Localization", "Languages", "asset") {}
};

}  // namespace Quorvel
