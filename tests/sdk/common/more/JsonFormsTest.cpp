#include <gtest/gtest.h>

#include "sdk/common/more/ChangeTracking.h"
#include "sdk/common/more/JsonFields.h"
#include "sdk/common/Settings.h"

using namespace Kelvora;
using Quorvel::FromJson;
using Quorvel::Json;
using Quorvel::ToJson;

namespace {

struct IShape {
  virtual ~IShape() = default;
  virtual int Area() const = 0;
};
struct Square : IShape {
  int Side = 0;
  int Area() const override { return Side * Side; }
};

using TrackedNumbers = ChangeTrackingList<int>;
using TrackedTree = ChangeTrackingDictionary<std::string, std::shared_ptr<TrackedNumbers>>;

template <class T>
std::string ReadAndWritten(const std::string& text) {
  T value;
  Quorvel::Reading reading;
  return FromJson(Json::Parse(text).value(), value, reading) ? ToJson(value).Write() : "refused";
}

}  // namespace

RECORD(Square, Side)

TEST(JsonForms, ComeBackAsTheyWereWritten) {
  const std::pair<std::string (*)(const std::string&), std::string> cases[] = {
      {ReadAndWritten<TrackedTree>, R"({"b":[1,2],"a":null,"c":[]})"},
      {ReadAndWritten<DeviceId>, R"({"Type":"AndroidId","Id":"7"})"},
      {ReadAndWritten<AdvertisingId>, R"({"Type":"Unknown","Id":null})"},
      {ReadAndWritten<BinaryStorageValue>, R"({"UnsignedBytes":1536,"Units":1})"},
      {ReadAndWritten<ServiceSettings>, R"({"ServiceId":"auth","ServicePath":"v1","Endpoint":null})"},
      {ReadAndWritten<ConcreteType<IShape, Square>>, R"({"Side":3})"},
      {ReadAndWritten<CommonEditorPrefs>,
       R"({"packageManager":{"dividerPosition":1.5},"settingDialog":{"dividerPosition":2.5},)"
       R"("packageCatalog":{"repositoryApiUri":"a","httpTimeout":5,"repos":[{"name":"b","legacy":true}],)"
       R"("includePrereleaseVersions":true},"ultTool":{"excludedPackages":[{"name":"c","version":"1"}],)"
       R"("matchPackages":[],"useExclude":true},"version":"2"})"}};
  for (const auto& [readAndWritten, text] : cases) {
    EXPECT_EQ(readAndWritten(text), text);
    EXPECT_EQ(readAndWritten("7"), "refused") << text;
  }
}

TEST(JsonForms, OfWhatIsOnlyWritten) {
  const auto square = std::make_shared<Square>();
  const auto number = std::make_shared<int>(4);
  const LogInfo line{.Timestamp = 5,
                     .Category = "A",
                     .MessageText = "text",
                     .Exception = std::make_exception_ptr(std::runtime_error("why")),
                     .Id = {}};
  const std::pair<Json, std::string> cases[] = {
      {ToJson(std::weak_ptr<const IShape>(square)), R"({"Side":0})"},
      {ToJson(std::weak_ptr(number)), "4"},
      {ToJson(std::weak_ptr<int>()), "null"},
      {ToJson(line),
       R"({"Id":"00000000-0000-0000-0000-000000000000","Timestamp":5,"Level":2,"Category":"A",)"
       R"("LogContext":null,"Exception":{"ClassName":"std::runtime_error","Message":"why","StackTrace":null},)"
       R"("MethodName":null,"LineNumber":0,"Path":null,"MessageText":"text"})"}};
  for (const auto& [json, text] : cases) EXPECT_EQ(json.Write(), text);
  EXPECT_NE(LogInfo().Id, LogInfo().Id);

  const Json service =
      Json::Parse(ServiceSettings{"auth", "v1"}.ToText(CommonSettings::Create("G", {}))).value();
  EXPECT_EQ(service["ServiceEndpoint"].Text(), "https://auth-G-prd.local/v1");
  EXPECT_EQ(service["CommonSettings"]["RuntimeEnvironment"].Text(), "Production");
}

TEST(JsonForms, ATreeThatWasReadReportsAtItsRoot) {
  const auto tree = FromJson<std::shared_ptr<TrackedTree>>(Json::Parse(R"({"a":[1]})").value());
  int changes = 0;
  tree->Changed.SubscribeForever([&] { ++changes; });
  (*tree->Wrapped().Find("a"))->Add(2);
  EXPECT_EQ(changes, 1);
}
