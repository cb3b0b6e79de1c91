#pragma once

#include "engine/template/Template.h"

namespace Quorvel {

// A data asset from a document as the files below assets/data hold it. The name is for messages.
std::shared_ptr<DataAsset> ReadDataAsset(const std::string& name, const Json& document);

}  // namespace Quorvel
