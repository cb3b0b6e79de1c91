#include "backend/Lambdas.h"

#include "base/Text.h"
#include "core/Assert.h"

namespace Quorvel {

Lambdas Lambdas::CreateFromJson(const Json& data) {
  Assert::IsTrue(data["Lambda"].IsList(), "the function table has a list \"Lambda\"");
  Lambdas lambdas;
  for (const Json& entry : data["Lambda"].Items())
    lambdas.paths_[entry["FunctionName"].Text()] = entry["FunctionPath"].Text();
  lambdas.CheckValidation();
  return lambdas;
}

const std::string& Lambdas::operator[](std::string_view name) const {
  static const std::string none;
  const auto place = paths_.find(std::string(name));
  return place == paths_.end() ? none : place->second;
}

void Lambdas::CheckValidation() const {
  for (const std::string_view name : Names) {
    Assert::IsFalse(IsBlank((*this)[name]),
                    [&] { return fmt::format("the server function {} has a path", name); });
  }
}

}  // namespace Quorvel
