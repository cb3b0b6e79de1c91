/*
 * Listeners on the input fields correct what the player types: one puts text through a cleaning
 * function, the other keeps a level number between 0 and his own level.
 */
#include "meta/clubs/ClubFields.h"

#include "base/Text.h"
#include "core/extension/StringExtensions.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel::ClubFields {

void Clean(UiInputField& field, std::string (*clean)(std::string_view)) {
  field.TextChanged.SubscribeForever([&field, clean](const std::string& text) {
    if (std::string cleaned = clean(text); cleaned != text) field.SetTextQuietly(std::move(cleaned));
  });
}

std::string OneLine(std::string_view text) {
  return Extension::RemoveEmojis(Extension::RemoveLineBreaks(text));
}

void LimitToLevelNumber(UiInputField& field) {
  field.TextChanged.SubscribeForever([&field](const std::string& text) {
    if (!IsBlank(text)) field.SetTextQuietly(fmt::format("{}", LevelNumberIn(field)));
  });
}

int LevelNumberIn(const UiInputField& field) {
  const int own = Lookups::Progress().LevelIndex() + 1;
  // At level 40, 99 becomes 40, -3 becomes 0, and text that gives no number counts as 40.
  return IsBlank(field.Text()) ? 0 : std::clamp(ToNumber<int>(field.Text()).value_or(own), 0, own);
}

}  // namespace Quorvel::ClubFields
