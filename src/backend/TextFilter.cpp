#include "backend/TextFilter.h"

#include "sdk/services/ProfanityFilterService.h"

namespace Quorvel {

void TextFilter::CheckUserName(const std::string& name, const std::function<void(Result)>& onEnd) {
  using Kelvora::CommonServices, Kelvora::ProfanityFilterService, Kelvora::ValidationResult;
  auto* service =
      CommonServices::HasCurrent() ? CommonServices::Current().Find<ProfanityFilterService>() : nullptr;
  if (!service) return onEnd(Result::Valid);  // nobody else would read it
  const Kelvora::Future<ValidationResult> answer = service->CheckUserName(name);
  answer.Finally([answer, onEnd] {
    onEnd(answer.Exception() ? Result::Fallback : static_cast<Result>(answer.Value().Result));
  });
}

}  // namespace Quorvel
