#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "base/Event.h"
#include "base/Routine.h"
#include "base/Web.h"
#include "core/DateTime.h"
#include "sdk/common/UUID.h"

namespace Quorvel {

// Why a request brought no answer.
struct CloudFrontException {
  std::string Message;
  std::int64_t ResponseCode = 0;  // 0: nothing came back; 408: the game stopped waiting
  std::optional<std::string> ResponseText;
};

// A single request to the game's servers. It ends exactly once: with the three successes, in their order, or
// with Failed. Nothing is sent twice. A server that keeps silent beyond the network's own time limit ends
// with code 408.
//
//   auto request = std::make_shared<CloudFrontRequest>(host, "levels/v6", CloudFrontRequest::Method::Get);
//   request->DataSucceeded.SubscribeForever([](const std::string& bytes) { ... });
//   request->Send();
class CloudFrontRequest : public std::enable_shared_from_this<CloudFrontRequest> {
 public:
  enum class Method { Head, Get };
  static constexpr int DefaultTimeout = 10;  // seconds

  // The servers' clock at the last answer; year 1 before the first.
  inline static DateTime LastRequestDate = FromTicks(0);

  // A POST. `apiUrl` is the host alone; tests give "http://127.0.0.1:1234".
  CloudFrontRequest(std::string_view apiUrl, std::string_view apiEndpoint, std::string payload,
                    std::optional<Kelvora::UUID> guid = {}, HttpHeaders headers = {},
                    int timeout = DefaultTimeout);
  CloudFrontRequest(std::string_view apiUrl, std::string_view apiEndpoint, Method method,
                    std::optional<Kelvora::UUID> guid = {}, HttpHeaders headers = {},
                    int timeout = DefaultTimeout);

  static std::string AddressOf(std::string_view apiUrl, std::string_view apiEndpoint = "");

  Event<const HttpHeaders&> HeadersSucceeded;
  Event<const std::string&> TextSucceeded;
  Event<const std::string&> DataSucceeded;
  Event<const CloudFrontException&> Failed;

  const Kelvora::UUID Guid;
  bool Completed() const { return completed_; }  // after the last handler has run

  void Send();
  // Counts down the game's own time limit, once a frame. True when the request is over.
  bool Update(double deltaTime);

 private:
  void OnWebRequestCompleted(const WebAnswer& answer);
  void Fail(CloudFrontException exception);

  WebRequest webRequest_;
  std::optional<std::uint64_t> operation_;  // once sent
  double remainingExternalTimeout_ = 0;
  bool completed_ = false;
};

namespace CloudFrountRequestExtension {
// For flows: goes on once the request is over, and at once without one.
CommandDelegate Wait(std::shared_ptr<const CloudFrontRequest> request);
}  // namespace CloudFrountRequestExtension

}  // namespace Quorvel
