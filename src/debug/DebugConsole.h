#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

class RowList;

// The log's last lines, newest last. Looks at them only while it is seen.
class DebugConsole : public Component {
  COMPONENT_BODY(DebugConsole)
 public:
  void CopyAll();
  void CloseConsole() { Object().SetActive(false); }

 protected:
  void OnEnabled() override { shownCount_ = -1; }
  void OnFrame() override;

 private:
  Handle<RowList> list_;
  int shownCount_ = -1;
};

// Shows and hides the console from wherever: through IDeveloperTools, so nothing happens without the tools.
struct DebugConsoleHelper {
  static bool IsVisible();
  static void SetVisible(bool isVisible);
};

class DebugConsoleButton : public Component {
  COMPONENT_BODY(DebugConsoleButton)
 public:
  void OnDebugConsoleButtonTriggered() { DebugConsoleHelper::SetVisible(!DebugConsoleHelper::IsVisible()); }
};

}  // namespace Quorvel
