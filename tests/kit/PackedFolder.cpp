#include "tests/kit/PackedFolder.h"

const char* const Quorvel::PackedFolder = PACKED_FOLDER "-for-tests";
const char* const Quorvel::ShippedFolder = PACKED_FOLDER;
