#pragma once

#include "sdk/analytics/AvroAnalytics.h"
#include "sdk/analytics/GeoDistance.h"
#include "sdk/common/Services.h"

namespace Kelvora {

// Tells the collector what happens in the application. An event is its record:
//
//   auto settings = AnalyticsSettings::Create(common.Facts, common.Settings);
//   settings.DeviceIdentity = RuvexService::Service().GetIdentifier();  // of sdk/services
//   auto& analytics = common.Init<AnalyticsService>(settings, callbacks);
//   analytics.AppInitialized();
//   analytics.Send(RoundStart{.roundUUID = id});
//
// Boxes of earlier runs leave at once. Pausing the program sends what is waiting; whatever doesn't arrive
// lies on the disk until it does. Who ends the program without a pause loses the last seconds.
class AnalyticsService {
 public:
  // Throws std::invalid_argument when the settings don't say which game it is.
  AnalyticsService(CommonServices& common, AnalyticsSettings settings, AnalyticsCallbacks callbacks,
                   AvroAnalytics::SteadyClock clock = Quorvel::Clock::SinceBoot);
  AnalyticsService(const AnalyticsService&) = delete;

  template <std::derived_from<kl::analytics::event::EventHeader> T>
  UUID Send(T event) {
    return avro_.Send(std::move(event));
  }

  void AppInitialized();  // loading is over, and the callbacks can answer
  const UUID& SessionUuid() const { return avro_.SessionUuid(); }
  void Flush() { avro_.Flush(); }
  // For a player who has been deleted: the collector hears nothing more of him in this run, nor what still
  // waits.
  void Close() { sender_.Close(); }

  // All zeros clear it.
  void SetOptimizationEvaluationUuid(const UUID& value);
  void SetConfigFingerprint(const std::string& value) { ids_.SetConfigFingerprint(value); }
  // The handler is called at once, too.
  [[nodiscard]] Quorvel::Subscription AddStatusHandler(
      AnalyticsStatus::Handler handler,
      AnalyticsStatus::Types notifications = AnalyticsStatus::AllNotifications);
  [[nodiscard]] Quorvel::Subscription AddEventObserver(std::function<void(const SentEvent&)> observer) {
    return avro_.OnEvent.Subscribe(std::move(observer));
  }
  kl::analytics::event::GeoDistanceEmbeddedPoint EmbedGeoDistancePoint(Coordinate coordinate) const;

  AnalyticsIdentifiers& Identifiers() { return ids_; }
  AvroAnalytics& Sessions() { return avro_; }  // ages, restrictions and choices of the player

 private:
  const AnalyticsSettings settings_;
  const AnalyticsCallbacks callbacks_;
  const std::filesystem::path folder_;
  AnalyticsStatus status_;
  AnalyticsIdentifiers ids_;
  MessageBoxQueue queue_;
  AnalyticsSender sender_;
  AvroAnalytics avro_;
  AnalyticsGeoDistanceEmbedder embedder_;
  Quorvel::Subscription paused_, resumed_;
};

}  // namespace Kelvora
