#include "backend/local/ShopFunctions.h"

#include "backend/local/LocalBackend.h"
#include "backend/local/LocalClub.h"
#include "base/Records.h"
#include "core/Encryption.h"

namespace Quorvel {
namespace {

// It knows the wallet only as it was synced last, so it neither checks the balance nor lists one.
Json BuyWithVC(const Json& parameters, const LocalPlayer& player) {
  const std::string product = parameters["productId"].Text();
  const auto config = Encryption::GetCheckedJsonData("gameConfiguration");
  if (config) {
    const auto isSold = [&](const Json& bundle) {
      return !product.empty() && bundle["productId"].Text() == product;
    };
    const auto& bundles = (*config)["bundles"].Items();
    for (const Json& bundle : bundles) {
      if (!isSold(bundle)) continue;
      Json result;
      if (const std::string& forAll = bundle["clubBundleId"].Text(); !forAll.empty()) {
        LocalClubs clubs(parameters, player);
        if (!clubs.IsInClub())
          return LocalBackend::Refuse(ErrorCodes::clubBundleIsInvalid, "ClubError", "He is in no club.");
        result.Set("giftBox", ToJson(clubs.GiveBox(forAll, product.back() - '1')));
      }
      result.Set("error", "");
      result.Set("sku", product);
      // Of several with one price only the game knows which was tapped.
      if (std::ranges::count_if(bundles, isSold) == 1) result.Set("bundle", bundle);
      return LocalBackend::Answer(std::move(result));
    }
  }
  return LocalBackend::Refuse(ErrorCodes::genericPurchaseError, "UnknownProduct", "Nobody sells " + product);
}

}  // namespace

void OfferShopFunctions(LocalBackend& backend) { backend.Offer("BuyWithVC", BuyWithVC); }

}  // namespace Quorvel
