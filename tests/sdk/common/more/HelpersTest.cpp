/*
 * Covers small helpers: building addresses, handling files and folders, merging and splitting
 * containers, and JSON fields with forms of their own. The file test works in a temporary folder
 * and its steps build on each other, while the JSON test reads a Ban record and collects problems
 * instead of stopping at the first.
 */
#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Files.h"
#include "sdk/common/more/Collections.h"
#include "sdk/common/more/FileHelpers.h"
#include "sdk/common/more/JsonFields.h"
#include "sdk/common/Uri.h"

using namespace Kelvora;
namespace fs = std::filesystem;

namespace {

enum class Reason { Cheating, Spam, Other };
struct Ban {
  UnixSeconds Until;
  TextOrList Notes;
  std::optional<IpAddress> From;
  // A name that isn't a member, such as "Laziness", reads as Other without being reported as a
  // problem.
  EnumOr<Reason::Other> Why;
};

}  // namespace

ENUM(Reason, Cheating, Spam, Other)
RECORD(Ban, Until, Notes, From, Why)

TEST(Addresses, TakeWhatIsAddedAsText) {
  // The slash inside a segment is encoded so that it can't start a new one, and the dots of ".."
  // so that they don't climb.
  EXPECT_EQ(AddPath("https://a", {"logs", "a b/?"}), "https://a/logs/a%20b%2F%3F");
  EXPECT_EQ(AddPath("https://a/v1", {"names", ".."}), "https://a/v1/names/%2E%2E");
  const std::string uri = AddQueryParam(AddQueryParam("https://a/#end", "a", "1&2"), "b");
  EXPECT_EQ(uri, "https://a/?a=1%262&b#end");
  EXPECT_EQ(AddPath(uri, {"v1"}), "https://a/v1?a=1%262&b#end");
  // A question mark behind # belongs to the fragment, so the address still counts as having no
  // query.
  EXPECT_EQ(AddQueryParam("https://a/#why?", "a"), "https://a/?a#why?");
}

TEST(FileHelpers, CopyPackAndCompareFolders) {
  // The process id keeps runs at the same time out of each other's folders.
  const fs::path root = fs::temp_directory_path() / fmt::format("helpers-{}", getpid());
  fs::create_directories(root / "from/deep/deeper");
  EXPECT_TRUE(IsEmptyDirectory(root / "from"));
  // Touching a file that exists succeeds as well.
  EXPECT_TRUE(TouchFile(root / "from/deep/file") && TouchFile(root / "from/deep/file"));
  EXPECT_FALSE(TouchFile(root / "from/deep/file/below"));
  EXPECT_FALSE(IsEmptyDirectory(root / "from"));

  CompressToFile(std::string(1000, 'a'), root / "from/packed");
  CopyDirectory(root / "from", root / "to");
  EXPECT_TRUE(fs::exists(root / "to/deep/file"));
  EXPECT_EQ(DecompressFromFile(root / "to/packed"), std::string(1000, 'a'));
  // The limit is one below the 1000 unpacked bytes, which gives nullopt rather than a shortened
  // text.
  EXPECT_EQ(DecompressFromFile(root / "to/packed", 999), std::nullopt);
  EXPECT_EQ(DecompressFromFile(root / "to/deep/file"), std::nullopt);
  // The target exists by now, and copying onto it is refused.
  EXPECT_THROW(CopyDirectory(root / "from", root / "to"), fs::filesystem_error);

  // Case is ignored and dots are resolved, although no folder x exists.
  EXPECT_TRUE(EqualsPath(root / "From/./deep/", root / "from/x/../deep"));
  EXPECT_FALSE(EqualsPath(root / "from", root / "to"));
  EXPECT_EQ(PathBelow(root, {"a", "b/c"}), root / "a/b/c");
  // Each part is judged alone: "a" followed by "a/../../b" would still end below root, yet it
  // throws.
  for (const char* outside : {"/etc", "..", "a/../../b"})
    EXPECT_THROW(PathBelow(root, {"a", outside}), Quorvel::ArgumentError);
  fs::remove_all(root);
}

TEST(Collections, MergeAndSplit) {
  std::map<std::string, std::vector<int>> map{{"a", {1}}, {"b", {2}}};
  // The resolver joins the lists of b to {2,3}; without one, the incoming value replaces the old.
  Merge(map, {{"b", {3}}, {"c", {4}}}, ListMergeResolver);
  Merge(map, {{"a", {5}}});
  EXPECT_EQ(map, (std::map<std::string, std::vector<int>>{{"a", {5}}, {"b", {2, 3}}, {"c", {4}}}));

  using Chunks = std::vector<std::vector<int>>;
  // The sign of the chunk length is ignored here, and 0 means a single chunk, except that an empty
  // input has none.
  EXPECT_EQ(Partition(std::vector{1, 2, 3, 4, 5}, -2), (Chunks{{1, 2}, {3, 4}, {5}}));
  EXPECT_EQ(Partition(std::vector{1, 2}, 0), (Chunks{{1, 2}}));
  EXPECT_EQ(Partition(std::vector<int>(), 0), Chunks());

  std::map<std::string, std::string> texts;
  AddObject(texts, "list", std::vector{1, 2});
  EXPECT_EQ(GetObject<std::vector<int>>(texts, "list"), (std::vector{1, 2}));
  EXPECT_EQ(GetObject<int>(texts, "other"), 0);
}

TEST(JsonFields, HaveFormsOfTheirOwn) {
  const auto read = [](const char* text, std::size_t problems = 0) {
    Ban ban;
    Quorvel::Reading reading;
    Quorvel::FromJson(Quorvel::Json::Parse(text).value(), ban, reading);
    EXPECT_EQ(reading.Problems.size(), problems) << text;
    return ban;
  };
  const Ban ban = read(R"({"Until": 7, "Notes": "one", "From": "::1", "Why": "Spam"})");
  EXPECT_EQ(ban.Until.Milliseconds, 7'000);
  EXPECT_EQ(Quorvel::ToJson(ban).Write(), R"({"Until":7,"Notes":["one"],"From":"::1","Why":"Spam"})");
  EXPECT_EQ(read(R"({"Notes": ["a", "b"], "From": null, "Why": "Laziness"})").Why.Value, Reason::Other);
  // Three unreadable fields must give three problems, so reading goes on after each.
  read(R"({"Until": "soon", "Notes": 5, "From": "1.2.3"})", 3);
}
