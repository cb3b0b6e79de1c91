#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "base/Contains.h"
#include "base/Event.h"

namespace Kelvora {

enum class AnalyticsStatusType { Network, Storage, Memory, Session };
enum class AnalyticsStatusNetwork { Unknown, Up, Down };
enum class AnalyticsStatusStorage { Full, Available };
enum class AnalyticsStatusMemory { Full, Available };
enum class AnalyticsStatusSession { Initial, Changed };

// How the way to the collector is, for whoever wants to know.
class AnalyticsStatus {
 public:
  using Handler = std::function<void(const AnalyticsStatus&)>;
  using Types = std::vector<AnalyticsStatusType>;
  static inline const Types AllNotifications{AnalyticsStatusType::Network, AnalyticsStatusType::Storage,
                                             AnalyticsStatusType::Memory, AnalyticsStatusType::Session};

  [[nodiscard]] Quorvel::Subscription AddHandler(Handler handler, Types notifications = AllNotifications) {
    return changed_.Subscribe(
        [handler = std::move(handler), wanted = std::move(notifications), this](AnalyticsStatusType type) {
          if (Quorvel::Contains(wanted, type)) handler(*this);
        });
  }

  AnalyticsStatusNetwork Network() const { return network_; }
  AnalyticsStatusStorage Storage() const { return storage_; }
  AnalyticsStatusMemory Memory() const { return memory_; }
  std::optional<AnalyticsStatusSession> Session() const { return session_; }

  void SetNetwork(AnalyticsStatusNetwork value) { Set(network_, value, AnalyticsStatusType::Network); }
  void SetStorage(AnalyticsStatusStorage value) { Set(storage_, value, AnalyticsStatusType::Storage); }
  void SetMemory(AnalyticsStatusMemory value) { Set(memory_, value, AnalyticsStatusType::Memory); }
  // Each new session is told, though the value stays "Changed".
  void SetSession(AnalyticsStatusSession value) {
    if (value == AnalyticsStatusSession::Initial && session_ == value) return;
    session_ = value;
    changed_.Raise(AnalyticsStatusType::Session);
  }

 private:
  template <class T>
  void Set(T& now, T value, AnalyticsStatusType type) {
    if (std::exchange(now, value) != value) changed_.Raise(type);
  }

  AnalyticsStatusNetwork network_ = AnalyticsStatusNetwork::Up;
  AnalyticsStatusStorage storage_ = AnalyticsStatusStorage::Available;
  AnalyticsStatusMemory memory_ = AnalyticsStatusMemory::Available;
  std::optional<AnalyticsStatusSession> session_;
  Quorvel::Event<AnalyticsStatusType> changed_;
};

}  // namespace Kelvora
