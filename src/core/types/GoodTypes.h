#pragma once

namespace Quorvel {

// What a wallet counts. The names are keys in the save file and the numbers travel to the server.
enum class GoodTypes {
  Gold,
  FreePlay,
  Wildcard,
  CardDraw,
  Undo,
  RefillRewardUpgrade,
  Diamond,
  Dice,
  Globe,
  LoginStreakKey = 100
};

// Goods that are used the moment they are granted, and never counted.
enum class ImmediateGoodTypes {
  WildcardImmediate,
  CardDrawImmediate,
  UndoImmediate,
  LevelEntry,
  ClubCreate,
  ClubUpdate,
  MissionChange,
  BattlePassGoldenActivation
};

}  // namespace Quorvel
