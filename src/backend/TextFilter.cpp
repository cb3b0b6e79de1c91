#include "backend/TextFilter.h"

#include "sdk/services/ProfanityFilterService.h"

namespace Quorvel {

void TextFilter::Check(Kind kind, const std::string& text, const std::function<void(Answer)>& onEnd) {
  using Kelvora::CommonServices, Kelvora::ProfanityFilterService, Kelvora::ValidationResult;
  auto* service =
      CommonServices::HasCurrent() ? CommonServices::Current().Find<ProfanityFilterService>() : nullptr;
  if (!service) return onEnd(Result::Valid);  // nobody else would read it
  const auto ask = [&] {
    switch (kind) {
      case Kind::ClubName:
        return service->CheckGuildName(text);
      case Kind::ClubDescription:
        return service->CheckGuildDescription(text);
      case Kind::ChatMessage:
        return service->CheckChatMessage(text);
      default:
        return service->CheckUserName(text);
    }
  };
  const Kelvora::Future<ValidationResult> answer = ask();
  answer.Finally(
      [answer, onEnd] { onEnd(answer.Exception() ? Answer() : static_cast<Result>(answer.Value().Result)); });
}

void TextFilter::CheckUserName(const std::string& name, const std::function<void(Result)>& onEnd) {
  Check(Kind::UserName, name, [onEnd](Answer answer) { onEnd(answer.value_or(Result::Fallback)); });
}

}  // namespace Quorvel
