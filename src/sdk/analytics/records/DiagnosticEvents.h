#pragma once

#include "sdk/analytics/records/Record.h"
#include "sdk/analytics/records/Shared.h"

// Networks and tests.
namespace kl::analytics::event {

CHOICES(ProbeEventType, outbound, inbound, connectionTimeout, readTimeout)
CHOICES(TestEnum, TEST1, TEST2)
NESTED(MetricStats, (Maybe<std::int32_t>, count), (Maybe<float>, min), (Maybe<float>, max),
       (Maybe<float>, stdev), (Maybe<float>, avg))
NESTED(MetricSegments, (Maybe<MetricStats>, outbound), (Maybe<MetricStats>, inbound),
       (Maybe<MetricStats>, roundtrip))
NESTED(Probe, (ProbeEventType, type), (std::int64_t, clientTimestamp), (std::int32_t, clientSeq),
       (Maybe<std::int64_t>, serverTimestamp), (Maybe<std::int32_t>, serverSeq),
       (Maybe<std::string>, probeId))
FULL_EVENT(NetworkProbe, 1238, (ConnectionType, connection), (std::string, host),
           (Maybe<std::string>, hostIpAddress), (std::string, probeProtocol), (Maybe<std::string>, region),
           (Maybe<std::string>, provider), (Maybe<MetricSegments>, latency), (Maybe<MetricSegments>, jitter),
           (Maybe<MetricSegments>, packetLost), (Given<List<Probe>>, probes))
NESTED(TestRecord, (Maybe<std::string>, location, NoDefault()), (Maybe<std::string>, eventId, NoDefault()),
       (Maybe<std::string>, subEventId, NoDefault()), (Maybe<std::int32_t>, maxLevel, NoDefault()),
       (Maybe<std::int32_t>, roomId, NoDefault()), (Maybe<std::string>, roomVersion, NoDefault()),
       (Maybe<std::int32_t>, currentMove, NoDefault()), (Maybe<TestUUID>, testUUID, NoDefault()),
       (Maybe<Dictionary<std::string>>, customStates, NoDefault()))
PLAIN_EVENT(TestEvent, 604, (std::int32_t, testInt), (std::string, testString), (bool, testBool),
            (Nothing, testNull), (std::int64_t, testLong), (float, testFloat), (double, testDouble),
            (List<std::int32_t>, testArray), (Dictionary<std::int32_t>, testMap), (TestEnum, testEnum),
            (TestEnum, testEnum2), (TestUUID, testFixed), (TestUUID, testFixed2), (TestRecord, testRecord),
            (TestRecord, testRecord2), (std::int32_t, amountToThousands))
PLAIN_EVENT(Webhook, 611, (std::string, method), (std::string, path),
            (Maybe<std::string>, query, NoDefault()), (std::string, protocol),
            (Dictionary<std::string>, headers), (Bytes, body))
FULL_EVENT(UniversalDecoder, 1251)
SDK_INTERNAL(TestUUID, TestEnum, TestRecord, TestEvent, Webhook, UniversalDecoder)

}  // namespace kl::analytics::event
