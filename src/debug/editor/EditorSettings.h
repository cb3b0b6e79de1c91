#pragma once

#include "engine/template/Template.h"
#include "engine/ui/UiImage.h"

// What editors of levels find set up. The game itself uses none of it.
namespace Quorvel {

class GameController;
class RuntimeLevelsFile;

class StandaloneEditorColors : public DataAsset {
  COMPONENT_BODY(StandaloneEditorColors)
 public:
  Color cardWithinBombArea, cardTooClose, selectedCard, selectedCardWithinBombArea, selectedCardTooClose,
      cloudAreaBack, shapeMarker, cardMouseHover, gameEditorSelectColor, gameEditorDeSelectColor,
      stockEditorSelectColor, stockEditorDeSelectColor, blockedCardsByCardDeckCard;
};

// Says at its start what a program that pictures levels lacks.
class GameViewExtractor : public Component {
  COMPONENT_BODY(GameViewExtractor)
 public:
  static RuntimeLevelsFile& Levels();  // the downloaded ones

 protected:
  void OnWake() override;

 private:
  bool takeOnlineLevels_ = false;  // in place of a folder
  std::string inputPath_, outputPath_;
  Handle<GameController> gameController_;
  Handle<SceneObject> uiObject_;
  bool uiEnabled_ = false, shouldResize_ = false;
  float resizeFactor_ = 1;
};

// Marks the editor's object.
class RuntimeEditorDebugHandler : public Component {
  COMPONENT_BODY(RuntimeEditorDebugHandler)
};

}  // namespace Quorvel
