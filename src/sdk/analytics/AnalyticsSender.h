#pragma once

#include "sdk/analytics/MessageBoxQueue.h"
#include "sdk/analytics/records/Record.h"
#include "sdk/common/Http.h"

namespace Kelvora {

enum class AnalyticsCollectorMode { Production, Pink };

struct SenderSettings {
  std::string CollectorEndpointUri;
  AnalyticsCollectorMode Mode = AnalyticsCollectorMode::Production;
  std::int64_t IdleSendTimeoutMs = 500, MaxTimeBetweenSendMs = 5'000;
  std::size_t MaxBytesPerRequest = 900'000;
  kl::analytics::event::VersionInfo Version{"5.1.0", "Engine"};
};

// Collects encoded events into boxes and posts them, one at a time. A box is closed after a quiet moment, at
// the latest some seconds after its first event, and when it would grow too large. What the collector doesn't
// take now is tried again behind the others with the next box.
class AnalyticsSender {
 public:
  AnalyticsSender(MessageBoxQueue& queue, Executor& executor, HttpService http, SenderSettings settings);
  ~AnalyticsSender() { CancelTimers(); }
  AnalyticsSender(const AnalyticsSender&) = delete;

  void SendEvent(const UUID& eventId, std::string bytes, int schemaId, const std::string& subject);
  // Closes the box now. With `requeue` older boxes are tried even when there is no new one.
  void PrepareMessageBox(bool requeue);

  bool MaskIpAddress = false;
  Quorvel::Event<std::string> OnSenderError;

 private:
  void TrySendNextMessageBox();
  void OnAnswer(const HttpResponse& response);
  void OnFailure(const Error& error);
  void CancelTimers();

  MessageBoxQueue& queue_;
  Executor& executor_;
  HttpService http_;
  const SenderSettings settings_;
  std::vector<kl::analytics::event::Message> pending_;
  std::size_t pendingBytes_ = 0;
  std::string sending_;  // the box that is under way
  std::function<void()> stopIdle_, stopMax_;
  Quorvel::Subscription queueError_;
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};

}  // namespace Kelvora
