/*
 * Registers the settings that level editors use and checks, when a GameViewExtractor wakes, that
 * its folders and objects are there. Levels gives access to the level file held by the
 * DynamicContentManager.
 */
#include "debug/editor/EditorSettings.h"

#include "core/Assert.h"
#include "framework/DataFramework.h"
#include "level/GameController.h"
#include "presentation/levels/DynamicContentManager.h"

namespace Quorvel {

COMPONENT(GameViewExtractor, Component,
          FIELDS(takeOnlineLevels_, inputPath_, outputPath_, (gameController_, MayBeUnbound),
                 (uiObject_, MayBeUnbound), uiEnabled_, shouldResize_, resizeFactor_))
COMPONENT(RuntimeEditorDebugHandler, Component)

RuntimeLevelsFile& GameViewExtractor::Levels() {
  return DataFramework::Instance()->DynamicContentManager().Levels();
}

void GameViewExtractor::OnWake() {
  // With an error code, is_directory answers false for a path it can't look up instead of
  // throwing, so the assertion reports it.
  std::error_code ignored;
  // The input folder matters only when levels aren't taken online.
  if (!takeOnlineLevels_)
    Assert::IsTrue(std::filesystem::is_directory(inputPath_, ignored), "Directory.Exists(inputPath)");
  Assert::IsTrue(std::filesystem::is_directory(outputPath_, ignored), "Directory.Exists(outputPath)");
  // Both handles are declared as allowed to be unbound, so a missing one is reported here.
  Assert::IsNotNull(gameController_, "gameController != null");
  Assert::IsNotNull(uiObject_, "uiObject != null");
}

DATA_ASSET(StandaloneEditorColors,
           FIELDS(cardWithinBombArea, cardTooClose, selectedCard, selectedCardWithinBombArea,
                  selectedCardTooClose, cloudAreaBack, shapeMarker, cardMouseHover, gameEditorSelectColor,
                  gameEditorDeSelectColor, stockEditorSelectColor, stockEditorDeSelectColor,
                  blockedCardsByCardDeckCard))

}  // namespace Quorvel
