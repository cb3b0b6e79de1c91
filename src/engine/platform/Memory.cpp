#include "engine/platform/Memory.h"

#if defined(__GLIBC__)
#include <malloc.h>
#endif

namespace Quorvel {

void ReturnFreeMemory() {
#if defined(__GLIBC__)
  malloc_trim(0);
#endif
}

}  // namespace Quorvel
