#include "presentation/assets/FallbackAddressable.h"

#include "core/Assert.h"

namespace Quorvel {
namespace {

std::vector<std::pair<std::type_index, std::unique_ptr<FallbackAddressable> (*)()>>& Classes() {
  static std::vector<std::pair<std::type_index, std::unique_ptr<FallbackAddressable> (*)()>> classes;
  return classes;
}

}  // namespace

FallbackAddressable::FallbackAddressable(std::string_view address, std::string_view name,
                                         std::string_view extension)
    : BaseAddressable(fmt::format("{}/{}", BasePath, address), false),
      addressableAddress_(fmt::format("{}/{}.{}", BaseAddress(), name, extension)),
      resourcesPath_(name) {
  Assert::IsFalse(name.empty(), "name");
  Assert::IsFalse(extension.empty(), "extension");
}

bool FallbackAddressable::EnterClass(std::type_index type, Make make) {
  Classes().emplace_back(type, make);
  return true;
}

std::vector<std::pair<std::type_index, std::unique_ptr<FallbackAddressable>>> FallbackAddressable::MakeAll() {
  std::vector<std::pair<std::type_index, std::unique_ptr<FallbackAddressable>>> all;
  for (const auto& [type, make] : Classes()) all.emplace_back(type, make());
  return all;
}

}  // namespace Quorvel
