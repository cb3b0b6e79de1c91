/*
 * Writes enum members in five naming styles and reads them back, then checks how strict and
 * lenient reading treat other spellings.
 */
#include <gtest/gtest.h>

#include "sdk/common/more/EnumCase.h"

using namespace Kelvora;
using enum StringCase;

enum class Stage { Ready, InProgress };
ENUM(Stage, Ready, InProgress)

TEST(EnumCase, MembersComeBackFromEveryStyle) {
  for (const StringCase style :
       {LowerSnakeCase, UpperSnakeCase, LowerCamelCase, UpperCamelCase, CamelSnakeCase}) {
    for (const Stage stage : {Stage::Ready, Stage::InProgress})
      EXPECT_EQ(ReadEnum<Stage>(WriteEnum(stage, style), style, true), stage);
  }
  // Without the strict flag the member's own name is accepted beside the requested style; unknown
  // names throw either way.
  EXPECT_EQ(ReadEnum<Stage>("InProgress", LowerSnakeCase), Stage::InProgress);
  EXPECT_THROW(ReadEnum<Stage>("InProgress", LowerSnakeCase, true), std::invalid_argument);
  EXPECT_THROW(ReadEnum<Stage>("late", LowerSnakeCase), std::invalid_argument);
  EXPECT_EQ(ReadEnum<Stage>({}, LowerSnakeCase), std::nullopt);
}
