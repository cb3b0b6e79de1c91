#include "presentation/popups/PageInfoPopupData.h"

#include "base/Types.h"

namespace Quorvel {

RECORD(InfoValues, title, steps, connectionsAfter)

}  // namespace Quorvel
