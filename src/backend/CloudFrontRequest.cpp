#include "backend/CloudFrontRequest.h"

#include "backend/Network.h"
#include "base/Log.h"
#include "commands/Commands.h"
#include "core/Assert.h"
#include "core/extension/DateTimeExtension.h"

namespace Quorvel {
namespace {

constexpr int patience = 10;  // seconds beyond the network's own time limit

}  // namespace

std::string CloudFrontRequest::AddressOf(std::string_view apiUrl, std::string_view apiEndpoint) {
  return fmt::format("{}{}/{}", apiUrl.contains("://") ? "" : "https://", apiUrl, apiEndpoint);
}

CloudFrontRequest::CloudFrontRequest(std::string_view apiUrl, std::string_view apiEndpoint,
                                     std::string payload, std::optional<Kelvora::UUID> guid,
                                     HttpHeaders headers, int timeout)
    : Guid(guid ? *guid : Kelvora::UUID::Create()),
      webRequest_{.Method = "POST",
                  .Address = AddressOf(apiUrl, apiEndpoint),
                  .Headers = std::move(headers),
                  .Body = std::move(payload),
                  .TimeoutSeconds = timeout} {}

CloudFrontRequest::CloudFrontRequest(std::string_view apiUrl, std::string_view apiEndpoint, Method method,
                                     std::optional<Kelvora::UUID> guid, HttpHeaders headers, int timeout)
    : CloudFrontRequest(apiUrl, apiEndpoint, "", guid, std::move(headers), timeout) {
  webRequest_.Method = method == Method::Head ? "HEAD" : "GET";
}

void CloudFrontRequest::Send() {
  if (operation_) {
    Log::Error("A CloudFrontRequest can only be sent once.");
    return;
  }
  remainingExternalTimeout_ = webRequest_.TimeoutSeconds + patience;
  Network& network = Network::Current();
  operation_ = network.Web().Send(webRequest_, [self = shared_from_this()](const WebAnswer& answer) {
    self->OnWebRequestCompleted(answer);
  });
  network.Add(shared_from_this());
}

bool CloudFrontRequest::Update(double deltaTime) {
  if (completed_) return true;
  remainingExternalTimeout_ -= deltaTime;
  if (remainingExternalTimeout_ > 0) return false;
  Network::Current().Web().Abort(*operation_);
  Fail({.Message = "Request timeout (external)", .ResponseCode = 408});
  return true;
}

void CloudFrontRequest::OnWebRequestCompleted(const WebAnswer& answer) {
  if (completed_) return;
  if (answer.Status < 200 || answer.Status >= 300) {  // redirects that lead elsewhere bring no answer either
    const bool hasAnswer = answer.Status != 0;
    const std::string problem = answer.TimedOut ? "Request timeout" : answer.Error;
    Fail({.Message = hasAnswer ? fmt::format("HTTP status {}", answer.Status) : problem,
          .ResponseCode = answer.Status,
          .ResponseText = hasAnswer ? std::optional(answer.Body) : std::nullopt});
    return;
  }
  const auto date = answer.Headers.find("Date");
  const auto moment = date == answer.Headers.end() ? std::nullopt : ParseHttpDate(date->second);
  if (const auto valid = moment ? Extension::ToValidDateTime(*moment) : std::nullopt)
    LastRequestDate = *valid;
  HeadersSucceeded.Raise(answer.Headers);
  TextSucceeded.Raise(answer.Body);
  DataSucceeded.Raise(answer.Body);
  completed_ = true;
}

void CloudFrontRequest::Fail(CloudFrontException exception) {
  Failed.Raise(exception);
  completed_ = true;
}

CommandDelegate CloudFrountRequestExtension::Wait(std::shared_ptr<const CloudFrontRequest> request) {
  return Commands::WaitWhile([request] { return request && !request->Completed(); });
}

}  // namespace Quorvel
