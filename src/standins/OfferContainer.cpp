#include "standins/OfferContainer.h"

namespace Quorvel {

COMPONENT(OfferContainer, Component)

}  // namespace Quorvel
