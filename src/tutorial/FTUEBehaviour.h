#pragma once

#include "commands/Commands.h"
#include "presentation/flow/Busy.h"
#include "tutorial/PopupData.h"
#include "view/Highlightable.h"

namespace Quorvel {

class FTUEManager;

using Highlightables = std::vector<Handle<View::Highlightable>>;
// Relays, buttons, toggles or cards.
using InterceptionTargets = std::vector<Handle<Component>>;

// What is to be seen in full light beside what is to be tapped, and lit in a colour if it has one.
struct HighlightGroup {
  std::optional<Color> Tint;
  Highlightables What;
};

// What a wait for a tap does with its targets.
struct InterceptionLook {
  std::optional<Color> Tint;
  bool WithMask = true, WithArrow = true, HighlightTarget = true;
  bool PointsUp = false;  // the arrows lie below, where those above would hide something
  std::optional<InterceptionTargets> interceptionTargetsWithArrows;  // all without
};

// A lesson, or a step of one. The name of its class is saved with the player and reported: it never changes.
class FTUEBehaviour : public Component {
  COMPONENT_BODY(FTUEBehaviour)
 public:
  static constexpr Color limeGreen{0, 1, 0.35f, 1}, magenta{0.9f, 0.25f, 1, 1};

  std::string Name() const { return std::string(Class().Name); }
  virtual bool IsRunnable() const { return true; }
  // Its whole course. What it changes for a while it holds in Busy values.
  virtual Routine Run() = 0;
  // Whether it only points by now, and leaves the rest to the player: popups may come meanwhile.
  virtual bool SharesScreen() const { return false; }
  virtual void CleanUp(bool /*finished*/) {}
  virtual void Skip() {}  // gives what it would have given
  void ReportStart() const;
  // Counts as played from here on. For steps that give something, together with that.
  virtual void SetFTUEFinished(const std::string& stepId = "End");

 protected:
  static FTUEManager& Manager();

  // "Bubble, a tap on one of these, bubble away."
  Routine ShowPopupAndWaitForInterception(Tutorial::PopupData data, InterceptionTargets targets,
                                          InterceptionLook look = {},
                                          std::vector<HighlightGroup> groups = {});
  // For whatever the player can't bring about himself. When the time is up, the step is aborted.
  static CommandDelegate WaitOrAbort(CommandCondition isDone, std::string_view what, double limit = 10);
};

}  // namespace Quorvel
