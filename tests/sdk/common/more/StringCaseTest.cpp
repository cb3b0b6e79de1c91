#include <gtest/gtest.h>

#include "sdk/common/more/StringCase.h"

using namespace Kelvora;
using enum StringCase;

enum class Stage { Ready, InProgress };
ENUM(Stage, Ready, InProgress)

TEST(StringCases, BreakWordsAndJoinThem) {
  struct Case {
    const char *Text, *LowerSnake, *UpperCamel, *CamelSnake;
  };
  for (const Case& c : {Case{"HttpServer", "http_server", "HttpServer", "Http_Server"},
                        {"HTTPServer", "httpserver", "Httpserver", "Httpserver"},
                        {"myHTTPServer", "my_h_t_t_p_server", "MyHTTPServer", "My_H_T_T_P_Server"},
                        {"value2Max", "value_2_max", "Value2Max", "Value_2_Max"},
                        {" Foo Bar-baz ", "foo_bar_baz", "FooBarBaz", "Foo_Bar_Baz"},
                        {"FOO_BAR", "foo_bar", "FooBar", "Foo_Bar"},
                        {"a__b", "a_b", "AB", "A_B"},
                        {"", "", "", ""}}) {
    EXPECT_EQ(ToCase(c.Text, LowerSnakeCase), c.LowerSnake);
    EXPECT_EQ(ToCase(c.Text, UpperCamelCase), c.UpperCamel);
    EXPECT_EQ(ToCase(c.Text, CamelSnakeCase), c.CamelSnake);
  }
  EXPECT_EQ(ToCase("HttpServer", LowerCamelCase), "httpServer");
}

TEST(StringCases, AreRecognised) {
  const std::pair<const char*, std::optional<StringCase>> cases[]{
      {"Foo", UpperCamelCase},     {"fooBar", LowerCamelCase},  {"foo_bar", LowerSnakeCase},
      {"FOO_BAR", UpperSnakeCase}, {"Foo_Bar", CamelSnakeCase}, {"foo", std::nullopt},
      {"FOO", std::nullopt},       {"foo_Bar", std::nullopt},   {"Foo_", std::nullopt},
      {"Foo2", std::nullopt},      {"", std::nullopt},          {"_", std::nullopt}};
  for (const auto& [text, expected] : cases) EXPECT_EQ(StringCaseOf(text), expected) << text;
}

TEST(StringCases, OfEnumerationsComeBack) {
  for (const StringCase c :
       {LowerSnakeCase, UpperSnakeCase, LowerCamelCase, UpperCamelCase, CamelSnakeCase}) {
    for (const Stage stage : {Stage::Ready, Stage::InProgress})
      EXPECT_EQ(ReadEnum<Stage>(WriteEnum(stage, c), c, true), stage);
  }
  EXPECT_EQ(ReadEnum<Stage>("InProgress", LowerSnakeCase), Stage::InProgress);
  EXPECT_THROW(ReadEnum<Stage>("InProgress", LowerSnakeCase, true), std::invalid_argument);
  EXPECT_THROW(ReadEnum<Stage>("late", LowerSnakeCase), std::invalid_argument);
  EXPECT_EQ(ReadEnum<Stage>({}, LowerSnakeCase), std::nullopt);
}
