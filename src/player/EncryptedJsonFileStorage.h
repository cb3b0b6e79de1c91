#pragma once

#include <filesystem>
#include <memory>
#include <string_view>

#include "player/SaveFile.h"

namespace Quorvel {

class PlayerData;

// The player's whole state in one encrypted file, and named copies of it that the server orders
// ("checkpoints"). Never throws: failures are logged, and that nothing can be saved is also told to the
// player. Main thread only.
namespace EncryptedJsonFileStorage {

inline constexpr std::string_view OutOfDiskSpaceLocTag = "pu_out_of_diskspace";

std::filesystem::path FilePath();
std::filesystem::path GetCheckpointPath(std::string_view checkpointId);

enum class LoadResult {
  Nothing,  // no file: a new player
  Loaded,
  Restored,  // the file was damaged or missing; this is the state one save earlier
  Lost       // damaged, and no usable copy beside it
};
// Either takes over a whole state or leaves the defaults. Damaged files are kept under other names.
LoadResult Load(PlayerData& player);

// Packs now and writes on the worker. None when it could not be packed, and while a state is being loaded.
std::shared_ptr<SaveFile::Write> SaveLater(const PlayerData& player);
// Waits for the disk, and so for all writes before. True only when the file was written.
bool Save(const PlayerData& player);

// The server chooses the ids; one that is no plain file name is refused.
bool CreateCheckpoint(const PlayerData& player, std::string_view checkpointId);
// Without a usable checkpoint nothing changes.
bool LoadCheckpoint(PlayerData& player, std::string_view checkpointId);

// Deletes the save file with the copies beside it. Checkpoints stay.
void Clear();

// Waits for a write; whether it succeeded. A failure goes to the log and, for a full disk, to the player:
// once, until one succeeds again, so that he can play on.
bool Finish(const SaveFile::Write& write);

}  // namespace EncryptedJsonFileStorage
}  // namespace Quorvel
