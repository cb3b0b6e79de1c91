#include <gtest/gtest.h>

#include "base/Crypto.h"
#include "sdk/analytics/Avro.h"
#include "sdk/analytics/records/AccountEvents.h"
#include "sdk/analytics/records/AdEvents.h"
#include "sdk/analytics/records/AppEvents.h"
#include "sdk/analytics/records/DiagnosticEvents.h"
#include "sdk/analytics/records/GameEvents.h"
#include "sdk/analytics/records/ItemEvents.h"
#include "sdk/analytics/records/MessageEvents.h"
#include "sdk/analytics/records/PurchaseEvents.h"
#include "sdk/analytics/records/SocialEvents.h"

using namespace kl::analytics::event;
using Kelvora::Avro::Encode;

namespace {

std::string HexOf(const auto& record) { return Quorvel::Crypto::Hex(Encode(record)); }

}  // namespace

// The expected bytes were put together by hand from the public description of the encoding.
TEST(Avro, WritesRecordsByteForByte) {
  EXPECT_EQ(HexOf(Identifier{IdType::KelvoraId, "abc"}), "1606616263");
  AppInit event;
  event.eventUUID.Bytes.fill(0x11);
  event.game = {"G", Market::Google};
  event.clientEpochMs = 300;
  event.sessionUUID.Bytes.fill(0x22);
  event.timeline = AppInitTimeline::LoadEnd;
  const std::string header =
      std::string(32, '1') + "024702" + "0000" + "0200" + "000000" + "d804" + std::string(32, '2') + "00";
  EXPECT_EQ(HexOf(event), header + "02" + "0200");
  event.identifiers = List<Identifier>{{IdType::Ruvex, ""}};
  event.customData.reset();
  EXPECT_EQ(HexOf(event), std::string(32, '1') + "024702" + "0000" + "00" + "000000" + "d804" +
                              std::string(32, '2') + "00" + "02" + "02020000" + "00");
  const MessageBox box{{{1213, {"ab"}, {}, "s"}}, VersionInfo{"1", "L"}, false};
  EXPECT_EQ(HexOf(box),
            "02"
            "fa12"
            "046162"
            "00"
            "020273"
            "00"
            "02"
            "0231"
            "024c"
            "0200");
  EXPECT_EQ(HexOf(Message{-1}).substr(0, 2), "01");
}
