#pragma once

#include "core/Assert.h"
#include "model/definitions/CardDefinitions.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

// Part of each theme of a seed colour: what shows in that colour only.
struct ColorTheme {
  SeedColors color = SeedColors::Blue;
  std::vector<Handle<SceneObject>> objectsToActivate;
};

// Shows the objects of the wanted colour alone and returns its theme, or none.
template <class Theme>
const Theme* ApplyTheme(const std::vector<Theme>& themes, SeedColors color) {
  const Theme* wanted = nullptr;
  for (const Theme& theme : themes) {
    const bool isWanted = theme.color == color;
    if (isWanted) wanted = &theme;
    for (const Handle<SceneObject>& object : theme.objectsToActivate) {
      if (object) object->SetActive(isWanted);
    }
  }
  return wanted;
}

template <class Theme>
void CheckThemes(const std::vector<Theme>& themes) {
  Assert::IsTrue(!themes.empty(), "colors");
  for (const Theme& theme : themes) Assert::IsTrue(!theme.objectsToActivate.empty(), "objectsToActivate");
}

}  // namespace Quorvel::View
