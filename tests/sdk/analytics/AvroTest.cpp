/*
 * Checks the binary encoding of analytics records and the JSON schemas told for them. Short
 * records are compared with bytes spelled out in hex; three large events are compared with the
 * output of Plain, a small encoder that shares no code with the one under test. For those, Filled
 * sets the header fields of a record and Plain::Header writes the same values as bytes, so the two
 * have to be changed together. Since the encoding holds no field names, a chain of Plain calls
 * must follow the field order of its record exactly.
 */
#include <gtest/gtest.h>

#include "base/Crypto.h"
#include "sdk/analytics/Avro.h"
#include "sdk/analytics/AvroSchema.h"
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
  // Hex 16 is 22, twice the enum's number 11; 06 is twice the length 3; then come the letters.
  EXPECT_EQ(HexOf(Identifier{IdType::KelvoraId, "abc"}), "1606616263");
  AppInit event;
  event.eventUUID.Bytes.fill(0x11);
  event.game = {"G", Market::Google};
  event.clientEpochMs = 300;
  event.sessionUUID.Bytes.fill(0x22);
  event.timeline = AppInitTimeline::LoadEnd;
  // In order: event id, game "G", market 1, no device and no player, an empty map of custom data
  // (02 for present, 00 for its end), three absent fields, the time, the session and no build. The
  // time 300 doubled is 600, or 4 * 128 + 88, which gives d8 and 04.
  const std::string header =
      std::string(32, '1') + "024702" + "0000" + "0200" + "000000" + "d804" + std::string(32, '2') + "00";
  // The timeline is 02. The list of identifiers is present but empty, 0200, where null would be a
  // single 00.
  EXPECT_EQ(HexOf(event), header + "02" + "0200");
  event.identifiers = List<Identifier>{{IdType::Ruvex, ""}};
  event.customData.reset();
  // After the timeline the list now reads: present, one item, type 0, text of length 0, end. The
  // custom data has shrunk to the 00 of null.
  EXPECT_EQ(HexOf(event), std::string(32, '1') + "024702" + "0000" + "00" + "000000" + "d804" +
                              std::string(32, '2') + "00" + "02" + "02020000" + "00");
  // 1213 doubled is 2426, or 18 * 128 + 122, hence fa12. The 00 after "s" ends the list of
  // messages, and the last 0200 is a flag that is present but false.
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
  // Negative numbers map to odd ones, -1 to 1. Plain::Number does not cover them.
  EXPECT_EQ(HexOf(Message{-1}).substr(0, 2), "01");
}

namespace {

// The encoding once more, value by value, from its public description. It knows nothing of the records.
struct Plain {
  std::string Bytes;

  // Not negative: doubled, then seven bits a byte, the lowest first.
  Plain& Number(std::uint64_t value) {
    // 63 becomes 126 and fits in one byte; 64 becomes 128 and takes two, 80 01. The added 128
    // marks that another byte follows. Doubling wraps from 2^63 on, so values must stay below
    // that.
    for (value *= 2; value >= 128; value /= 128) Bytes += static_cast<char>(128 + value % 128);
    Bytes += static_cast<char>(value);
    return *this;
  }
  Plain& Text(const std::string& text) {
    // The length counts bytes, not characters, which matters for the text with a two-byte letter
    // further down.
    Number(text.size());
    Bytes += text;
    return *this;
  }
  Plain& Id(char byte) {
    Bytes.append(16, byte);
    return *this;
  }
  // A zero byte selects the null branch of an optional field, so a run of unset fields is a run of
  // zeros.
  Plain& None(int fields = 1) {
    Bytes.append(static_cast<std::size_t>(fields), '\0');
    return *this;
  }
  // Selects the second branch of an optional field and writes 02; the value itself has to follow.
  Plain& Some() { return Number(1); }
  Plain& Items(std::uint64_t count) { return Number(count); }  // of a list or a map, which End follows
  // A list or map ends with a block of zero items. For an empty one Items(0) already is that
  // block, so End must not follow it.
  Plain& End() { return Number(0); }

  // What stands before the fields of all three events.
  Plain& Header() {
    Id('e').Text("Garden").Number(4);                              // event, game, market "Amazon"
    Some().Number(0).Text("DEVICE");                               // device
    Some().Number(16).Text("me");                                  // player
    Some().Items(2).Text("a").Text("1").Text("b").Text("").End();  // custom data
    Some().Text("1.2.3");                                          // version
    Some().Id('o').None();                                         // optimization, fingerprint
    return Number(1'766'533'500'000).Id('s').Some().Number(2);     // time, session, "TestBuildOnly"
  }
  // Mirrors the resource gold of the test below: class 0, usage type 1 and a list that is present
  // but empty.
  Plain& Gold() { return Text("Gold").Number(0).Number(1).Some().Items(0); }
};

// T needs the header fields named here. The fingerprint stays unset, and Header writes a zero for
// it.
template <class T>
T Filled() {
  T event;
  event.eventUUID.Bytes.fill('e');
  event.game = {"Garden", Market::Amazon};
  event.deviceId = {IdType::Ruvex, "DEVICE"};
  event.userId = {IdType::PlayerId, "me"};
  *event.customData = {{"a", "1"}, {"b", ""}};
  event.appVersion = "1.2.3";
  event.optimizationEvaluationUUID.emplace().Bytes.fill('o');
  event.clientEpochMs = 1'766'533'500'000;
  event.sessionUUID.Bytes.fill('s');
  event.appBuild = AppBuild::TestBuildOnly;
  return event;
}

}  // namespace

TEST(Avro, AgreesWithAnEncoderWrittenApart) {
  const Resource gold{"Gold", ResourceClass::HardCurrency, ResourceUsageType::Deferrable,
                      List<std::string>()};
  GameBalances balances{{}, {{gold, 85'000}}};
  balances.balanceUUID.Bytes.fill('b');

  auto end = Filled<RoundEnd>();
  end.roundDurationMs = 55'500;
  end.attemptAtLevel = 2;
  end.roundInSession = 64;
  end.resultType = ResultType::Quit;
  end.moves = {1, 2, 3, 4};
  end.roundUUID.Bytes.fill('r');
  end.preBalanceUUID.Bytes.fill('p');
  end.score = 0;
  end.starsWon = 3;
  end.moveByMoveData->push_back({7, {{"card", "K"}}});
  end.hasWonPreviously = true;
  end.playerState.emplace().maxProgress = 41;
  Plain plainEnd;
  plainEnd.Header().Number(55'500).None().Number(2).Number(64).Number(2);
  // A score of 0 is written as present and zero, 02 00, and so stays distinct from a score that is
  // not set, a single 00.
  plainEnd.Number(1).Number(2).Number(3).Number(4).Id('r').Id('p').Some().Number(0).Some().Number(3).None(4);
  // The first End closes the map of the one move, the second the list around it.
  plainEnd.Some().Items(1).Number(7).Items(1).Text("card").Text("K").End().End();
  // A boolean is a raw byte 0 or 1. Number(1) would write 2, so the byte is appended directly.
  plainEnd.Some().Bytes += '\1';
  plainEnd.Some().None(3).Some().Number(41).None(4).Some().Items(0).Some().Items(0).Some().Items(0).None();
  EXPECT_EQ(HexOf(end), Quorvel::Crypto::Hex(plainEnd.Bytes));

  auto change = Filled<ItemAction>();
  change.action = Action::SocialGift;
  *change.itemDeltas = {{gold, 30, 0, 85'000}, {gold, 0, 127, 128}};
  change.balances = balances;
  change.transactionUUID.emplace().Bytes.fill('t');
  change.senderId = {IdType::FacebookId, "friend"};
  change.productBundleId = "pack";
  change.externalPurchaseService.emplace().purchaseUUID.Bytes.fill('x');
  Plain plainChange;
  plainChange.Header().Number(4).Some().Items(2);
  // 127 and 128 doubled are 254 and 256, written as fe 01 and 80 02.
  plainChange.Gold().Number(30).Number(0).Number(85'000).Gold().Number(0).Number(127).Number(128).End();
  // Balances are optional in this event and take a Some. AppForegroundedAndInit below has them
  // without one, so its chain goes straight to Id.
  plainChange.None().Some().Id('b').Items(1).Gold().Number(85'000).End();
  plainChange.Some().Id('t').Some().Number(2).Text("friend").None().Some().Text("pack");
  plainChange.Some().Number(0).Id('x');
  EXPECT_EQ(HexOf(change), Quorvel::Crypto::Hex(plainChange.Bytes));

  auto front = Filled<AppForegroundedAndInit>();
  front.identifiers = {{IdType::Ruvex, "DEVICE"}, {IdType::BackendId, "7"}};
  front.balances = balances;
  front.openMethod = AppOpenMethod::URL;
  front.openInfo = "https://example.org/\xc3\xbc";
  front.currentTZOffsetMinutes = 60;
  front.connection = ConnectionType::Offline;
  *front.libraryVersions = {{"Common", "9"}};
  // A length of 200 doubles to 400 and so takes two bytes itself, 90 03.
  front.os = std::string(200, 'x');
  front.pushNotificationToken = "";
  Plain plainFront;
  plainFront.Header().Items(2).Number(0).Text("DEVICE").Number(1).Text("7").End();
  plainFront.Id('b').Items(1).Gold().Number(85'000).End().Number(3).None();
  plainFront.Some().Text("https://example.org/\xc3\xbc").Some().Number(60).None(2).Some().Number(2);
  plainFront.Some().Items(1).Text("Common").Text("9").End().None().Some().Text(std::string(200, 'x'));
  plainFront.None().Some().Text("");
  EXPECT_EQ(HexOf(front), Quorvel::Crypto::Hex(plainFront.Bytes));
}

TEST(Avro, ASchemaTellsTypesDefaultsAndMarks) {
  EXPECT_EQ(Schema<VersionInfo>().Write(),
            R"({"type":"record","name":"VersionInfo","namespace":"kl.analytics.event","fields":[)"
            R"({"name":"clientAnalyticsVersion","type":"string"},{"name":"platform","type":"string"}],)"
            R"("subject":"AnalyticsEventContainer.VersionInfo-value"})");
  // A type is written out at its first use and named alone afterwards. DeepLink has an optional
  // field with a null default, Webhook one without, so both forms are looked for.
  const std::pair<Quorvel::Json, std::string_view> cases[] = {
      {Schema<DeepLink>(), R"({"name":"sessionUUID","type":"UUID"})"},  // told in full before
      {Schema<DeepLink>(), R"("type":["null",{"type":"map","values":"string"}],"default":null})"},
      {Schema<DeepLink>(), R"(["Create","Open","Complete","Reward"]},"default":"Open"})"},
      {Schema<DeepLink>(), R"(],"subject":"AnalyticsEvent.DeepLink-value"})"},
      {Schema<Webhook>(), R"({"name":"query","type":["null","string"]})"},
      {Schema<GoogleSubscription>(), R"("default":{"gameName":"na","market":"Google"})"},
      {Schema<TestRecord>(), R"("size":16,"sdk-internal":"true"})"}};
  for (const auto& [schema, piece] : cases) EXPECT_TRUE(schema.Write().contains(piece)) << piece;
  EXPECT_EQ(DeepLink().interactionType, DeepLinkInteractionType::Open);
  // The default in a schema does not fill the C++ record: the game name starts empty here,
  // although the schema says "na".
  EXPECT_EQ(GoogleSubscription().game.gameName, "");
}
