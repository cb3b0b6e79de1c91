/*
 * Names the particle system field of a component that only hands it out.
 */
#include "view/children/OnFireEffect.h"

namespace Quorvel::View {

COMPONENT(OnFireEffect, Component, FIELDS(onFirePS_))

}  // namespace Quorvel::View
