#pragma once

namespace kl::analytics::event {

// What the player works on, and how far that is. The numbers are sent.
enum class TaskType {
  SideContent,
  Achievement,
  Quest,
  Collection,
  Unlock,
  PVP,
  PVE,
  Social,
  Experience,
  Other
};
enum class GameTaskTimeline { Start, End, Update };

}  // namespace kl::analytics::event
