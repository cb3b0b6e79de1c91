#include "sdk/analytics/AnalyticsSender.h"

#include <fmt/ranges.h>

#include "sdk/analytics/Avro.h"
#include "sdk/common/Log.h"

namespace Kelvora {
namespace {

constexpr std::size_t messageOverhead = 42;  // what a box adds to each event
constexpr std::string_view filteredSubject = "AnalyticsEvent.SocialConnect-value";  // never sent

const Logger& SenderLog() {
  static const Logger log("Kelvora.AnalyticsSdk.AnalyticsSender");
  return log;
}

const Logger& MessageStoreLog() {
  static const Logger log("Kelvora.AnalyticsSdk.Store.MessageStore");
  return log;
}

}  // namespace

AnalyticsSender::AnalyticsSender(MessageBoxQueue& queue, AnalyticsStatus& status, Executor& executor,
                                 HttpService http, const AnalyticsSettings& settings)
    : queue_(queue), status_(status), executor_(executor), http_(std::move(http)), settings_(settings) {
  queueError_ =
      queue_.OnQueueError.Subscribe([this](const std::string& message) { OnSenderError.Raise(message); });
  TrySendNextMessageBox();  // of an earlier run
}

void AnalyticsSender::SendEvent(const UUID& eventId, std::string bytes, int schemaId,
                                const std::string& subject) try {
  if (isClosed_) return;
  if (bytes.size() > settings_.MaxBytesPerMessageBox.UnsignedBytes) {
    const std::string message = fmt::format(
        "An analytics event of type {} has size of {} bytes which exceeded the maximum size allowed of {} "
        "bytes.",
        subject, bytes.size(), settings_.MaxBytesPerMessageBox.UnsignedBytes);
    OnSenderError.Raise(message);
    SenderLog().Warn("{}", message);
  }
  if (auto stop = std::exchange(stopIdle_, nullptr)) stop();
  const std::size_t size = bytes.size() + messageOverhead;
  if (pendingBytes_ + size > settings_.MaxBytesPerMessageBox.UnsignedBytes) PrepareMessageBox(false);
  if (subject != filteredSubject) {
    pendingIds_.push_back(eventId.ToString());
    MessageStoreLog().Trace("Enqueuing Message {}, subject {}, size {} bytes", pendingIds_.back(), subject,
                            bytes.size());
    pending_.push_back({schemaId, {std::move(bytes)}, {}, subject});
    pendingBytes_ += size;
  }
  if (pending_.empty()) return;
  const auto close = [this] { PrepareMessageBox(false); };
  if (!stopMax_) stopMax_ = executor_.PostAfter(settings_.MaxTimeBetweenSend, close);
  stopIdle_ = executor_.PostAfter(settings_.IdleSendTimeout, close);
} catch (...) {
  SenderLog().Error("An error occurred queuing a {} event: {}", subject, MessageOf(std::current_exception()));
}

void AnalyticsSender::CancelTimers() {
  for (auto* timer : {&stopIdle_, &stopMax_}) {
    if (auto stop = std::exchange(*timer, nullptr)) stop();
  }
}

void AnalyticsSender::PrepareMessageBox(bool requeue) {
  CancelTimers();
  if (!pending_.empty()) {
    const kl::analytics::event::VersionInfo version{std::string(AnalyticsSdkVersion), "Engine"};
    const kl::analytics::event::MessageBox box{std::exchange(pending_, {}), version, MaskIpAddress};
    pendingBytes_ = 0;
    AvroMessageBox closed{UUID::Create().ToGuid(), Avro::Encode(box)};
    MessageStoreLog().Trace("Created MessageBox {} with {} Messages and size {} bytes\nMessages: {}",
                            closed.Id, box.messages.size(), closed.AvroBytes.size(),
                            fmt::join(pendingIds_, ", "));
    pendingIds_.clear();
    queue_.Enqueue(std::move(closed));
    OnMessageBoxQueued.Raise();
  } else if (!requeue) {
    return;
  }
  TrySendNextMessageBox();
}

void AnalyticsSender::Close() {
  isClosed_ = true;
  CancelTimers();
  pending_.clear();
  queue_.SetEnabled(true);  // else its files would stay for later
  queue_.Clear();
}

void AnalyticsSender::TrySendNextMessageBox() {
  if (!sending_.empty()) return;
  const AvroMessageBox* box = queue_.Peek();
  if (!box || !sending_.empty()) return;  // Peek may have made room, and who heard of it may have flushed
  sending_ = box->Id;
  SenderLog().Trace("Sending MessageBox {} of size {} bytes", box->Id, box->AvroBytes.size());
  HttpRequest request{.Method = HttpRequestMethod::POST,
                      .Uri = settings_.CollectorEndpointUri,
                      .Headers = {{"Content-Type", fmt::format("x-kelvora-avro/{}",
                                                               kl::analytics::event::MessageBox::SchemaId)}},
                      .Body = box->AvroBytes};
  if (settings_.CollectorMode == AnalyticsCollectorMode::Pink)
    request.Headers["X-Kelvora-Collector"] = "pink";
  const Future<HttpResponse> answer = http_(std::move(request));
  answer.Finally([this, answer, alive = std::weak_ptr(alive_)] {
    if (alive.expired()) return;
    if (answer.Exception()) {
      OnFailure(answer.Exception());
    } else {
      OnAnswer(answer.Value());
    }
  });
}

void AnalyticsSender::OnAnswer(const HttpResponse& response) {
  const std::string id = std::exchange(sending_, {});
  const int status = response.StatusCode;
  // The last two mean "later".
  const bool isRefused = status >= 400 && status < 500 && status != 408 && status != 429;
  if (!response.IsSuccess() && !isRefused) {
    SenderLog().Trace("MessageBox {} not sent: {}!", id, status);
    return PutBack();
  }
  if (isRefused) {
    SenderLog().Warn("Analytics bad request: MessageBox {} was refused with {}", id, status);
  } else {
    SenderLog().Trace("MessageBox {} successfully delivered!", id);
  }
  queue_.Dequeue();
  status_.SetNetwork(AnalyticsStatusNetwork::Up);
  TrySendNextMessageBox();
}

void AnalyticsSender::OnFailure(const Error& error) {
  const std::string id = std::exchange(sending_, {});
  bool isTooLong = false;  // sent, but more than the connection can take
  try {
    std::rethrow_exception(error);
  } catch (const FutureCancelledException&) {
    return;  // the program ends, the next run sends it
  } catch (const HttpServiceOfflineException&) {
  } catch (const HttpServiceTimeoutException&) {
    const AvroMessageBox* box = queue_.Peek();
    isTooLong = box && box->AvroBytes.size() > settings_.MaxBytesPerMessageBox.UnsignedBytes;
  } catch (...) {  // the network's own trouble
  }
  SenderLog().Trace("MessageBox {} not sent: {}!", id, MessageOf(error));
  if (isTooLong) {
    SenderLog().Warn(
        "MessageBox {} timed-out on send. It is being dropped because it exceeds the maximum MessageBox size "
        "of {}.",
        id, settings_.MaxBytesPerMessageBox.UnsignedBytes);
    queue_.Dequeue();
  } else {
    SenderLog().Warn("An error occurred sending an event: {}", MessageOf(error));
    PutBack();
  }
}

void AnalyticsSender::PutBack() {
  queue_.MoveToEnd();
  OnMessageBoxQueued.Raise();
  status_.SetNetwork(AnalyticsStatusNetwork::Down);  // last, as who hears of it may flush
}

}  // namespace Kelvora
