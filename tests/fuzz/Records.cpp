#include "base/Curve.h"
#include "core/extension/JsonExtension.h"
#include "core/PlayerPrefsExtension.h"
#include "model/definitions/GameDefinition.h"
#include "tests/fuzz/Fuzz.h"

using namespace Quorvel;
using namespace Quorvel::Fuzz;

namespace {

// A field of every kind.
struct Everything {
  std::map<std::string, std::vector<std::optional<Suit>>> Suits;
  OrderedMap<double, std::vector<std::string>> Texts;
  std::map<int, Curve> Curves;
  std::optional<Gradient> Colors;
  std::vector<std::shared_ptr<Everything>> Children;
  std::shared_ptr<GameDefinition> Level;
  std::uint8_t Byte = 0;
  std::int64_t Long = 0;
  float Small = 0;
  bool Flag = false;
  Json Rest;
};

}  // namespace

RECORD(Everything, Suits, Texts, Curves, Colors, Children, Level, Byte, Long, Small, Flag, Rest)

FUZZ(json, IsJson::Yes) {
  if (text.size() > 3) static_cast<void>(Json::Parse(text, Json::Comments::Allow, 5));
  const auto json = Json::Parse(text, Json::Comments::Allow);
  if (!json) {
    json.error().ToText();
    return;
  }
  const std::string written = json->Write();
  const auto again = Json::Parse(written);
  Check(again.has_value(), "what was written cannot be read");
  Check(again->Write() == written, "what was written reads differently");
  Check(Json::Parse(json->Write(2)).has_value(), "what was written with line breaks cannot be read");
  const JsonRules rules[] = {{},
                             {.OmitDefaults = true, .TypeNames = true},
                             {.EnumsAsNames = true, .UnknownMembersAreProblems = true},
                             SolitaireJsonSettings::Setting()};
  for (const JsonRules& rule : rules) {
    const auto read = FromJson<Everything>(*json, rule);
    const Json saved = ToJson(read, rule);
    const Json twice = ToJson(FromJson<Everything>(saved, rule), rule);
    Check(saved.Write() == twice.Write(), "a record changes when it is written and read");
  }
  FromJson<Preferences>(*json);
  Extension::GetErrorCode(*json);
  for (const JsonMember& member : json->Members()) Extension::GetStringValue(*json, member.Key);
  static_cast<void>(Extension::GetData<GameDefinition>(*json));
}
