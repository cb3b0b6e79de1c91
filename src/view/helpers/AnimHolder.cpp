/*
 * Registers AnimHolder with its animator and item as fields.
 */
#include "view/helpers/AnimHolder.h"

namespace Quorvel {

COMPONENT(AnimHolder, Component, FIELDS(animator_, item_))

}  // namespace Quorvel
