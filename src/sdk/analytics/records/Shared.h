#pragma once

#include "sdk/analytics/records/Record.h"

// Records that several events share.
namespace kl::analytics::event {

CHOICES(ProgressionClass, Main, Side, Event)
CHOICES(ResourceClass, HardCurrency, SoftCurrency, Consumable, Durable)
CHOICES(ResourceUsageType, Immediate, Deferrable)
CHOICES(ConnectionType, Local, Mobile, Offline)
NESTED(GeoDistanceEmbeddedPoint, (std::string, embedderDigestHex), (List<double>, embeddedCoordinates))
NESTED(Progress, (std::string, progressId), (ProgressionClass, progressClass), (std::int32_t, progress))
NESTED(Score, (std::string, scoreId), (std::int32_t, score))
NESTED(PlayerState, (Maybe<std::string>, location), (Maybe<std::string>, eventId),
       (Maybe<std::string>, subEventId), (Maybe<std::int32_t>, maxProgress), (Maybe<std::int32_t>, levelId),
       (Maybe<std::string>, levelVersion), (Maybe<std::int32_t>, currentMove),
       (Maybe<UUID>, currentRoundUUID), (Given<Dictionary<std::string>>, customStates),
       (Given<List<Progress>>, multiProgress), (Given<List<Score>>, multiScore),
       (Maybe<GeoDistanceEmbeddedPoint>, geoDistanceEmbeddedPoint))
NESTED(Resource, (std::string, resourceId), (ResourceClass, resourceClass), (ResourceUsageType, usage),
       (Given<List<std::string>>, resourceMetadata))
NESTED(ResourceBalance, (Resource, resource), (std::int32_t, balance))
NESTED(GameBalances, (UUID, balanceUUID), (List<ResourceBalance>, allBalances))
NESTED(BalanceChange, (Resource, resource), (std::int32_t, debits), (std::int32_t, credits),
       (std::int32_t, finalBalance))
NESTED(ResourceQuantity, (Resource, resource), (std::int32_t, quantity))

}  // namespace kl::analytics::event
