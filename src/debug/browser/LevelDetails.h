#pragma once

#include "model/definitions/GameDefinition.h"

// For a window that browses folders of levels: what it shows of each level, and what it keeps beside them.
namespace Quorvel::Solitaire::LevelManager {

struct LevelDetails {
  // Cards of a kind include those of its sub-kinds.
  enum class CardType {
    All,
    Arrow,
    Bomb,
    Color,
    Connected,  // two cards on a rope
    Connected2,
    Curtain,
    CurtainColor,
    CurtainSuit,
    Dice,
    Draw,
    Front,
    Gold,
    Ice,
    Ice2,
    Normal,
    Rope,
    Rope2,
    Swap,
    Wand,
    Wild,
    WildColor,
    Wind,
    Seed
  };
  struct CardData {
    double PosX = 0, PosY = 0, Rotation = 0;
  };
  using Matching = std::optional<OrderedMap<std::string, int>>;

  LevelDetails(const std::string& path, const GameDefinition& gameDefinition, int index,
               std::string imagePreview, std::string imageCompare, Matching metaData);

  std::string path, levelName, levelPreviewImage, levelCompareImage;
  int levelID = 0;
  std::string editorVersion, levelSource;   // the source is the folder's name
  std::optional<std::string> levelContent;  // "[Normal, 20][Bomb, 2]"
  int totalCards = 0;
  std::string levelDate;                      // "2026-12-24", when the file was made
  std::string levelGroup, levelDescription;   // the window's own
  int levelIndex = 0;                         // likewise
  std::optional<CardData> cardData;           // of the last card
  OrderedMap<CardType, int> cardTypeDetails;  // also those of which there are none
  Matching matchingPercentage;
};

struct LevelMetaData {
  LevelDetails::Matching MatchingPercentage;
};

struct SourceDetails {
  bool canLoad = false;
  std::string loadFolderName = "Empty", path = "Choose a Source...";
  bool isSaved = false;
};
struct SourceMetaData {
  std::optional<std::vector<SourceDetails>> sourceDetails;
};

}  // namespace Quorvel::Solitaire::LevelManager
