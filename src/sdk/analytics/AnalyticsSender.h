#pragma once

#include "sdk/analytics/AnalyticsSettings.h"
#include "sdk/analytics/MessageBoxQueue.h"
#include "sdk/common/Http.h"

namespace Kelvora {

// Collects encoded events into boxes and posts them, one at a time. A box is closed after a quiet moment, at
// the latest some seconds after its first event, and when it would grow too large. What the collector doesn't
// take now is tried again behind the others with the next box.
class AnalyticsSender {
 public:
  AnalyticsSender(MessageBoxQueue& queue, AnalyticsStatus& status, Executor& executor, HttpService http,
                  const AnalyticsSettings& settings);
  ~AnalyticsSender() { CancelTimers(); }
  AnalyticsSender(const AnalyticsSender&) = delete;

  void SendEvent(const UUID& eventId, std::string bytes, int schemaId, const std::string& subject);
  // Closes the box now. With `requeue` older boxes are tried even when there is no new one.
  void PrepareMessageBox(bool requeue);
  // Deletes what waits, also on the disk, and takes nothing more.
  void Close();

  bool MaskIpAddress = false;
  Quorvel::Event<std::string> OnSenderError;
  Quorvel::Event<> OnMessageBoxQueued;  // also of one that wasn't taken

 private:
  void TrySendNextMessageBox();
  void OnAnswer(const HttpResponse& response);
  void OnFailure(const Error& error);
  void PutBack();
  void CancelTimers();

  MessageBoxQueue& queue_;
  AnalyticsStatus& status_;
  Executor& executor_;
  HttpService http_;
  const AnalyticsSettings& settings_;
  std::vector<kl::analytics::event::Message> pending_;
  std::vector<std::string> pendingIds_;  // for the log
  std::size_t pendingBytes_ = 0;
  std::string sending_;  // the box that is under way
  bool isClosed_ = false;
  std::function<void()> stopIdle_, stopMax_;
  Quorvel::Subscription queueError_;
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};

}  // namespace Kelvora
