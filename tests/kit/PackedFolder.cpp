#include "tests/kit/PackedFolder.h"

const char* const Quorvel::PackedFolder = PACKED_FOLDER;
