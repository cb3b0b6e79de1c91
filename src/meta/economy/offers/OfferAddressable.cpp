#include "meta/economy/offers/OfferAddressable.h"

namespace Quorvel {
namespace {

std::string_view FolderOf(OfferType type) {
  switch (type) {
    case OfferType::Standard:
      return "StandardOffers";
    case OfferType::Ladder:
    case OfferType::NewLadder:
      return "LadderOffers";
    case OfferType::Single:
      return "SingleOffers";
    case OfferType::Tripple:
      return "TrippleOffers";
    case OfferType::Double:
      return "DoubleOffers";
    case OfferType::SnakeLadder:
      return "SnakeLadderOffers";
  }
  return "StandardOffers";
}

}  // namespace

OfferAddressable::OfferAddressable(OfferType type, const std::string& skin)
    : BaseAddressable(fmt::format("{}/{}", FolderOf(type), skin), false) {}

std::shared_ptr<OfferAddressable> OfferAddressable::Get(const QuorvelOffer& offer) {
  const std::string skin = offer.appearance ? offer.appearance->Skin() : "";
  return skin.empty() ? nullptr : std::make_shared<OfferAddressable>(offer.Type(), skin);
}

}  // namespace Quorvel
