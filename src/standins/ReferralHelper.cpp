#include "standins/ReferralHelper.h"

namespace Quorvel {

COMPONENT(ReferralHelper, Component)

}  // namespace Quorvel
