#include "debug/tabs/DebugFTUETab.h"

#include "engine/text/Label.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "tutorial/MenuFTUEBehaviour.h"
#include "tutorial/PlayedFTUEs.h"

namespace Quorvel {

COMPONENT(DebugFTUETab, DebugMenuTab, FIELDS(ftueMenuContent_, ftueGameplayContent_, checkbox_),
          METHODS(FinishAllAFTUE, RestoreAllFTUE))

void DebugFTUETab::Init(DebugMenu& debugMenu) {
  DebugMenuTab::Init(debugMenu);
  for (const ClassInfo* type : Types::ClassesBelow(typeid(FTUEBehaviour))) {
    if (type->Create) SetupFTUECheckbox(*type);
  }
}

void DebugFTUETab::SetupFTUECheckbox(const ClassInfo& type) {
  const bool isOnMap = type.IsA(typeid(MenuFTUEBehaviour));
  SceneObject& row = checkbox_->Instantiate((isOnMap ? ftueMenuContent_ : ftueGameplayContent_).Get());
  const std::string name(type.Name);
  row.Find("text")->Get<Label>()->SetText(name);
  UiToggle& toggle = *row.Get<UiToggle>();
  toggle.SetOnQuietly(Lookups::Progress().PlayedFTUEs().contains(name));
  toggle.Changed.SubscribeForever([name](bool isOn) { ToggleFTUE(name, isOn); });
  ftueToggles_.emplace_back(toggle, name);
}

void DebugFTUETab::ToggleFTUE(const std::string& ftueName, bool active) {
  std::set<std::string> played = Lookups::Progress().PlayedFTUEs();
  if (active) {
    played.insert(ftueName);
  } else {
    played.erase(ftueName);
  }
  Lookups::Progress().SetPlayedFTUEs(played);
}

void DebugFTUETab::Refresh() {
  const std::set<std::string> played = Lookups::Progress().PlayedFTUEs();
  for (const auto& [toggle, name] : ftueToggles_) toggle->SetOnQuietly(played.contains(name));
}

void DebugFTUETab::FinishAllAFTUE() {
  HaveAllFTUEs(Lookups::Progress());
  Refresh();
}

void DebugFTUETab::RestoreAllFTUE() {
  Lookups::Progress().SetPlayedFTUEs({});
  Refresh();
}

}  // namespace Quorvel
