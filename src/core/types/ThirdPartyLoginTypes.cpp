#include "core/types/ThirdPartyLoginTypes.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(ThirdPartyLoginTypes, None, Facebook, SignInWithApple, SignInWithGoogle)

}  // namespace Quorvel
