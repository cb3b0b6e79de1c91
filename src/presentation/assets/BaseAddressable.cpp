#include "presentation/assets/BaseAddressable.h"

#include "base/Text.h"
#include "core/Assert.h"

namespace Quorvel {

BaseAddressable::BaseAddressable(std::string_view address, bool isStreamingAssetsAddress)
    : baseAddress_(LowerCase(address)), isStreamingAssetsAddress_(isStreamingAssetsAddress) {
  Assert::IsFalse(IsBlank(address), "an address is blank");
}

std::string BaseAddressable::AddAddress(std::string_view path) const {
  return LowerCase(fmt::format("{}/{}", baseAddress_, path));
}

AddressableRefs WithoutDoubles(const AddressableRefs& references) {
  AddressableRefs unique;
  std::set<std::string> known;
  for (const AddressableRef& reference : references) {
    if (reference && known.insert(reference->Address()).second) unique.push_back(reference);
  }
  return unique;
}

}  // namespace Quorvel
