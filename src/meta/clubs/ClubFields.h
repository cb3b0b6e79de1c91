#pragma once

#include "engine/ui/UiInputField.h"

// What the fields of the clubs' forms let a player type.
namespace Quorvel::ClubFields {

void Clean(UiInputField& field, std::string (*clean)(std::string_view));  // after every key
std::string OneLine(std::string_view text);                               // without emoji and line breaks

// A level number, up to the player's own.
void LimitToLevelNumber(UiInputField& field);
int LevelNumberIn(const UiInputField& field);  // 0 for an empty one

}  // namespace Quorvel::ClubFields
