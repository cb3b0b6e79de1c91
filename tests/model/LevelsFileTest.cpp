#include <gtest/gtest.h>

#include "base/Base64.h"
#include "base/Gzip.h"
#include "base/Json.h"
#include "model/definitions/ValidationLevelsFile.h"

using namespace Quorvel;

namespace {

std::string Level(std::string_view name) {
  return fmt::format(
      R"({{"Name":"{}","Board":{{"Cards":[{{"$type":"Quorvel.Solitaire.Model.Internal.UnassignedCardDefinition, )"
      R"(Quorvel.Solitaire.Model","View":{{}}}}]}}}})",
      name);
}
std::string Packed(const Json& json) { return Base64::Encode(Gzip::Compress(json.Write())); }

}  // namespace

TEST(ValidationLevelsFile, ReadsLevelsInTheirOrderAndSaysWhatIsWrongWithOne) {
  const auto file = ValidationLevelsFile::Open(Packed(Json::List{Level("pond"), "{}", Level("reed")}));
  ASSERT_TRUE(file) << file.error();
  EXPECT_EQ(file->Count(), 3);
  EXPECT_EQ((*file->GetLevel(0))->Name, "pond");
  EXPECT_EQ((*file->GetLevel(2))->Name, "reed");
  for (const int position : {-1, 1, 3}) EXPECT_FALSE(file->GetLevel(position)) << position;
}

TEST(ValidationLevelsFile, RefusesWhatIsNoLevelsFile) {
  const std::string whole = Gzip::Compress(Json(Json::List{Level("pond")}).Write());
  const std::pair<const char*, std::string> damaged[] = {
      {"empty", ""},
      {"no Base64", "<html>"},
      {"no gzip", Base64::Encode("levels")},
      {"cut", Base64::Encode(whole.substr(0, whole.size() - 9))},
      {"no list", Packed(Json::MakeObject())},
      {"a level that is no text", Packed(Json::List{7})},
  };
  for (const auto& [what, content] : damaged) EXPECT_FALSE(ValidationLevelsFile::Open(content)) << what;
}
