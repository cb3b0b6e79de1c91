#pragma once

#include "sdk/common/Services.h"

namespace Kelvora {

enum class ValidationResultType { Valid, Invalid, Fallback };
struct ValidationResult {
  ValidationResultType Result{};
  std::string Message;
};

// Asks whether others may read what a player writes, and tells of players who write what they shouldn't.
// Empty texts are refused at once, with std::invalid_argument.
class ProfanityFilterService {
 public:
  // `http` shows who asks (AuthService::HttpService).
  ProfanityFilterService(CommonServices& common, HttpService http,
                         ServiceSettings settings = {.ServiceId = "profanity-filter", .ServicePath = "v1"});

  Future<ValidationResult> CheckUserName(const std::string& name);
  Future<ValidationResult> CheckGuildName(const std::string& name);
  Future<ValidationResult> CheckGuildDescription(const std::string& text);
  Future<ValidationResult> CheckChatMessage(const std::string& text);

  Future<void> ReportUsername(const std::string& text, const std::string& reason,
                              const std::string& offenderPlayerId);
  Future<void> ReportChatMessage(const std::string& text, const std::string& reason,
                                 const std::string& messageId, const std::string& channelId,
                                 const std::string& offenderPlayerId);
  Future<void> ReportGuildName(const std::string& text, const std::string& reason,
                               const std::string& offenderGuildId);
  Future<void> ReportGuildDescription(const std::string& text, const std::string& reason,
                                      const std::string& offenderGuildId);

 private:
  struct Question;
  Future<ValidationResult> Ask(Question question);
  using Members = std::vector<std::pair<const char*, std::string>>;
  Future<void> Report(const std::vector<std::string>& path, const Members& members);

  const HttpService http_;
  const std::string endpoint_;
};

}  // namespace Kelvora
