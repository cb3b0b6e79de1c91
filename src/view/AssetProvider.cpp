#include "view/AssetProvider.h"

#include "core/Assert.h"

namespace Quorvel::View {

void AssetProvider::SetCardData(CardView&, const Card&, bool) const {}

void AssetProvider::Check() const { Assert::IsNotNull(cardBlueprint_, "cardBlueprint"); }

DATA_ASSET(AssetProvider, FIELDS(cardBlueprint_))

}  // namespace Quorvel::View
