#include "standins/Tutorials.h"

namespace Quorvel {

COMPONENT(FTUE_BoardGame_Step1_2, GameFTUEBehaviour)

}  // namespace Quorvel
