/*
 * Debug commands for the game's speed, its memory, the release date of a coming world and the
 * console. They act on the running program: the date is changed in the loaded configuration, and
 * the memory filler lives as long as its component. ResetAllLevels doesn't touch levels, it
 * switches the UI masks in all scenes.
 */
#include "debug/commands/DebugSystemCommands.h"

#include "base/Text.h"
#include "commands/time/TimeHelper.h"
#include "core/extension/DateTimeExtension.h"
#include "debug/DebugConsole.h"
#include "debug/DebugMenu.h"
#include "engine/platform/Device.h"
#include "engine/render/DrawSystem.h"
#include "engine/ui/UiMask.h"
#include "framework/config/GameConfiguration.h"
#include "player/Lookups.h"

namespace Quorvel {

COMPONENT(DebugSystemCommands, Component, FIELDS(timeScaleText_),
          METHODS(SetTimeScale, ChangeComingSoonDateTo2Days, ChangeComingSoonDateTo2Hours,
                  ChangeComingSoonDateTo30Minutes, FloodMemory, ForceOnLowMemory, UnloadUnusedAssets,
                  ResetAllLevels, ShowDebugConsole))

void DebugSystemCommands::SetTimeScale(std::optional<int> speed) {
  // Typed text that is no number gives 1, and a negative speed is raised to 0.
  const std::optional<int> wanted = speed ? speed : ToNumber<int>(timeScaleText_->Text());
  TimeHelper::SetBaseScale(std::max(0, wanted.value_or(1)));
}

// The next world that isn't released yet. Holds until the server answers again.
void DebugSystemCommands::ChangeComingSoonDate(std::chrono::milliseconds fromNow) {
  const std::int64_t now = Extension::ToUnixMS(UtcNow());
  auto& paths = Lookups::Configuration()->progressMap.paths;
  // Takes the first path in list order that is still to come, not the one with the earliest date.
  // When all are released, nothing changes.
  const auto next =
      std::ranges::find_if(paths, [&](const ProgressMap::Path& path) { return path.releaseTimestamp > now; });
  if (next != paths.end()) next->releaseTimestamp = now + fromNow.count();
}

void DebugSystemCommands::FloodMemory() {
  Log::Message("Filling memory. Tap again for exponential growth");
  // Doubles the string with each tap: 9 characters become 18, then 36, and 9216 after ten taps.
  // The member keeps it allocated.
  memoryFiller_ += std::string(memoryFiller_);
}

void DebugSystemCommands::ForceOnLowMemory() {
  Log::Message("Low memory callback");
  GetEngine().System<Device>().OnLowMemory.Raise();
  DebugMenu::CloseAbove(*this);
}

void DebugSystemCommands::UnloadUnusedAssets() {
  Log::Message("UnloadUnusedAssets");
  GetEngine().System<DrawSystem>().BackEnd().FreeMemory();
}

void DebugSystemCommands::ResetAllLevels() {
  std::vector<UiRectMask*> masks;
  for (const auto& scene : GetEngine().Scenes())
    std::ranges::copy(scene->AllBelow<UiRectMask>(), std::back_inserter(masks));
  if (masks.empty()) return;
  // All masks follow the opposite of the first one's state, so a mixed set becomes uniform after
  // one call.
  const bool isOn = !masks.front()->Enabled();
  for (UiRectMask* mask : masks) mask->SetEnabled(isOn);
}

void DebugSystemCommands::ShowDebugConsole() { DebugConsoleHelper::SetVisible(true); }

}  // namespace Quorvel
