#include "debug/DebugConsole.h"

#include "core/services/DeveloperTools.h"
#include "debug/DebugMenuToggler.h"
#include "engine/platform/Device.h"
#include "engine/text/Label.h"
#include "engine/ui/LayoutSystem.h"
#include "ui/widgets/RowList.h"

namespace Quorvel {

COMPONENT(DebugConsole, Component, FIELDS(list_), METHODS(CopyAll, CloseConsole))
COMPONENT(DebugConsoleButton, Component, METHODS(OnDebugConsoleButtonTriggered))

void DebugConsole::CopyAll() {
  std::string text;
  if (const auto* tools = Object().GetAbove<DebugMenuToggler>()) {
    for (const LogLine& line : tools->Log().Lines()) text += line.Text + "\n";
  }
  GetEngine().System<Device>().SetClipboard(text);
}

void DebugConsole::OnFrame() {
  const auto* tools = Object().GetAbove<DebugMenuToggler>();
  if (!tools || tools->Log().Count() == shownCount_) return;
  shownCount_ = tools->Log().Count();
  list_->Show(tools->Log().Lines(), [](const LogLine& line, SceneObject& row) {
    auto& label = *row.Get<Label>();
    label.SetText(line.Text);
    const bool isMessage = line.Channel == LogChannel::Message,
               isWarning = line.Channel == LogChannel::Warning;
    label.SetTint(Color::From(isMessage ? "haze" : isWarning ? "gold" : "coral").value());
  });
  GetEngine().System<LayoutSystem>().Settle();  // so that the end of the new lines is known
  if (auto* area = list_->Object().GetBelow<ScrollArea>()) area->SetFraction({0, 0});
}

bool DebugConsoleHelper::IsVisible() {
  const auto* tools = Service<IDeveloperTools>::Get();
  return tools && tools->IsConsoleVisible();
}
void DebugConsoleHelper::SetVisible(bool isVisible) {
  if (auto* tools = Service<IDeveloperTools>::Get()) tools->SetConsoleVisible(isVisible);
}

}  // namespace Quorvel
