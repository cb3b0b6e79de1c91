#include "meta/offers/OfferBundleLayoutProvider.h"

namespace Quorvel {

DATA_ASSET(OfferBundleLayoutProvider,
           FIELDS(basicLayouts_, buttonGreen_, buttonGrey_, buttonYellow_, greenButtonFontMaterial_,
                  yellowButtonFontMaterial_, goodsSeparator_, strikeOutLine_, benefitBadgeRound_,
                  benefitBadgeWide_, buyButtonFontMaterial_, buttonGreenUnlock_, buttonGreenLock_))

}  // namespace Quorvel
